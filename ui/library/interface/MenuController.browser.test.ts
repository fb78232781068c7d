/*
 * Tests the menu through the document: a shell is opened anew before each test, the session's data
 * or the page is changed, and classes and texts are read back. Data comes first and the event
 * second, because the menu's handlers look up what they show in the session. Timers run only when
 * a test advances the time, so a redraw that the menu puts off needs that step.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { activeTimerKeys } from "../../../lib/helpers/timers";
import { EoDialNumber } from "../../../lib/library/lookupTables/EoDialNumber";
import { EoVehicle } from "../../../lib/library/lookupTables/EoVehicle";
import { EoTask } from "../../../lib/library/tasks/records/EoTask";
import { $ } from "../../helpers/elements";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";
import type { UILibrary } from "./UILibrary";

let shell: UILibrary;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
});

test("the menu offers what the driver can use, and nothing once he has logged out", () => {
  const { CompanySettings, DialNumbers, Vehicles } = shell.Session;
  const buttons = [...$(".btnTasks, .btnChat, .btnContacts, .btnGasStation")];
  const offered = () =>
    buttons.filter((button) => !button.matches(".hidden")).map(({ classList }) => classList[0]);
  const change = (name: string) =>
    CompanySettings.OnCompanySettingChanged.triggerEvent(CompanySettings.Item, name, "", "");

  logIn(shell);
  expect(offered()).toEqual(["btnTasks", "btnChat"]);
  DialNumbers.Items.push(new EoDialNumber());
  Vehicles.Items.push(new EoVehicle());
  // This one event recomputes all the buttons, so the dial number, pushed without an event of its
  // own, shows its button as well. A vehicle alone doesn't bring btnGasStation: the server's
  // version must support refuelling stops too.
  Vehicles.OnChanged.triggerEvent(Vehicles.Items);
  expect(offered()).toEqual(["btnTasks", "btnChat", "btnContacts"]);
  shell.CurrentPage = "chat";
  Object.assign(CompanySettings.Item, { VersionKarvo: "2015.1.0.#0", ChatEnabled: false });
  // Both values are in place before the first event, so the one for VersionKarvo already finds the
  // chat switched off and moves the driver to "tasks".
  for (const name of ["VersionKarvo", "ChatEnabled"]) change(name);
  expect(shell.CurrentPage).toBe("tasks");
  expect(offered()).toEqual(["btnTasks", "btnContacts", "btnGasStation"]);
  logOut(shell);
  for (const name of ["VersionKarvo", "ChatEnabled"]) change(name);
  expect(offered()).toEqual([]);
});

test("the page that shows decides what is around it, and which button is marked", () => {
  logIn(shell);
  const marked = () => [...$(".ui-btn-active")].map(({ classList }) => classList[0]);
  expect(marked()).toEqual(["btnTasks"]);
  vi.spyOn(shell.Session.ConsolidatedTasks, "HaveCurrentTask", "get").mockReturnValue(true);
  shell.CurrentPage = "photos";
  // Gives undefined when nothing matches, so a missing element fails the comparison instead of
  // passing for a hidden one.
  const isShown = (selector: string) => $(selector).all[0]?.classList.contains("visible");
  expect(["#mainHeader", "#primaryButtons", "#photos .contextHeader"].map(isShown)).toEqual([
    true,
    false,
    true,
  ]);
  shell.CurrentPage = "chat";
  expect([marked(), isShown("#primaryButtons")]).toEqual([["btnChat"], true]);
});

test("after a tap in the menu the driver can tap another of its buttons at once", () => {
  logIn(shell);
  const guarded = () =>
    ["btnChat", "btnSettings"].filter((name) =>
      $(`.${name}`).all.some((button) => getComputedStyle(button).pointerEvents === "none"),
    );
  // The guards are animations. Those left by the login are cancelled, so that only the ones of the
  // next page change are found.
  for (const frame of $("#mainHeader, #content, #mainFooter"))
    for (const guard of frame.getAnimations({ subtree: true })) guard.cancel();
  expect(guarded()).toEqual([]);
  shell.CurrentPage = "contacts";
  // The row with btnChat was visible already and gets no guard; btnSettings gets one at every page
  // change.
  expect(guarded()).toEqual(["btnSettings"]);
  vi.spyOn(shell.Session.ConsolidatedTasks, "HaveCurrentTask", "get").mockReturnValue(true);
  shell.CurrentPage = "photos";
  // Now the menu takes the place of what he has tapped there.
  shell.CurrentPage = "chat";
  // "photos" had hidden #primaryButtons, so the whole row is guarded before it shows again, and
  // btnChat inherits its pointer-events.
  expect(guarded()).toEqual(["btnChat", "btnSettings"]);
});

test("a button for the current task shows which that is", () => {
  logIn(shell);
  // The menu sets the icon only on children of a btnTask in a header or in #index, hence this
  // place and the inner element.
  $("#index").all[0]?.insertAdjacentHTML("beforeend", `<button class="btnTask"><i></i></button>`);
  const { ConsolidatedTasks: stops, Tasks, User } = shell.Session;
  const look = (taskId: number, startedTaskId = 0) => {
    Object.assign(User.Item, { CurrentTaskId: taskId, StartedTaskId: startedTaskId });
    stops.OnCurrentTaskAssignmentChanged.triggerEvent(true);
    const [button] = $("#index .btnTask").all;
    return [button?.className, button?.firstElementChild?.className];
  };
  const task = new EoTask();
  task.Details.assign({ TaskId: 1, TaskTypeId: 1 });
  Tasks.replaceCollection([task]);
  stops.consolidateTasks(false, false);
  expect(look(0)).toEqual(["btnTask disabled", "singleunknown"]);
  expect(look(1)).toEqual(["btnTask", expect.stringContaining("pickup")]);
  expect(look(1, 1)[0]).toBe("btnTask started");
});

test("a tap becomes one reaction of its button; only a tap on a link goes on", () => {
  document.body.insertAdjacentHTML(
    "beforeend",
    `<button class="button"><i id="inButton"></i></button><a class="tapbutton" id="link">Help</a>`,
  );
  const heard: string[] = [];
  const listening = new AbortController();
  for (const type of ["tap", "vtap"] as const) {
    const listener = ({ target }: Event) => heard.push(`${type} ${(target as Element).tagName}`);
    document.addEventListener(type, listener, { signal: listening.signal });
  }
  for (const target of $("#inButton, #link")) {
    target.click();
    vi.advanceTimersByTime(100);
  }
  // Taken off before the check, so that a failure leaves no listeners on the document for the
  // tests that follow.
  listening.abort();
  expect(heard).toEqual(["vtap BUTTON", "vtap A", "tap A"]);
});

test("the status icon tells whether the server is there and how much it has not got yet", () => {
  const { Session } = shell;
  const isAuthenticated = vi.spyOn(Session.Quorva, "IsAuthenticated", "get").mockReturnValue(true);
  // Looked up once and by its tag, since the logout at the end takes the class btnStateInfoIcon
  // away. The child combinator leaves out the element that is rendered inside the icon beside the
  // count.
  const [icon] = $("#logoHeader .btnStateInfo > i");
  const state = () => [icon?.className, icon?.textContent];
  logIn(shell);
  Session.OnStarted.triggerEvent();
  expect(state()).toEqual(["btnStateInfoIcon fas fa-circle status-authenticated", ""]);
  Session.DirtyObjectInfo.Traces.CountHeldBack = 2;
  Session.OnDirtyObjectInfo.triggerEvent(Session.DirtyObjectInfo);
  expect(state()).toEqual(["btnStateInfoIcon fas fa-circle blink status-authenticated", "2"]);
  isAuthenticated.mockReturnValue(false);
  Session.Quorva.OnRawSend.triggerEvent("");
  // Raw traffic redraws the icon through a timer of 10 ms, unlike the events above, which do it at
  // once.
  vi.advanceTimersByTime(10);
  expect(state()).toEqual(["btnStateInfoIcon fas fa-circle blink status-not-authenticated", "2"]);
  logOut(shell);
  expect(state()).toEqual(["status-not-logged-in", ""]);
});

test("the tutorial's signs of life end with it", () => {
  logIn(shell, { InTutorialMode: true });
  const refresh = vi.spyOn(shell.Menu, "__updateStatusIcon");
  vi.advanceTimersByTime(10_000);
  refresh.mockClear();
  // The next ping is at most 45,000 + 10,000 ms away, so 60,000 ms must contain one. The calls
  // cleared before came from the flashes after the login.
  vi.advanceTimersByTime(60_000);
  expect(refresh).toHaveBeenCalled();
  logOut(shell);
  expect(activeTimerKeys().filter((key) => key.includes("MenuController_session"))).toEqual([]);
});

test("the driver hears of stops that the office adds, not of those that he completes", () => {
  logIn(shell);
  // Spied on only after the login, because loading the session's data shows the count as not
  // initiated by the user, which plays the sound too.
  const play = vi.spyOn(shell.Sound, "playNotification");
  const { OnNrOfActiveTasksChanged } = shell.Session.ConsolidatedTasks;
  OnNrOfActiveTasksChanged.triggerEvent(4, true);
  expect([$(".lbActiveTaskCount").all[0]?.textContent, play.mock.calls.length]).toEqual(["4", 0]);
  OnNrOfActiveTasksChanged.triggerEvent(5, false);
  expect([$(".lbActiveTaskCount").all[0]?.textContent, play.mock.calls.length]).toEqual(["5", 1]);
});
