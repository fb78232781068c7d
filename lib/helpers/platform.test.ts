import { afterEach, describe, expect, test, vi } from "vitest";
import type { DeviceFacts } from "../platform/device";
import { SimulatedPhone } from "../testing/simulatedPhone";
import { reloadPage } from "./browser";
import {
  canUseWebsockets,
  deviceHardwareType,
  deviceOS,
  getPlatformKeyWords,
  hasCameraAvailable,
  IOSVersion,
  needRuntimePermissions,
  platformIDCode,
  shouldUseCameraForBarcodes,
} from "./platform";

const chrome =
  "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Safari/537.36";
const firefox = "Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0";
const iPhone = (version: string) =>
  `Mozilla/5.0 (iPhone; CPU iPhone OS ${version} like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148`;
const desktopOfTablet =
  "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)";
const explorer = (version: number) => `Mozilla/5.0 (Windows NT 6.3; Trident/7.0; rv:${version}.0) like Gecko`;

function runIn(userAgent: string, device?: Partial<DeviceFacts>, fragment = "") {
  vi.stubGlobal("navigator", { userAgent, appName: "Netscape", appVersion: "5.0" });
  vi.stubGlobal("location", { href: `https://app.test/${fragment}`, hash: fragment });
  if (!device) return;
  const facts = {
    platform: "Android",
    version: "11",
    manufacturer: "Maker",
    model: "X1",
    ...device,
  } as const;
  new SimulatedPhone({ device: facts });
}

afterEach(() => {
  globalThis.nativeShell = undefined;
  vi.unstubAllGlobals();
});

test.each<[string, string, Partial<DeviceFacts> | undefined]>([
  ["large mobile nativeShell android postIceCreamSandWitch chrome noGradients", chrome, { version: "10" }],
  ["large mobile nativeShell android iceCreamSandWitch", "", { version: "4.0.4" }],
  ["large cn51 mobile nativeShell android oldAndroid", "", { version: "2.3", model: "CN51" }],
  ["large mobile nativeShell ios", iPhone("14_4"), { platform: "iOS" }],
  ["large desktop noNativeShell chrome", chrome, undefined],
  ["large desktop noNativeShell mozilla noGradients", firefox, undefined],
  ["large desktop noNativeShell ie", explorer(11), undefined],
])("key words %s", (keyWords, userAgent, device) => {
  runIn(userAgent, device);
  expect(getPlatformKeyWords()).toBe(keyWords);
});

test.each([
  [iPhone("14_4"), 14.4],
  [iPhone("10_3_1"), 10.3],
  [iPhone("9_3_5"), 9.35],
  ["Mozilla/5.0 (iPhone; U; CPU like Mac OS X) AppleWebKit/420+", 3.2],
  [chrome, Number.NaN],
])("reads the version of iOS from %s", (userAgent, version) => {
  runIn(userAgent);
  expect(IOSVersion()).toBe(version);
});

test.each<[string, string, 0 | 1 | 2, boolean, string, Partial<DeviceFacts> | undefined]>([
  ["Android 11.0", "Maker X1", 1, true, chrome, {}],
  ["Android 5.1", "Maker Maker", 1, false, chrome, { version: "5.1.2", model: "" }],
  ["iOS 15", "Maker X1", 2, false, iPhone("15_0"), { platform: "iOS" }],
  ["iOS 17.5", "Maker X1", 2, false, desktopOfTablet, { platform: "iOS", version: "17.5.1" }],
  ["Unknown Unknown", "Unknown Unknown", 0, false, chrome, undefined],
])("the server hears of %s on %s", (os, hardware, code, asksPermissions, userAgent, device) => {
  runIn(userAgent, device);
  expect([deviceOS(), deviceHardwareType(), platformIDCode()]).toEqual([os, hardware, code]);
  expect(needRuntimePermissions()).toBe(asksPermissions);
});

describe("WebSockets", () => {
  test.each<[boolean, string, string, string, Partial<DeviceFacts> | undefined]>([
    [true, "the native shell", firefox, "", {}],
    [false, "the native shell while long polling is debugged", chrome, "#ajax", {}],
    [true, "a browser", firefox, "", undefined],
    [true, "a current Explorer", explorer(11), "", undefined],
    [false, "an old Explorer", explorer(9), "", undefined],
  ])("%s in %s", (usable, _, userAgent, fragment, device) => {
    vi.stubGlobal("WebSocket", class {});
    runIn(userAgent, device, fragment);
    expect(canUseWebsockets()).toBe(usable);
  });
});

test("the camera reads barcodes on phones without a scanner of their own", () => {
  runIn(chrome, {});
  expect([shouldUseCameraForBarcodes(false), shouldUseCameraForBarcodes(true)]).toEqual([true, false]);
  expect(hasCameraAvailable()).toBe(false);
  runIn(chrome, { model: "CN52" });
  expect(shouldUseCameraForBarcodes(false)).toBe(false);
  runIn(chrome, { manufacturer: "Unitech_Electronics" });
  expect(shouldUseCameraForBarcodes(false)).toBe(false);
  globalThis.nativeShell = undefined;
  expect(shouldUseCameraForBarcodes(false)).toBe(false);
});

test("a phone's page is loaded anew also where its address ends in a fragment", () => {
  const location = { href: "file:///index.html", hash: "", assign: vi.fn(), reload: vi.fn() };
  runIn(chrome, {});
  vi.stubGlobal("location", location);
  reloadPage();
  expect(location.assign).toHaveBeenCalledWith("file:///index.html");
  location.hash = "#ajax";
  reloadPage();
  expect(location.reload).toHaveBeenCalledOnce();
});
