/*
 * Drives the whole interface in a browser page on simulated time and checks what the driver would
 * see. A shell is opened before each test and kept in one shared variable; tests about a start or
 * a restart open another themselves. Events of the session are raised by hand and the clock is
 * moved to just before a limit and then onto it. The outcome is read from the page elements that
 * show, from the way back and from spies. A SimulatedPhone has to be in place before the call that
 * should find it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { DatabasesLostError } from "../../../lib/platform/databases";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import type { PageName } from "../../pages";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";
import { pageBehind } from "./backButton";

let shell: Shell;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
});

/**
 * Gives a list and not one name, so that two pages showing at once, or none, fail a comparison
 * too.
 */
const visible = () => [...$(".ui-page.visible")].map(({ id }) => id);
/**
 * Reads the way back by using it up: showing the current page again without history drops the
 * nearest entry, until none is left. The nearest page comes first, and a second call would find
 * nothing.
 */
const wayBack = () => {
  const pages: (PageName | null)[] = [];
  while (shell.PreviousPage) {
    pages.push(shell.PreviousPage);
    shell.SetCurrentPageWithoutHistory(shell.CurrentPage);
  }
  return pages;
};

test("without a driver's data most pages are the login page", () => {
  expect(visible()).toEqual(["login"]);
  shell.CurrentPage = "chat";
  expect(visible()).toEqual(["login"]);
  shell.CurrentPage = "stateinfo";
  expect(visible()).toEqual(["stateinfo"]);
  // Logged in, but his data are still on their way.
  shell.Session.State = sessionIn("starting");
  shell.CurrentPage = "tasks";
  expect(visible()).toEqual(["login"]);
  logIn(shell);
  expect(visible()).toEqual(["tasks"]);
});

test("a return shortens the way back, and an unknown page changes nothing", () => {
  logIn(shell);
  for (const page of ["chat", "index", "chat", "nowhere"]) shell.CurrentPage = page as PageName;
  expect(visible()).toEqual(["chat"]);
  expect(wayBack()).toEqual(["tasks", "index"]);

  // In this cycle the next page is never the one directly behind, so no step counts as a return.
  // Thirty assignments would make a longer way back, but it stops growing at 20 entries.
  for (let i = 0; i < 10; i++)
    for (const page of ["chat", "contacts", "tasks"] as const) shell.CurrentPage = page;
  expect(wayBack()).toHaveLength(20);
});

test("everybody hears of the page on which the driver ends, once", () => {
  logIn(shell);
  const changes: string[] = [];
  shell.OnBeforePageChange.subscribeToEvent(null, (...pages) => changes.push(`before ${pages}`));
  shell.OnAfterPageChanged.subscribeToEvent(null, (...pages) => changes.push(`after ${pages}`));
  // There is no current stop, so this page sends the driver back.
  shell.CurrentPage = "taskDetails";
  expect(visible()).toEqual(["tasks"]);
  // Two changes begin, to taskDetails and back to tasks, but only one "after" may be heard. The
  // order of the entries is part of what is checked.
  expect(changes).toEqual([
    "before taskDetails,tasks",
    "after taskDetails,tasks",
    "before tasks,taskDetails",
  ]);
});

test("the driver returns to the page on which he handled his stop", () => {
  logIn(shell);
  expect(shell.GotoLastTaskPage()).toBe(false);
  for (const page of ["tasks", "photos", "chat", "contacts"] as const) shell.CurrentPage = page;
  shell.Session.User.Item.LastTaskUIPage = "photos";
  expect(shell.GotoLastTaskPage()).toBe(true);
  // The way was tasks, photos, chat, contacts. Returning to photos drops what came after it, so
  // tasks lies behind it and not contacts.
  expect([visible(), shell.PreviousPage]).toEqual([["photos"], "tasks"]);
});

// A restored page other than tasks gets tasks behind it, although this run of the app has not
// shown it before. A stored name that is no page leads to tasks itself.
test.each<[LastPage: string, PageName, PageName | null]>([
  ["tasks", "tasks", null],
  ["chat", "chat", "tasks"],
  ["page of an older version", "tasks", null],
])("after a restart with the last page '%s' the driver is on %s", async (LastUIPage, page, previous) => {
  shell = await openShell(true);
  // Has to be there before the login, because the restored page is chosen from it then.
  Object.assign(shell.Session.User.Item, { LastUIPage });
  logIn(shell, { isRestored: true });
  expect([visible(), shell.PreviousPage]).toEqual([[page], previous]);
});

test("after a restart in the middle of his logoff he sees that it goes on", async () => {
  shell = await openShell(true);
  logIn(shell, { isRestored: true, isLeaving: true });
  expect(visible()).toEqual(["login"]);
});

test("a logoff leads to the login page, unless the next driver has logged in already", () => {
  logIn(shell);
  logOut(shell);
  // The login page comes 500 ms after the logoff: at 499 ms the old page still shows, and one more
  // millisecond brings the change.
  vi.advanceTimersByTime(499);
  expect(visible()).toEqual(["tasks"]);
  vi.advanceTimersByTime(1);
  expect(visible()).toEqual(["login"]);

  // The second login falls within those 500 ms. The change that is still waiting must not take the
  // new driver from his page, so the clock runs well past it.
  logIn(shell);
  logOut(shell);
  logIn(shell);
  vi.advanceTimersByTime(1000);
  expect(visible()).toEqual(["tasks"]);
});

test("the tutorial ends when nobody touches it for two minutes", () => {
  logIn(shell, { InTutorialMode: true });
  // The real stop doesn't run, so the login page at the end has to come from the timeout itself.
  const stop = vi.spyOn(shell.Session, "stop").mockResolvedValue();
  shell.Session.OnStarted.triggerEvent();
  // The click after 119 s starts the count anew. Another 119 s make 238 s in all but still less
  // than two minutes since the touch; the last second completes the 120.
  vi.advanceTimersByTime(119_000);
  document.body.click();
  vi.advanceTimersByTime(119_000);
  expect([visible(), stop.mock.calls]).toEqual([["tasks"], []]);
  vi.advanceTimersByTime(1000);
  expect([visible(), stop.mock.calls]).toEqual([["login"], [[]]]);
});

test("links and telephone numbers leave the app, which has no window beside it in a shell", () => {
  // Keeps the browser from really opening a window. The first address is opened without a phone
  // and the second with one, which decides between "_blank" and "_system".
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  shell.openExternalUrl("https://example.com/help");
  const phone = new SimulatedPhone();
  shell.openExternalUrl("tel:+31000000000");
  phone.remove();
  expect(open.mock.calls.map(([address, target]) => [address, target])).toEqual([
    ["https://example.com/help", "_blank"],
    ["tel:+31000000000", "_system"],
  ]);
});

test("the keyboard, which makes the page low, leaves the header where it is", async () => {
  const phone = new SimulatedPhone();
  vi.spyOn(screen.orientation, "type", "get").mockReturnValue("portrait-primary");
  // Answers true to whatever query is asked, as a page does that the keyboard has made wider than
  // high. The screen itself still reports portrait, and the header has to follow the screen.
  const media = { matches: true, addEventListener() {}, removeEventListener() {} };
  vi.spyOn(window, "matchMedia").mockReturnValue(media as unknown as MediaQueryList);
  await openShell();
  vi.advanceTimersByTime(300);
  expect(document.body.classList.contains("landscape")).toBe(false);
  phone.remove();
});

/**
 * Counts the attempts to load the page anew and cancels each, since a real one would take the
 * running test with it. The listener goes when the test finishes, also when it fails, so this can
 * only be called from within a test.
 */
function followReloads() {
  const reloadPage = vi.fn((reload: Event) => reload.preventDefault());
  const browser: EventTarget = Reflect.get(window, "navigation");
  browser.addEventListener("navigate", reloadPage);
  onTestFinished(() => browser.removeEventListener("navigate", reloadPage));
  return reloadPage;
}

test("a failed store is told once, and the app starts again also without an answer", () => {
  const reloadPage = followReloads();
  const tell = vi.spyOn(shell.Notifications, "showNotification");
  for (const failure of ["broken", "broken"]) shell.Session.OnCatastrophicFailure.triggerEvent(failure);
  expect(tell).toHaveBeenCalledTimes(1);
  expect(tell.mock.calls[0]?.[0]?.content).toContain("broken");
  vi.advanceTimersByTime(59_000);
  expect(reloadPage).not.toHaveBeenCalled();
  // Nobody has answered the dialog. Work that is not stored yet holds the new start back for as
  // long as it lasts, here ten minutes; once it is stored the start follows within 5 s.
  const unstored = vi.spyOn(shell.Session, "hasUnstoredWork", "get").mockReturnValue(true);
  vi.advanceTimersByTime(600_000);
  expect(reloadPage).not.toHaveBeenCalled();
  unstored.mockReturnValue(false);
  vi.advanceTimersByTime(5000);
  expect(reloadPage).toHaveBeenCalledTimes(1);
});

test("when the browser gives out no database any more, the app starts again as soon as the office has all", () => {
  const reloadPage = followReloads();
  // Stays true to the end: without a database nothing more can be stored, so waiting for that
  // would never finish. What counts after this failure is only the work that the office doesn't
  // have yet.
  vi.spyOn(shell.Session, "hasUnstoredWork", "get").mockReturnValue(true);
  const unsent = vi.spyOn(shell.Session, "hasWorkOfItsOwn", "get").mockReturnValue(true);
  shell.Session.OnCatastrophicFailure.triggerEvent(new DatabasesLostError());
  vi.advanceTimersByTime(600_000);
  expect(reloadPage).not.toHaveBeenCalled();
  unsent.mockReturnValue(false);
  vi.advanceTimersByTime(5000);
  expect(reloadPage).toHaveBeenCalledTimes(1);
});

test("a driver whose device is full is asked to make room, and not again while it stays so; the next one is, too", () => {
  const tell = vi.spyOn(shell.Notifications, "showNotification");
  // Fails to store once a minute, with the clock moved on after each failure.
  const tryToStore = (minutes: number) => {
    for (let i = 0; i < minutes; i++) {
      shell.Session.OnDeviceFull.triggerEvent();
      vi.advanceTimersByTime(60_000);
    }
  };
  tryToStore(300);
  expect(tell).toHaveBeenCalledTimes(1);
  // The first message is answered, and then an hour passes without a failure. That ends the
  // shortage, so the next failure counts as a new one and is told again.
  shell.Notifications.onBtnFooter2Click();
  vi.advanceTimersByTime(3_600_000);
  tryToStore(10);
  expect(tell).toHaveBeenCalledTimes(2);
  // He hasn't read it.
  logOut(shell);
  logIn(shell);
  tryToStore(10);
  expect(tell).toHaveBeenCalledTimes(3);
});

test("a start that fails says so, and a second one is refused", async () => {
  await expect(shell.initialize()).rejects.toThrow("Already initialized");
  // Set on the prototype, because the shell opened next makes a Ride of its own that a spy on this
  // one would not reach. The error passes through `initialize`, which shows the failed start and
  // throws it on.
  vi.spyOn(Object.getPrototypeOf(shell.Ride), "initialize").mockRejectedValueOnce(new Error("no ride"));
  await expect(openShell()).rejects.toThrow("no ride");
  expect(visible()).toEqual(["init"]);
  expect($("#initStatus").all[0]?.textContent).toContain("The app could not start.");
});

test("the phone's back button neither ends a session that is being taken up nor one that runs", async () => {
  const phone = new SimulatedPhone();
  shell = await openShell(true);
  // The session is still being taken up and no page shows yet. A press now has to be ignored, or
  // it would put a page in front of the restored one.
  shell.Session.State = sessionIn("starting", { isRestored: true });
  const goBack = () => phone.raise("backbutton");
  goBack();
  expect(visible()).toEqual([]);
  logOut(shell);
  shell.CurrentPage = "login";
  logIn(shell);
  shell.CurrentPage = "index";
  // The first press leads from index to tasks; the others find tasks and stay there, with the
  // session still running.
  for (let i = 0; i < 3; i++) goBack();
  expect(visible()).toEqual(["tasks"]);
  phone.remove();
});

// Only signature goes by where the driver came from: to photos if he was there, else to its own
// fixed page, taskDetails. For taskDetails and stateinfo the page before is passed over in favour
// of tasks.
test.each<[PageName, PageName | null, PageName]>([
  ["taskDetails", "chat", "tasks"],
  ["signature", "photos", "photos"],
  ["signature", null, "taskDetails"],
  ["index", null, "tasks"],
  ["stateinfo", "index", "tasks"],
])("the phone's back button leads from %s, reached from %s, to %s", (current, previous, expected) => {
  expect(pageBehind(current, previous)).toBe(expected);
});
