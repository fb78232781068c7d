import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DarkMode } from "../../../lib/library/session/user/DarkMode";
import type { PhoneFunctions } from "../../../lib/platform/PhoneFunctions";
import { androidPhone, answers, fails, SimulatedPhone } from "../../../lib/platform/simulatedPhone";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let phone: SimulatedPhone | undefined;

useFakeTime();
beforeEach(() => {
  localStorage.clear();
});

afterEach(() => {
  phone?.remove();
  phone = undefined;
});

const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const isDark = () => document.body.classList.contains("ui-dark-mode");

async function startOnPhone(functions: PhoneFunctions) {
  phone = new SimulatedPhone({ device: androidPhone(), ...functions });
  const shell = await openShell();
  await pass();
  return shell;
}

test("the app starts on the full screen and gives the phone its bars back", async () => {
  const calls: string[] = [];
  const note = (call: string) => async () => void calls.push(call);
  await startOnPhone({
    fullScreen: { isSupported: answers(true), enter: note("enter"), showSystemBars: note("show bars") },
    cutouts: { inset: (side) => (side === "left" ? Promise.reject("none") : Promise.resolve(24)) },
    splashScreen: { hide: note("hide splash") },
  });
  expect(calls).toEqual(["enter", "show bars", "hide splash"]);
  const insets = ["top", "left"].map((side) =>
    document.documentElement.style.getPropertyValue(`--notch-inset-${side}`),
  );
  expect(insets).toEqual(["24px", ""]);
});

test("the colours follow the phone, and its status bar the header", async () => {
  const setBackground = vi.fn();
  const systemTheme = { canBeRead: answers(true), isDark: answers(false) };
  await startOnPhone({ systemTheme, statusBar: { setBackground, setText() {} } });
  expect([isDark(), setBackground.mock.lastCall]).toEqual([false, ["#f0f0f0"]]);
  systemTheme.isDark = answers(true);
  await pass(10_000);
  expect([isDark(), setBackground.mock.lastCall]).toEqual([true, ["#1e1e1e"]]);
});

test.each([
  ["that doesn't say whether it is dark", {}],
  ["that fails to say it", { systemTheme: { canBeRead: answers(true), isDark: fails("broken") } }],
])("on a phone %s the app is light", async (_phone, functions) => {
  const { Device } = await startOnPhone(functions);
  expect(await Device.useDarkMode()).toBe(false);
});

test("a driver's choice of colours is his own; without a driver the device's counts", async () => {
  const shell = await openShell();
  const { Device, Session } = shell;
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual([undefined, false]);
  await Device.setDarkMode(DarkMode.On);
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual(["On", true]);
  logIn(shell);
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual(["System", false]);
  await Device.setDarkMode(DarkMode.Off);
  expect(Session.User.setUserSetting).toHaveBeenCalledWith("DarkMode", "Off");
  logOut(shell);
  expect(Device.getDarkModeKey()).toBe("On");
});

test("the phone stays at work for the session, whatever it refuses", async () => {
  const calls: string[] = [];
  const note = (call: string) => async () => void calls.push(call);
  const { Session } = await startOnPhone({
    wakeLock: { acquire: note("wake"), release: note("sleep") },
    backgroundMode: { configure: fails("refused"), disable: note("no background") },
    unlimitedBackground: { enable: note("unlimited") },
  });
  Session.OnStarted.triggerEvent();
  expect(calls).toEqual(["sleep", "no background", "wake", "unlimited"]);
  Session.OnStopped.triggerEvent();
  expect(calls.slice(4)).toEqual(["sleep", "no background"]);
});

test("a picture that outlasted the app is stored once its driver's data are there", async () => {
  localStorage.setItem(
    "lastPicture",
    JSON.stringify({ meta: { rideId: 7 }, currentTask: '{"TaskId":12}', uploadType: 2 }),
  );
  const shell = await startOnPhone({});
  const store = vi.spyOn(shell.Session.Pictures, "processNewPictureFile").mockResolvedValue();
  phone?.returnPendingResult({ service: "Camera", result: "file:///p.jpg" });
  await pass(5000);
  expect(store).not.toHaveBeenCalled();
  logIn(shell);
  expect(store.mock.calls).toEqual([[{ TaskId: 12 }, 2, "file:///p.jpg", { rideId: 7 }]]);
});
