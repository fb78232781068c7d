/*
 * Runs the driver's dialogs in a whole shell: a test lets the engine put a question, or a part of
 * the session report a change, then reads the page and taps it as a driver would. Before each test
 * a new shell is opened, filled with a few activities and operators, and a driver is logged in.
 * The clock is a fake one, so a test calls pass() to let dialogs appear and promises settle, and
 * heard() to see what came back to the engine.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { EoActivity } from "../../../lib/library/lookupTables/EoActivity";
import { EoOperator } from "../../../lib/library/lookupTables/EoOperator";
import { ActivitiesLogonNewShiftModeOption } from "../../../lib/library/session/companySettings/options";
import { Barcode } from "../../../lib/library/traces/Barcode";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";

let shell: Shell;
let activities: Shell["Activities"];
let engine: Shell["Session"]["ActivityEngine"];

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
  activities = shell.Activities;
  const { Activities, CompanySettings, Operators } = shell.Session;
  engine = shell.Session.ActivityEngine;
  // Id 2 is what the company calls driving, so 'Rijden' is missing from the questions about the
  // present. 9 and 10 stand in these settings but not in the list of activities below.
  Object.assign(CompanySettings.Item, { ActivitiesDriveId: 2, ActivitiesLoadId: 9, ActivitiesUnloadId: 10 });
  Activities.Item.Items = [
    EoActivity.new({ Id: 2, Name: "Rijden", Driving: true }),
    EoActivity.new({ Id: 4, Name: "Wachten" }),
    EoActivity.new({ Id: 30, Name: "Wash the dog" }),
  ];
  // 'JAN' here and 'jan' at the login differ in case on purpose: he must not be offered himself as
  // his second driver, which leaves Mia.
  Operators.Item.Items = [
    EoOperator.new({ Cypher: "", LoginName: "JAN", OperatorId: 1, Name: "Jan" }),
    EoOperator.new({ Cypher: "", LoginName: "mia", OperatorId: 2, Name: "Mia" }),
  ];
  logIn(shell, { UserName: "jan" });
  await pass();
});

/**
 * The async variant also runs the promise callbacks that come between the timers, which the
 * dialogs need to get from one step to the next.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const text = (selector: string) => $(selector).all[0]?.textContent?.trim() ?? "";
/**
 * Looks only inside a visible notification, so an empty text means that no dialog is open.
 */
const title = () => text("#notification.visible #notificationTitle");
const rows = () => [...$("#notification.visible .entryRow")].map((row) => row.textContent?.trim());

async function tap(selector: string) {
  $(selector).all[0]?.click();
  await pass();
}
const ok = () => tap("#btnNotification2");
const cancel = () => tap("#btnNotification1");

async function choose(name: string) {
  [...$(".entryRow")].find((row) => row.textContent?.trim() === name)?.click();
  await pass();
  await ok();
}

/** Answers with what the engine has got so far. */
function heard<Answer>(answer: Promise<Answer>): () => Answer | "nothing" {
  // The word 'nothing' keeps a question that is still open apart from one that was settled with
  // undefined, as a withdrawn question is.
  let got: Answer | "nothing" = "nothing";
  answer.then((value) => {
    got = value;
  });
  return () => got;
}

test("he is asked in his own words for anything but driving, and the answer belongs to the time of the question", async () => {
  const answer = heard(engine.OnQueryCurrentActivity.triggerEvent(1000, true, true));
  await pass();
  expect([title(), rows()]).toEqual(["What are you about to do?", ["Waiting", "Wash the dog"]]);
  await choose("Wash the dog");
  // The 1000 that went in as the start comes back unchanged, although the clock has moved on while
  // he was choosing.
  expect(answer()).toEqual([30, 1000]);
  expect(activities._CurrentQueryCurrentActivitySelectList).toBeNull();
  // The one before it must not look like it.
  void engine.OnQueryContinueShiftLastActivity.triggerEvent(1000);
  await pass();
  expect(title()).toBe("What were you doing up until now?");
});

// A missing time counts as not driven, null as not known. 5,000,000 ms are 83 minutes and 20
// seconds, and the title puts them as 1 h 25 min.
test.each([
  ["You did not drive between", undefined],
  ["You drove for 1 h 25 min between", 5_000_000],
  ["What were you doing between", null],
])(
  "the question for a time gone by names it (%s), and one that is taken back gets no answer",
  async (what, drivenMs) => {
    // Month 0 is January, and 600,000 ms later it is ten minutes past this, 09:15.
    const from = new Date(2027, 0, 4, 9, 5).getTime();
    const answer = heard(engine.OnQueryPreviousActivity.triggerEvent(from, from + 600_000, drivenMs));
    await pass();
    expect(title()).toContain(`${what} 09:05AM and 09:15AM`);
    // The app may not have seen him drive.
    expect(rows()).toContain("Driving");
    engine.OnCancelCurrentNotificationQuery.triggerEvent();
    await pass();
    expect([title(), answer()]).toEqual(["", undefined]);
  },
);

test("the second driver is asked for until his password comes or he is left out", async () => {
  const first = heard(engine.OnQuerySecondOperator.triggerEvent(false));
  await pass();
  expect(rows()).toEqual(["Mia"]);
  await choose("Mia");
  // Without a password he is led back.
  await ok();
  // An empty password counts as going back: the loop in the controller starts again with the list
  // of operators.
  expect(title()).toBe("Choose operator");
  await choose("Mia");
  const field = $("#notificationInput").all[0] as HTMLInputElement;
  // Setting a value by script fires no event, so the one that typing would have caused is sent by
  // hand.
  field.value = "raod";
  field.dispatchEvent(new Event("input", { bubbles: true }));
  await ok();
  expect(first()).toEqual({ operatorId: 2, password: "raod" });

  // The failure is told only because the controller still remembers Mia from the round before.
  // Once he has read it he gets the list again, and leaving that answers with operator 0.
  const second = heard(engine.OnQuerySecondOperator.triggerEvent(true));
  await pass();
  expect(text("#notificationMessage")).toBe("The entered password was incorrect!");
  await ok();
  await cancel();
  expect(second()).toEqual({ operatorId: 0, password: "" });
});

test.each(["while his password is asked", "while the wrong one is told of"])(
  "a second driver who leaves the company %s can't be chosen any more",
  async (when) => {
    const { Operators } = shell.Session;
    void engine.OnQuerySecondOperator.triggerEvent(false);
    await pass();
    await choose("Mia");
    if (when !== "while his password is asked") {
      activities._CurrentPasswordQuestion?.cancel();
      void engine.OnQuerySecondOperator.triggerEvent(true);
      await pass();
    }
    // Mia is gone and Tom is new. The items are replaced before the event is sent, because the
    // controller reads them from the session and not from what the event carries.
    Operators.Item.Items = [
      EoOperator.new({ Cypher: "", LoginName: "jan", OperatorId: 1, Name: "Jan" }),
      EoOperator.new({ Cypher: "", LoginName: "tom", OperatorId: 3, Name: "Tom" }),
    ];
    Operators.OnChanged.triggerEvent(Operators.Items);
    await pass();
    expect([title(), rows()]).toEqual(["Choose operator", ["Tom"]]);
  },
);

// Where the company has decided, the driver gets 'Start working' in both modes, and the mode alone
// makes a new or a continued shift of it.
test.each([
  [ActivitiesLogonNewShiftModeOption.AskDriver, "Continue previous shift", "ContinueShift"],
  [ActivitiesLogonNewShiftModeOption.AlwaysStartNewShift, "Start working", "NewShift"],
  [ActivitiesLogonNewShiftModeOption.AlwaysContinueShift, "Start working", "ContinueShift"],
])(
  "how his shift begins is asked once, also when the question comes again (mode %i)",
  async (mode, choice, expected) => {
    void engine.OnQueryContinueShift.triggerEvent(mode);
    await pass();
    // The second question takes the place of the first, so a single choice settles it and the
    // empty title proves that no other dialog waits behind it.
    const answer = heard(engine.OnQueryContinueShift.triggerEvent(mode));
    await pass();
    await choose(choice);
    expect([answer(), title()]).toEqual([expected, ""]);
  },
);

// The question for the second driver closes the one for the shift, and the other way round. If
// either stayed open, a title would be left after the last choice.
test("a shift that begins anew, while its last question is open, asks each question once", async () => {
  void engine.OnQueryContinueShift.triggerEvent(0);
  await pass();
  void engine.OnQuerySecondOperator.triggerEvent(false);
  await pass();
  expect(title()).toBe("Choose operator");
  void engine.OnQueryContinueShift.triggerEvent(0);
  await pass();
  expect(title()).toBe("Please make a choice");
  await choose("Start new shift");
  expect(title()).toBe("");
});

test("only where the company has no activities can he leave the question for one", async () => {
  const { Activities } = shell.Session;
  const canLeave = () => $("#notificationClose:not(.hidden)").length > 0;
  const all = [...Activities.Items];
  Activities.Item.Items = [];
  void engine.OnQueryCurrentActivity.triggerEvent(1000, true, true);
  await pass();
  expect(canLeave()).toBe(true);
  // Activities that arrive while the dialog is open fill its list and take away the way out in one
  // go.
  Activities.Item.Items = all;
  Activities.OnChanged.triggerEvent(all);
  await pass();
  expect([canLeave(), rows()]).toEqual([false, ["Waiting", "Wash the dog"]]);
});

test("he chooses what he does from the moment of his tap, or ends his shift", async () => {
  // The engine's method is replaced, so the choices are recorded without changing what the driver
  // does.
  const chosen = vi.spyOn(engine, "setManualChosenActivity").mockReturnValue();
  const button = $(".btnSelectActivity");
  const open = async () => {
    button.all[0]?.dispatchEvent(new Event("vtap"));
    // The fake clock stands still between the tap and this line, so this is the very moment of the
    // tap. The five seconds that follow make sure that the time of the choice would be a different
    // one.
    const moment = Date.now();
    await pass(5000);
    return moment;
  };
  button.disable();
  await open();
  expect(text("#notificationMessage")).toContain("You are driving");
  await ok();

  button.enable();
  // Two taps where one was meant.
  button.all[0]?.dispatchEvent(new Event("vtap"));
  // The second tap opens the list anew and the first one ends without a choice. The button must
  // stay marked all the same, and the engine must hear of one choice, not two.
  const moment = await open();
  expect(button.all[0]?.classList).toContain("ui-btn-active");
  await choose("Waiting");
  expect(chosen.mock.calls).toEqual([[4, moment]]);
  await open();
  // When the engine finds a new activity by itself, the open list is withdrawn, and that counts
  // neither as a choice nor as the end of his shift.
  engine.OnCurrentActivityChanged.triggerEvent(2, false, 0, 4, true, 0);
  await pass();
  expect(title()).toBe("");
  button.enable();
  await open();
  // Closing the list changes nothing, while its cancel button, used below, ends the shift with
  // activity -2.
  await tap("#notificationClose");
  expect(chosen).toHaveBeenCalledTimes(1);
  const end = await open();
  await cancel();
  expect(chosen).toHaveBeenLastCalledWith(-2, end);
  expect(shell.CurrentPage).toBe("login");
});

test("the button shows what he does, and nothing of it outlives his session", async () => {
  const button = $(".btnSelectActivity").all[0] as HTMLElement;
  shell.Session.Activities.OnChanged.triggerEvent([]);
  expect(text("#primaryButtons .btnSelectActivity")).toBe("");
  const states = () => [...button.classList].filter((name) => /^(ActivityId|driving)/.test(name));
  engine.OnCurrentActivityChanged.triggerEvent(2, false, 0, -1, false, 0);
  engine.OnDrivingDumbDetected.triggerEvent();
  expect(states()).toEqual(["ActivityId2", "driving", "driving-dumb"]);
  // From 2 to 4 the old ActivityId class and 'driving' go together, while 'driving-dumb' waits for
  // its own event.
  engine.OnCurrentActivityChanged.triggerEvent(4, true, 0, 2, false, 0);
  engine.OnStoppedDumbDetected.triggerEvent();
  expect(states()).toEqual(["ActivityId4"]);
  expect(text("#primaryButtons .btnSelectActivity")).toBe("Waiting");
  void engine.OnQueryContinueShift.triggerEvent(0);
  await pass();
  logOut(shell);
  await pass();
  expect(activities._CurrentContinueShiftQuestion).toBeNull();
});

test("a phone without location leads to its settings, where the app needs to know the place", async () => {
  const { BackgroundService, Location } = shell.Session;
  const needed = vi.spyOn(Location, "locationServicesShouldBeEnabled", "get").mockReturnValue(true);
  const settings = vi.spyOn(BackgroundService, "openLocationSettings").mockResolvedValue();
  // With the plugin there, the settings are opened through BackgroundService and not through the
  // phone.
  vi.spyOn(BackgroundService, "PluginAvailable", "get").mockReturnValue(true);
  const change = async (isEnabled: boolean) => {
    BackgroundService.OnDeviceGPSEnabledChanged.triggerEvent(isEnabled);
    await pass();
  };
  await change(false);
  expect(title()).toBe("Location services disabled");
  await change(true);
  expect(title()).toBe("");
  await change(false);
  await ok();
  // Once, though two notices were shown: the first was taken back when the location returned, and
  // he hadn't read it.
  expect(settings).toHaveBeenCalledTimes(1);
  needed.mockReturnValue(false);
  await change(false);
  expect(title()).toBe("");
});

test("whoever only scans is at work as well", async () => {
  const see = vi.spyOn(engine, "see");
  shell.Device.OnNativeBarcodeScanned.triggerEvent(new Barcode("4006381333931"));
  await pass();
  expect(see).toHaveBeenCalled();
});

test.each([
  [2, "Driving"],
  [9, "Loading"],
  [10, "Unloading"],
  [30, "Wash the dog"],
  [-1, "[Still unknown]"],
  [-2, "[none]"],
  [0, "[error]"],
  [77, "[Unknown activity!]"],
])("activity %i is called %s", (activityId, name) => {
  // 9 and 10 get their names although no such activity is in the list, and 30 keeps the company's
  // own name because there is no translation for it.
  expect(activities.getActivityName(activityId)).toBe(name);
});
