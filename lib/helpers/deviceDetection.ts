/** What the app runs on. The answers stay the same as long as the page lives. */
import { inNativeShell } from "../platform/nativeShell";
import { phone } from "../platform/phone";
import { webRuntime } from "../platform/webRuntime";

export const userAgentHas = (pattern: RegExp) => pattern.test(webRuntime().userAgent);
export const deviceFacts = () => phone("device");

export const isNativeShell = inNativeShell;
export const isIOS = () => deviceFacts()?.platform === "iOS";
export const isAndroid = () => deviceFacts()?.platform === "Android";
export const isMobile = () => isAndroid() || isIOS();

/**
 * As the web view names it: 14.4, or 9.35 for 9.3.5. On a tablet it pretends to be a desktop's and names none, so the
 * device itself is asked. Not a number where nobody knows.
 */
export function IOSVersion(): number {
  const { userAgent } = webRuntime();
  const version =
    /CPU.*OS ([\d_]{1,5})/i.exec(userAgent)?.[1] ?? (/CPU like.*AppleWebKit/i.test(userAgent) ? "3_2" : "");
  if (!version && isIOS()) return Number.parseFloat(deviceFacts()?.version ?? "");
  return Number.parseFloat(version.replace("_", ".").replace("_", ""));
}

export const androidMajorVersion = () => androidVersionPart(0);
export const androidMinorVersion = () => androidVersionPart(1);

function androidVersionPart(index: number): number {
  const version = isAndroid() ? deviceFacts()?.version : undefined;
  return Number.parseInt(version?.split(".")[index] ?? "", 10) || 0;
}

const ieVersionPatterns: Record<string, RegExp> = {
  "Microsoft Internet Explorer": /MSIE (\d[\d.]*)/,
  Netscape: /Trident\/.*rv:(\d[\d.]*)/,
};

/** -1 for any other browser. */
export function IEVersion(): number {
  const { appName, userAgent } = webRuntime();
  return Number.parseFloat(ieVersionPatterns[appName]?.exec(userAgent)?.[1] ?? "-1");
}

export const isIE = () => IEVersion() > 0;
export const isEdge = () => !webRuntime().appVersion || webRuntime().appVersion.includes("Edge");
export const isChrome = () => userAgentHas(/ Chrome\//i);
export const isIPad = () => userAgentHas(/iPad/i);
export const isSurface = () => userAgentHas(/Tablet PC/i);

export const isIntermec = () =>
  isNativeShell() && (userAgentHas(/CN51/i) || ["CN51", "CN52"].includes(deviceFacts()?.model ?? ""));
export const isUnitech = () =>
  isNativeShell() && (userAgentHas(/PA700/i) || deviceFacts()?.manufacturer === "Unitech_Electronics");

/** Some older Android devices bring a newer web view of their own, whose user agent says so. */
export const usingCustomWebRuntime = () => userAgentHas(/CustomWebRuntime/i);
export const isNativeShellIOS8OrLater = () => isIOS() && IOSVersion() >= 8;
export const needRuntimePermissions = () => isAndroid() && androidMajorVersion() >= 6;
