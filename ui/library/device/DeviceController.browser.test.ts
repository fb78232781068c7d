/*
 * Drives the device controller through the app's own start, on a simulated phone given only the
 * functions a test names, or in a plain browser. What it does shows in the calls the fakes record,
 * in the inset properties of the page, and in a class on the body. Time is faked, so the start's
 * deadline and the repeated colour check pass only when a test moves the clock.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { DarkMode } from "../../../lib/library/session/user/DarkMode";
import { answers, fails, silence } from "../../../lib/testing/simulatedPhone";
import { logIn, logOut, openOnPhone, openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

useFakeTime();
// A choice made without a driver is kept in local storage and would set the colours of the next
// test.
beforeEach(() => {
  localStorage.clear();
});

/**
 * The async variant also lets promises settle between timers, which the chained awaits of a colour
 * check need.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const isDark = () => document.body.classList.contains("ui-dark-mode");

test("the app starts on the full screen and gives the phone its bars back", async () => {
  const calls: string[] = [];
  const note = (call: string) => async () => void calls.push(call);
  await openOnPhone({
    fullScreen: { isSupported: answers(true), enter: note("enter"), showSystemBars: note("show bars") },
    cutouts: { inset: (side) => (side === "left" ? Promise.reject("none") : Promise.resolve(24)) },
    splashScreen: { hide: note("hide splash") },
  });
  expect(calls).toEqual(["enter", "show bars", "hide splash"]);
  const insets = ["top", "left"].map((side) =>
    document.documentElement.style.getPropertyValue(`--notch-inset-${side}`),
  );
  // The left side's lookup is rejected, so its property stays unset and reads as an empty text.
  expect(insets).toEqual(["24px", ""]);
});

test("a phone that never says whether the app has the full screen gets its bars back", async () => {
  const showSystemBars = vi.fn(async () => {});
  await openOnPhone({ fullScreen: { isSupported: answers(true), enter: silence, showSystemBars } });
  // The start gives up on the full screen after 2000 ms and only then asks for the bars.
  await pass(2000);
  expect(showSystemBars).toHaveBeenCalledOnce();
});

test("the colours follow the phone, and its status bar the header", async () => {
  const setBackground = vi.fn();
  const systemTheme = { canBeRead: answers(true), isDark: answers(false) };
  await openOnPhone({ systemTheme, statusBar: { setBackground, setText() {} } });
  expect([isDark(), setBackground.mock.lastCall]).toEqual([false, ["#f0f0f0"]]);
  // The phone reports no change; the check that runs every 10,000 ms has to ask again.
  systemTheme.isDark = answers(true);
  await pass(10_000);
  expect([isDark(), setBackground.mock.lastCall]).toEqual([true, ["#1e1e1e"]]);
});

test("on a phone that fails to say whether it is dark the app is light", async () => {
  const systemTheme = { canBeRead: answers(true), isDark: fails("broken") };
  const { Device } = (await openOnPhone({ systemTheme })).shell;
  expect(await Device.useDarkMode()).toBe(false);
});

test("in a browser the colours follow the browser, also at dusk", async () => {
  await openShell();
  const matches = { matches: true, addEventListener() {}, removeEventListener() {} };
  // Replaced only after the start, so the dark answer can arrive only through the repeated check.
  const ask = vi.spyOn(window, "matchMedia").mockReturnValue(matches as never);
  await pass(10_000);
  expect(isDark()).toBe(true);
  expect(ask).toHaveBeenCalledWith("(prefers-color-scheme: dark)");
});

test("a driver's choice of colours is his own; without a driver the device's counts", async () => {
  const shell = await openShell();
  const { Device, Session } = shell;
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual([undefined, false]);
  await Device.setDarkMode(DarkMode.On);
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual(["On", true]);
  logIn(shell);
  // The driver's own setting now counts, although "On" is still stored on the device.
  expect([Device.getDarkModeKey(), await Device.useDarkMode()]).toEqual(["System", false]);
  await Device.setDarkMode(DarkMode.Off);
  expect(Session.User.setUserSetting).toHaveBeenCalledWith("DarkMode", "Off");
  logOut(shell);
  // "Off" went to the driver's settings and left the device's "On" untouched.
  expect(Device.getDarkModeKey()).toBe("On");
});

test("the phone stays at work for the session, whatever it refuses", async () => {
  const calls: string[] = [];
  const note = (call: string) => async () => void calls.push(call);
  const { shell } = await openOnPhone({
    wakeLock: { acquire: note("wake"), release: note("sleep") },
    backgroundMode: { configure: fails("refused"), disable: note("no background") },
    unlimitedBackground: { enable: note("unlimited") },
  });
  shell.Session.OnStarted.triggerEvent();
  // Nothing is awaited after the event, so a refused configure can't hold up the later calls.
  expect(calls).toEqual(["sleep", "no background", "wake", "unlimited"]);
  shell.Session.OnStopped.triggerEvent();
  expect(calls.slice(4)).toEqual(["sleep", "no background"]);
});
