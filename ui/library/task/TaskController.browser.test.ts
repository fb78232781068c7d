/*
 * Plays a driver's day at his stops through the user interface, with a faked clock. Tasks come in
 * by driver.receive, which stands for the office's whole list: what a later call leaves out is
 * withdrawn. The tests then tap, scan or let time pass with settle, and compare the page, its main
 * button and the open question with what is expected. They share the variable driver, which is
 * made anew before each test, and the helpers that change company settings or bring a stop to its
 * form.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { ReadTextFileContent } from "../../../lib/helpers/files";
import { EoProblemState } from "../../../lib/library/lookupTables/EoProblemState";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UploadType as UploadTypes } from "../../../lib/library/pictures/UploadType";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import {
  AskForProblemStatusOption,
  ScanAutoCompleteTaskOption,
  ScanContinueWhileIncompleteOption,
} from "../../../lib/library/session/companySettings/options";
import { SessionOperationMode } from "../../../lib/library/session/SessionOperationMode";
import { MandatoryFillOption } from "../../../lib/library/tasks/records/EoTaskSettings";
import { Barcode } from "../../../lib/library/traces/Barcode";
import { eventually } from "../../../lib/testing/eventually";
import { logOn, settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { UIPagesTask } from "../../pages";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

/**
 * Replaced before each test, and once within a test to play a restart. Helpers therefore read it
 * when they are called and don't keep a copy.
 */
let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
});

/** The company wants to know how a stop went. */
function askForProblems(option = AskForProblemStatusOption.Ask) {
  // The states are put into the lookup without an event. A test whose question is open by then has
  // to trigger OnChanged itself.
  const { CompanySettings, ProblemStates } = driver.session;
  ProblemStates.Item.Items = [
    EoProblemState.new({ Id: 3, Name: "Closed" }),
    EoProblemState.new({ Id: 4, Name: "Refused" }),
  ];
  // Goes through setCompany, so that listeners hear of the new option.
  setCompany({ AskForProblemstatus: option });
  return CompanySettings;
}

/**
 * Settings are changed one by one, each with its own event, so a listener to the first of two
 * changes still sees the old value of the second.
 */
function setCompany(settings: Partial<EoCompanySettings>) {
  const { CompanySettings } = driver.session;
  for (const [name, value] of Object.entries(settings)) {
    // Has to be read before the assignment, since the event carries both the old and the new
    // value.
    const before = Reflect.get(CompanySettings.Item, name);
    Object.assign(CompanySettings.Item, { [name]: value });
    CompanySettings.OnCompanySettingChanged.triggerEvent(CompanySettings.Item, name, before, value);
  }
}

/** He works on the stop of the first task; give of it what the test is about. */
async function work(task: object = {}) {
  // The test's fields come last and win, but the merge is shallow: an Address given by a test
  // replaces the whole one here, city included.
  await driver.receive({ TaskId: 1, TaskTypeId: 2, Address: { City: "Leiden" }, ...task });
  await driver.open(1);
  // The first step accepts the stop, the second reports the arrival. After that the form is open,
  // unless a question or a questionnaire holds him.
  await driver.goOn();
  await driver.goOn();
}

/**
 * A function, so that each use reads the completion as it is after the latest step.
 */
const completion = () => driver.task(1).Details.Completion;

/**
 * With these settings the form asks for a name and then leads to the signature, where a stop
 * without them can be finished from the form.
 */
const signed = { MandatoryFillPopOrPod: MandatoryFillOption.NameAndSignatureRequired };

test("one button leads through a stop, from accepting to its end", async () => {
  await driver.receive({ TaskId: 1, TaskTypeId: 2, Flow: "1,2", Settings: signed });
  await driver.open(1);
  // Starts with what shows before the first step, so six steps give seven entries.
  const seen = [driver.sees()];
  const step = async (action: () => Promise<unknown>) => {
    await action();
    seen.push(driver.sees());
  };
  // The method is passed without its object, so it has to work without "this".
  await step(driver.goOn);
  await step(driver.goOn);
  await step(() => driver.enter({ Name: "Noor" }));
  await step(driver.goOn);
  await step(() => driver.enter({ Signature: "0x0" }));
  await step(driver.goOn);
  // An exclamation mark on the button means that something is still lacking: "Signature!" turns
  // into "Signature" once the name is entered, and "Finish!" into "Finish" once there is a
  // signature.
  expect(seen).toEqual([
    "taskDetails: Accept",
    "taskDetails: Arrival (unload)",
    "taskForm: Signature!",
    "taskForm: Signature",
    "signature: Finish!",
    "signature: Finish",
    "tasks: ",
  ]);
  expect(driver.task(1)).toMatchObject({ IsCompleted: true, Details: { Completion: { Name: "Noor" } } });
});

// A sent problem of 0 comes from the answer "Successful"; -1 is what stays when no problem state
// was chosen.
test.each<[taskTypeIdEx: number, sentProblem: number, seen: string]>([
  [1, 0, "taskForm: Finish"],
  [9, -1, "taskForm: Finish"],
  [10, -1, "taskForm: Finish"],
  [5, 0, "taskForm: Finish"],
  [12, 0, "taskForm: Finish"],
])("a task of type %i is completed, with the problem state %i", async (TaskTypeIdEx, problem, seen) => {
  askForProblems();
  await work({ TaskTypeIdEx, Settings: {} });
  expect(driver.sees()).toBe(seen);
  await driver.goOn();
  // Not every type brings up the question, so it is answered if it shows. The expected id then
  // tells the two groups apart.
  if (driver.reads()) await driver.choose("Successful");
  expect(driver.task(1).IsCompleted).toBe(true);
  expect(completion().ProblemstatusId).toBe(problem);
});

test("a stop is aborted with a problem, also where the company doesn't ask; back from the list it stays open", async () => {
  askForProblems(AskForProblemStatusOption.DontAsk);
  // State 4 is barred for this task, so of "Closed" and "Refused" just the first may be offered.
  await work({ DisallowedProblemStateIds: [4], Settings: signed });
  const abort = () => driver.tap(".ui-page.visible .btnTaskCompleteWithProblem");
  await abort();
  expect([...document.querySelectorAll(".entryRow")].map((row) => row.textContent?.trim())).toEqual([
    "Closed",
  ]);
  await driver.refuse();
  // Backing out changes nothing: the form still wants the name. The second attempt ends the stop
  // without one, as a stop with a problem doesn't need it.
  expect(driver.sees()).toBe("taskForm: Enter name!");
  await abort();
  await driver.choose("Closed");
  expect(driver.task(1).IsCompleted).toBe(true);
  expect(completion().ProblemstatusId).toBe(3);
});

test("a driver with no problem to choose reads that the office can help, and goes on as soon as it has", async () => {
  // No problem states have been loaded at this point, so the button leads to a notice instead of a
  // list.
  await work({ Settings: signed });
  await driver.tap(".ui-page.visible .btnTaskCompleteWithProblem");
  expect($("#notificationTitle").all[0]?.textContent).toContain("Please call them");
  askForProblems();
  const { ProblemStates } = driver.session;
  // The states were filled in silently, and this event is what turns the open notice into a
  // question, without another tap.
  ProblemStates.OnChanged.triggerEvent(ProblemStates.Items);
  await settle(10);
  expect($("#notificationTitle").all[0]?.textContent).toBe("Please choose");
  await driver.choose("Closed");
  expect(completion().ProblemstatusId).toBe(3);
});

/** The office has heard of his work, and changes something that he can see. */
async function changeStop() {
  // With the line up, twenty seconds give the driver's own work time to reach the server before
  // the office answers with a change.
  driver.link.isUp = true;
  await settle(20_000);
  // Starts from the task as it is now, with the begin that the driver has made, so that the
  // instructions are the one thing that differs.
  const details = JSON.parse(driver.task(1).Details.toJSON());
  await driver.receive({ ...details, Instructions: "At the back" });
  await settle(1000);
}

test("a question is taken back when the office changes the stop, and asked again when the driver goes on", async () => {
  askForProblems();
  await work();
  await driver.goOn();
  // The stop isn't completed while this question is open, which is the moment at which the change
  // has to arrive.
  expect(driver.reads()).toBe("Choose completion status");
  await changeStop();
  expect(driver.reads()).toBe("Task changed");
  await driver.confirm();
  // The notice has taken the place of the question, and confirming it must not count as an answer:
  // the stop is open and its button is back at "Finish".
  expect([driver.task(1).IsCompleted, driver.sees()]).toEqual([false, "taskForm: Finish"]);
  await driver.goOn();
  await driver.choose("Successful");
  expect(driver.task(1).IsCompleted).toBe(true);
});

test("who has entered something at a stop that the office completes goes on with it, or leaves it to them", async () => {
  await work();
  await driver.enter({ Signature: "drawn" });
  driver.link.isUp = true;
  await settle(20_000);
  // Taken once, while the stop is still open, and used for both completions below.
  const details = JSON.parse(driver.task(1).Details.toJSON());
  const completeAtOffice = async () => {
    // An end time is what makes the stop completed. It is taken at each call, so the second
    // completion bears a later time than the first.
    const Completion = { ...details.Completion, DateTimeEnd: new Date().toISOString() };
    await driver.receive({ ...details, Completion });
    await settle(1000);
  };
  await completeAtOffice();
  expect(driver.reads()).toBe("Completed by the office");
  // The tap was meant for the page.
  await driver.confirm();
  // A plain confirmation leaves this question open, because either answer decides what happens to
  // the driver's entries.
  expect(driver.reads()).toBe("Completed by the office");
  await driver.choose("Go on");
  expect(driver.sees()).toBe("taskForm: Finish");
  // Going on has to keep what he entered before the office stepped in.
  expect(driver.stops.Current?.Storage.Completion.Signature).toBe("drawn");
  await settle(60_000);
  // The same event again, now with the other answer: the office's completion stands, and he is
  // back at the list.
  await completeAtOffice();
  await driver.choose("Discard");
  expect([driver.shell.CurrentPage, driver.task(1).IsCompleted]).toEqual(["tasks", true]);
});

test("the driver hears of the office's change also while he scans goods that bring packaging along", async () => {
  // The packaging hangs on the good, so a scan of the good touches more of the task than the good
  // alone.
  const PackageTransactions = { Items: [{ TransferIn: 1, PackingId: 2 }] };
  await work({ Goods: { Items: [{ GoodId: 17, Barcode: "BC17", PackageTransactions }] } });
  expect($(".ui-page.visible .lbColliCount").all[0]?.textContent).toBe("1");
  const scan = () => driver.session.Traces.addScannedBarcode("BC17", 1, 17, 2);
  await scan();
  await settle(1000);
  // The changes that a scan makes to the task are the driver's own and must not be reported to him
  // as a change by the office.
  expect(driver.reads()).toBe("");
  driver.link.isUp = true;
  await settle(20_000);
  await driver.receive({ ...JSON.parse(driver.task(1).Details.toJSON()), Instructions: "At the back" });
  // Scanned right after the office's change, before any time passes, so that both changes meet.
  // The notice has to come through all the same.
  await scan();
  await settle(1000);
  expect(driver.reads()).toBe("Task changed");
});

test("a logoff in the middle of a question leaves the next session free to finish", async () => {
  askForProblems();
  await work();
  await driver.goOn();
  // Not awaited, as the question is still open and nobody is going to answer it.
  void driver.session.stop();
  await settle();
  await logOn(driver.session);
  // The setting is given again for the new session, this time without the question, so that
  // anything that still blocks the stop is left from the old session.
  askForProblems(AskForProblemStatusOption.DontAsk);
  await driver.open(1);
  // The stop was begun before the logoff. This step therefore asks about that begin, and the next
  // one finishes.
  await driver.goOn();
  // It has a begin already, and the driver keeps it.
  await driver.refuse();
  await driver.goOn();
  expect(driver.task(1).IsCompleted).toBe(true);
});

test("when the company no longer asks, the stop is completed; a problem that the driver reports still counts", async () => {
  askForProblems();
  await work();
  // The driver opens this question himself, so it has to outlast the change of the setting.
  await driver.tap(".ui-page.visible .btnTaskCompleteWithProblem");
  setCompany({ AskForProblemstatus: AskForProblemStatusOption.DontAsk });
  expect(driver.reads()).toBe("Choose completion status");
  await driver.refuse();

  setCompany({ AskForProblemstatus: AskForProblemStatusOption.Ask });
  // Now it is the company that asks. Once it stops asking, the question closes and the stop is
  // completed with -1, since no state was chosen.
  await driver.goOn();
  setCompany({ AskForProblemstatus: AskForProblemStatusOption.DontAsk });
  await settle(200);
  expect([driver.reads(), driver.task(1).IsCompleted, completion().ProblemstatusId]).toEqual(["", true, -1]);
});

test.each(UIPagesTask)(
  "on the page %s the driver hears what the office does with his stop; he leaves only one that is withdrawn",
  async (page) => {
    await work();
    // Set directly rather than by taps, so that each page of the list can be reached, whichever
    // buttons it has.
    driver.shell.CurrentPage = page;
    await changeStop();
    expect([driver.shell.CurrentPage, driver.reads()]).toEqual([page, "Task changed"]);
    await driver.confirm();
    // Task 1 is missing from this list, which withdraws it. There is nothing left to work on, so
    // he is taken to the list.
    await driver.receive({ TaskId: 2 });
    await settle();
    expect([driver.shell.CurrentPage, driver.reads()]).toEqual(["tasks", "Task lifted"]);
  },
);

// The taps start from the task list, so an empty row stays there. The title differs: on the page
// of another stop it names the stop that is meant.
test.each<[page: string, where: string[], inMiddle: string]>([
  ["another stop", ["#liTask_2 .tapbutton"], "unload 1 Leiden"],
  ["his list", [], "Attention"],
  ["the chat", [".btnChat"], "Attention"],
])(
  "the driver hears what the office does with his started stop while he looks at %s",
  async (_, taps, title) => {
    const second = { TaskId: 2, TaskTypeId: 2, Address: { City: "Delft" } };
    await work();
    // Gives the started task back as it is and adds the second. Leaving the first out would
    // withdraw it.
    await driver.receive(JSON.parse(driver.task(1).Details.toJSON()), second);
    for (const button of [".btnTasks", ...taps]) await driver.tap(button);
    const page = driver.shell.CurrentPage;
    driver.link.isUp = true;
    await settle(20_000);
    const reads = () => [
      driver.shell.CurrentPage,
      driver.reads(),
      $("#notificationTitle").all[0]?.textContent,
    ];
    const changed = { ...JSON.parse(driver.task(1).Details.toJSON()), Instructions: "At the back" };
    // In the first round the instructions change. In the second the task is the same as before,
    // and a third with the same address and type joins the stop, which counts as a change too.
    for (const plan of [[changed], [changed, { ...changed, TaskId: 3 }]]) {
      await driver.receive(...plan, second);
      await settle(1000);
      expect(reads()).toEqual([page, "Task changed", title]);
      await driver.confirm();
    }
    // Tasks 1 and 3 go at the same time but belong to one stop, so one notice is due. The empty
    // text after its confirmation shows that no second one waits.
    await driver.receive(second);
    await settle(1000);
    expect(reads()).toEqual([page, "Task lifted", title]);
    await driver.confirm();
    expect(driver.reads()).toBe("");
  },
);

test("without room and without a line a stop can't be completed: the driver reads why, and tries again", async () => {
  await work();
  await settle(60_000);
  // The line is down throughout this test, so with a full store the end of the stop can be kept
  // neither here nor at the server.
  driver.store.isFull = true;
  await driver.goOn();
  expect([driver.reads(), driver.sees()]).toEqual(["Storage", "taskForm: Finish"]);
  expect($("#notificationContent").all[0]?.textContent).toContain("room on this device, or a connection");
  await driver.confirm();
  driver.store.isFull = false;
  // It hasn't ended yet: nothing is to be reset.
  await driver.goOn();
  // With room again the same button completes the stop, though there is still no line.
  expect([driver.task(1).IsCompleted, driver.shell.CurrentPage]).toEqual([true, "tasks"]);
});

test("a page that fails to store what it shows doesn't hold the driver", async () => {
  await work();
  // Throws at once instead of rejecting a promise, on the page that he is about to leave.
  vi.spyOn(driver.shell.PageTaskForm, "persistData").mockImplementation(() => {
    throw new Error("broken");
  });
  await driver.goOn();
  expect(driver.task(1).IsCompleted).toBe(true);
});

test("two taps where one was meant do one thing", async () => {
  await driver.receive({ TaskId: 1 });
  await driver.open(1);
  // Looked up once and clicked twice with nothing awaited in between, so the second click comes
  // before the first has had its effect. If both counted, the stop would be accepted and the
  // arrival reported as well.
  const [button] = $(".btnTaskNext").all;
  button?.click();
  button?.click();
  await settle(400);
  expect(driver.sees()).toBe("taskDetails: Arrival (unknown)");
});

test("a tap on the button of the page that shows already leaves the way back to the list as it is", async () => {
  await driver.receive({ TaskId: 1 });
  // Visits several pages first, so that there is a history in which a wrong entry would show.
  for (const button of [".btnStateInfo", ".btnChat", ".btnTasks", "#liTask_1 .tapbutton"]) {
    await driver.tap(button);
  }
  // He is on this page already. If the tap were recorded as a move, the way back would lead to the
  // details again and not to the list.
  await driver.tap("#taskDetails .btnTaskDetails");
  await driver.tap(".btnPrevious");
  expect(driver.shell.CurrentPage).toBe("tasks");
});

test("a driver who has left his stop gets back to it, also after a restart, or ends it there", async () => {
  // Undefined while the bar is hidden, because the selector asks for the class "visible".
  const bar = () => $("#continueTaskHeaderBar.visible .content").all[0]?.textContent;
  await work();
  expect(bar()).toBeUndefined();
  await driver.tap(".ui-page.visible .btnPackaging");
  await driver.tap(".btnTasks");
  expect(bar()).toBe("Continue with unload 1 Leiden");
  // A new shell on a copy of the store plays the restart: what the bar shows now can't come from
  // memory.
  driver = await driverAtStop(driver.store.copy());
  driver.shell.CurrentPage = "chat";
  expect(bar()).toBe("Continue with unload 1 Leiden");
  await driver.tap(".continueTask");
  // He left from the packaging page and gets back there, not to the first page of the stop. The
  // bar is gone as soon as he is at his stop.
  expect([driver.shell.CurrentPage, bar()]).toEqual(["packaging", undefined]);
  await driver.tap(".btnTasks");
  await driver.tap(".cancelTask");
  await driver.confirm();
  // Cancelling takes back the begin, so the stop is open for a new start and the bar has nothing
  // to offer.
  expect([bar(), driver.task(1).IsStarted]).toEqual([undefined, false]);
});

// The tuple ends in a rest element, so each row can give as many taps as its detour needs.
test.each<[leave: string, ...pages: string[]]>([
  ["for the pictures of the state page", ".btnStateInfo", "#lbPhotos button"],
  ["for another stop", "#liTask_2 .tapbutton", ".btnChat"],
])(
  "a driver who has left his stop %s finds the page on which he worked, from the list and by the bar",
  async (_, ...way) => {
    await driver.receive(
      { TaskId: 1, TaskTypeId: 2 },
      { TaskId: 2, TaskTypeId: 2, Address: { City: "Delft" } },
    );
    await driver.tap("#liTask_1 .tapbutton");
    for (let i = 0; i < 2; i++) await driver.goOn();
    const back = { list: ["#liTask_1 .tapbutton"], bar: [".continueTask"] };
    for (const [name, taps] of Object.entries(back)) {
      // Both ways back take the same detour. The way by the list needs one more tap to get there,
      // while the bar is tapped from wherever he is.
      for (const button of [".btnTasks", ...way, ...(name === "list" ? [".btnTasks"] : []), ...taps])
        await driver.tap(button);
      // The name is compared along with the page so that a failure tells which of the two ways
      // broke.
      expect([name, driver.sees()]).toEqual([name, "taskForm: Finish"]);
    }
    // The detour by the state page may have opened the pictures of all stops. From the form he has
    // to get those of his stop again.
    await driver.tap(".ui-page.visible .btnTakePicture");
    expect(driver.shell.PagePictures.ShowingAllPictures).toBe(false);
  },
);

test("a driver works at one stop at a time, and is asked before he leaves it for another", async () => {
  await driver.receive({ TaskId: 1, TaskTypeId: 1 }, { TaskId: 2, TaskTypeId: 2 });
  // The first round starts stop 1. In the second, the arrival at stop 2 brings up the question.
  for (const taskId of [1, 2]) {
    await driver.open(taskId);
    await driver.goOn();
    await driver.goOn();
  }
  const started = () => [1, 2].filter((taskId) => driver.task(taskId).IsStarted);
  expect(driver.reads()).toBe("Start another task?");
  await driver.refuse();
  // Refusing leaves both as they were. Confirming below starts 2 and takes back the begin of 1, so
  // at no point are both started.
  expect(started()).toEqual([1]);
  await driver.goOn();
  await driver.confirm();
  expect([started(), driver.sees()]).toEqual([[2], "taskForm: Finish"]);
});

test("who logs in again and starts another stop has left the one of before, but not his rest", async () => {
  const rest = { TaskId: 3, TaskTypeIdEx: TaskTypesIdEx.rest };
  await driver.receive({ TaskId: 1, TaskTypeId: 1 }, { TaskId: 2, TaskTypeId: 2 }, rest);
  // The rest is started first and the stop second, and the two can run side by side.
  for (const taskId of [3, 1]) await driver.start(taskId);
  driver.link.isUp = true;
  driver.session.requestStop();
  await settle(60_000);
  await logOn(driver.session);
  await driver.open(2);
  // No question is answered here: after the new logon, the stop of the session before is left
  // without one.
  for (let i = 0; i < 2; i++) await driver.goOn();
  expect([1, 2, 3].map((taskId) => driver.task(taskId).IsStarted)).toEqual([false, true, true]);
});

test.each([
  { looksAt: 1, page: "tasks" },
  { looksAt: 2, page: "taskDetails" },
])(
  "whoever drives has ended his break, and stays where he looks, unless that is the break ($looksAt)",
  async ({ looksAt, page }) => {
    await driver.receive({ TaskId: 1, TaskTypeIdEx: TaskTypesIdEx.break }, { TaskId: 2, TaskTypeId: 2 });
    await driver.start(1);
    // With 1 he looks at the break itself, which is over once he drives, so he is taken to the
    // list. With 2 he stays on the details of the other stop.
    await driver.open(looksAt);
    const { OnNewRealtimeDrivingSmartStateChange } = driver.session.Location;
    // Standing still must not end the break; the change to driving does.
    OnNewRealtimeDrivingSmartStateChange.triggerEvent("STOPPED", Date.now());
    await settle(200);
    expect(driver.task(1).IsCompleted).toBe(false);
    OnNewRealtimeDrivingSmartStateChange.triggerEvent("DRIVING", Date.now());
    await settle(200);
    expect([driver.task(1).IsCompleted, driver.shell.CurrentPage]).toEqual([true, page]);
  },
);

test.each<[rule: ScanContinueWhileIncompleteOption, reads: string, isLeft: boolean]>([
  [ScanContinueWhileIncompleteOption.Disallow, "Scan goods: Attention!", false],
  [ScanContinueWhileIncompleteOption.WarnUser, "Scan goods: Please choose", true],
])(
  "goods that aren't scanned yet keep the driver, or he says that he leaves them (%i)",
  async (rule, reads, isLeft) => {
    await work({ Goods: { Items: [{ GoodId: 1 }] }, Settings: { ScanContinueWhileIncomplete: rule } });
    // With a good unscanned, the button leads to the goods page first. The rule comes into play at
    // the next step.
    await driver.goOn();
    expect(driver.sees()).toMatch(/^colli/);
    await driver.goOn();
    expect(`${driver.reads()}: ${$("#notificationTitle").all[0]?.textContent}`).toBe(reads);
    // The same tap means two things: under "Disallow" it just closes the notice, under "WarnUser"
    // it says that the goods are left, and the stop is completed.
    await driver.confirm();
    expect(driver.task(1).IsCompleted).toBe(isLeft);
  },
);

test("the last scan finishes the stop by itself, unless the driver touches the screen", async () => {
  setCompany({ ScanAutoCompleteTaskUnload: ScanAutoCompleteTaskOption.CompleteTask });
  await work();
  const { Task } = driver.shell;
  await driver.tap(".ui-page.visible .btnColli");
  Task.AfterLastBarcodeScan();
  await settle(5000);
  // A touch anywhere on the page calls off the countdown, so ten seconds after the scan the stop
  // is still open.
  document.body.click();
  await settle(5000);
  expect(driver.task(1).IsCompleted).toBe(false);
  Task.AfterLastBarcodeScan();
  await settle(3000);
  // Another scan starts the countdown afresh. Five seconds later, eight after the scan before it,
  // the stop is open; one second more completes it. The wait is thus longer than five seconds and
  // at most six.
  Task.AfterLastBarcodeScan();
  await settle(5000);
  expect(driver.task(1).IsCompleted).toBe(false);
  await settle(1000);
  expect(driver.task(1).IsCompleted).toBe(true);
});

// The ways to sleep are functions because this table is built when the module loads, before there
// is a driver.
test.each<[phone: string, sleep: () => unknown]>([
  ["is locked", () => driver.session.OnApplicationPause.triggerEvent()],
  ["has slept through it", () => vi.setSystemTime(Date.now() + 40 * 60_000)],
])(
  "a stop that finishes by itself ends when the last scan is made, though the phone %s",
  async (_, sleep) => {
    setCompany({ ScanAutoCompleteTaskUnload: ScanAutoCompleteTaskOption.CompleteTask });
    await work();
    await driver.tap(".ui-page.visible .btnColli");
    // Noted before the phone sleeps. After the jump of 40 minutes, the current time says nothing
    // about the scan.
    const scannedAt = Date.now();
    driver.shell.Task.AfterLastBarcodeScan();
    sleep();
    await settle(6000);
    expect(driver.task(1).IsCompleted).toBe(true);
    // The end has to lie within six seconds of the scan. An end taken from the clock after the
    // jump would be 40 minutes late.
    expect(Date.parse(completion().DateTimeEnd) - scannedAt).toBeLessThan(6000);
  },
);

test("a stop never ends before it began, though the phone's clock was ahead", async () => {
  const now = Date.now();
  // The clock is an hour ahead just while the stop is begun, and is put right before it ends.
  vi.setSystemTime(now + 3_600_000);
  await work();
  vi.setSystemTime(now);
  await driver.goOn();
  expect(driver.task(1).IsCompleted).toBe(true);
  // By the corrected clock the end would lie about an hour before the begin, so the begin is used
  // as the end.
  expect(completion().DateTimeEnd).toBe(completion().DateTimeBegin);
});

test("the driver leaves his stop for another one only when nothing keeps him from that", async () => {
  await driver.receive({ TaskId: 1, TaskTypeId: 1 }, { TaskId: 2, TaskTypeId: 2 });
  await driver.start(1, true);
  // Replaced after the first stop has started, so the refusal meets just the change to the second.
  vi.spyOn(driver.session.Questionnaires, "triggerHook").mockResolvedValue(false);
  await driver.open(2);
  for (let i = 0; i < 2; i++) await driver.goOn();
  expect(driver.reads()).toBe("Start another task?");
  await driver.confirm();
  // The confirmation alone isn't enough: the hook says no, so the first stop keeps its begin and
  // the second gets none.
  expect([driver.task(1).IsStarted, driver.task(2).IsStarted]).toEqual([true, false]);
});

test("who leaves his stop has left it, whatever the office withdraws of it while he answers its questions", async () => {
  // Tasks 1 and 2 share address and type and make up one stop, which is why starting 1 starts 2 as
  // well.
  const left = { TaskTypeId: 1, Address: { City: "Leiden" } };
  const next = { TaskId: 3, TaskTypeId: 2 };
  await driver.receive({ ...left, TaskId: 1 }, { ...left, TaskId: 2 }, next);
  await driver.start(1, true);
  expect(driver.task(2).IsStarted).toBe(true);
  // While the hook is being answered, the office withdraws task 1, after which the stop consists
  // of task 2 alone. That one has to be left all the same.
  vi.spyOn(driver.session.Questionnaires, "triggerHook").mockImplementation(async () => {
    await driver.receive({ ...left, TaskId: 2 }, next);
    return true;
  });
  await driver.open(3);
  for (let i = 0; i < 2; i++) await driver.goOn();
  await driver.confirm();
  expect([driver.task(2).IsStarted, driver.task(3).IsStarted]).toEqual([false, true]);
});

test("a stop that the office withdraws while the driver leaves another one for it isn't begun", async () => {
  const left = { TaskId: 1, TaskTypeId: 1 };
  await driver.receive(left, { TaskId: 2, TaskTypeId: 2 });
  await driver.start(1, true);
  // Bound to the original before the spy takes its place; the replacement would call itself
  // otherwise.
  const leave = driver.stops.leaveStops.bind(driver.stops);
  vi.spyOn(driver.stops, "leaveStops").mockImplementation(async (...stops) => {
    await leave(...stops);
    // Arrives after the old stop has been left and before the new one begins, which is the gap
    // that this test is about.
    await driver.receive(left);
  });
  // Without an implementation the spy passes calls on, so it records a begin and doesn't prevent
  // it.
  const begin = vi.spyOn(driver.stops, "startCurrentConsolidatedTask");
  await driver.open(2);
  for (let i = 0; i < 2; i++) await driver.goOn();
  await driver.confirm();
  expect(driver.reads()).toBe("Task lifted");
  expect(begin).not.toHaveBeenCalled();
});

test("that the cash was paid is told once, when the stop has ended", async () => {
  const { Questionnaires, QuestionnaireAnswer, CompanySettings } = driver.session;
  CompanySettings.Item.VersionKarvo = "2055.4.99.#0";
  // The setting holds the questionnaires as a JSON string. The trigger names the hook that is
  // raised once the driver has entered the cash.
  Questionnaires.Item.Questionnaires = JSON.stringify([
    {
      Key: "paid",
      QuestionType: "Text",
      Title: "Paid?",
      TriggeredBy: [[{ Content: ["Task", "FinishCashOnDelivery"] }]],
    },
  ]);
  askForProblems();
  await work({ CashOnDelivery: 5 });
  // An answer that still waits for something is left out of the count, as it isn't told yet.
  const sent = () => QuestionnaireAnswer.Items.filter(({ WaitsFor }) => !WaitsFor).length;
  const told: number[] = [];
  // He enters the amount, then backs out at the problem question; the second time he goes through
  // with it.
  for (const goesBack of [true, false]) {
    await driver.goOn();
    for (const field of $("#notificationInput") as Iterable<HTMLInputElement>) {
      field.value = "50";
      // Setting a value by script raises no event, so the page has to be told of the input.
      field.dispatchEvent(new Event("input"));
    }
    await driver.confirm();
    told.push(sent());
    if (goesBack) await driver.refuse();
    else await driver.choose("Successful");
    told.push(sent());
  }
  // Counted after the amount and after the answer, in both rounds: 0 and 0 when he backs out, then
  // 0 and 1. Going back must not send the answer, and the second round must not send it twice.
  expect([driver.task(1).IsCompleted, ...told]).toEqual([true, 0, 0, 0, 1]);
});

test("questionnaires can keep the driver from starting and from finishing", async () => {
  const hooks: unknown[] = [];
  const triggerHook = vi.spyOn(driver.session.Questionnaires, "triggerHook");
  // Each call gives the one spy a new answer, while the hooks keep piling up in the same list.
  const answer = (mayGoOn: boolean) =>
    triggerHook.mockImplementation(async (hook) => {
      hooks.push(hook);
      return mayGoOn;
    });
  answer(false);
  // The stop is accepted, but the arrival is refused by the questionnaire. That is why one more
  // step after the next answer is enough to start it.
  await work({ TaskTypeIdEx: 2, CashOnDelivery: 5 });
  expect(driver.task(1).IsStarted).toBe(false);
  answer(true);
  await driver.goOn();
  answer(false);
  await driver.goOn();
  expect(driver.sees()).toBe("taskForm: Finish");
  answer(true);
  await driver.goOn();
  expect(driver.task(1).IsCompleted).toBe(true);
  // Refused hooks are raised again at the next try. A refusal at the cash ends the attempt, so
  // "FinishTask" comes up once, after the cash has been let through.
  expect(hooks).toEqual([
    ["Task", "StartTask", 2],
    ["Task", "StartTask", 2],
    ["Task", "FinishCashOnDelivery"],
    ["Task", "FinishCashOnDelivery"],
    ["Task", "FinishTask"],
  ]);
});

test("in a browser the driver adds files to his stop, the last one first; only photos count", async () => {
  await work();
  setCompany({ VersionKarvo: "2026.1.0.#0" });
  // The content of each file is its name, so the stored text below tells which file it was.
  const file = (name: string, type: string) => new File([name], name, { type: `image/${type}` });
  const files = [file("a", "jpeg"), file("b", "png"), file("c", "jpg")];
  // Not awaited yet: the upload waits for the driver to say what the pictures show, and he does so
  // two lines further on.
  const added = driver.shell.Task.uploadPictures(files);
  await settle(100);
  await driver.choose("Damage picture");
  await added;
  await settle(10);
  // With nothing but a PNG no kind is asked for, so the call can be awaited directly.
  await driver.shell.Task.uploadPictures([file("d", "png")]);
  await settle(400);
  expect($("#notificationMessage").all[0]?.textContent).toBe("Only photos (JPEG) can be added");
  // The sign that something is being worked on has to go away also when no file was accepted.
  expect($("#waiting.visible").length).toBe(0);
  const pictures = driver.store.rows(EoPicture);
  // One answer holds for both photos, and "image/jpg" is accepted like "image/jpeg".
  expect(pictures.map(({ TaskId, UploadType }) => [TaskId, UploadType])).toEqual([
    [1, UploadTypes.DAMAGE],
    [1, UploadTypes.DAMAGE],
  ]);
  expect(await Promise.all(pictures.map(({ FullPath }) => ReadTextFileContent(FullPath)))).toEqual([
    "c",
    "a",
  ]);
});

test("a chosen photo is stored once the driver says what it shows, though the browser has lost its file by then", async () => {
  await work();
  setCompany({ VersionKarvo: "2026.1.0.#0" });
  // A real file in the browser's private storage is used, since a File made in memory couldn't be
  // lost.
  const folder = await navigator.storage.getDirectory();
  const handle = await folder.getFileHandle("chosen.jpg", { create: true });
  await new Blob(["a"]).stream().pipeTo(await handle.createWritable());
  const photo = await handle.getFile();
  const refused = driver.shell.Task.uploadPictures([photo]);
  await settle(100);
  // The first try is broken off at the question. The single picture expected at the end shows that
  // it stored nothing.
  await driver.refuse();
  await refused;

  const reading = vi.spyOn(Blob.prototype, "arrayBuffer");
  const added = driver.shell.Task.uploadPictures([photo]);
  // The file may go only after its bytes have been read. Removing it earlier would make the
  // reading itself fail, and waiting for the answer would miss the point.
  await eventually(() => expect(reading).toHaveResolved());
  await folder.removeEntry("chosen.jpg");
  await driver.choose("Damage picture");
  await added;
  const pictures = driver.store.rows(EoPicture);
  expect(await Promise.all(pictures.map(({ FullPath }) => ReadTextFileContent(FullPath)))).toEqual(["a"]);
});

test("all files that the driver has chosen are stored, though the office withdraws the task meanwhile", async () => {
  await work();
  const { Pictures } = driver.session;
  const addPicture = Pictures.addPicture.bind(Pictures);
  // Replaced for the first picture alone. The office's list arrives just before that one is
  // stored, so both pictures are added after task 1 has gone.
  vi.spyOn(Pictures, "addPicture").mockImplementationOnce(async (...picture) => {
    await driver.receive({ TaskId: 2 });
    return addPicture(...picture);
  });
  const photos = ["a", "b"].map((name) => new File([name], name, { type: "image/jpeg" }));
  const added = driver.shell.Task.uploadPictures(photos);
  await added;
  expect(driver.store.rows(EoPicture)).toHaveLength(2);
});

test("whoever may only look goes from stop to stop, and back to the list after the last", async () => {
  await driver.receive({ TaskId: 1 }, { TaskId: 2, TaskTypeId: 1 });
  await driver.tap("#liTask_1 .tapbutton");
  driver.session.State.OperationMode = SessionOperationMode.ReviewOnlyUserChoice;
  // Setting the mode tells nobody, so the change is announced by hand.
  driver.session.OnOperationModeChanged.triggerEvent(SessionOperationMode.ReviewOnlyUserChoice);
  await driver.tap("#liTask_1 .tapbutton");
  expect(driver.sees()).toBe("taskDetails: Preview next task");
  await driver.goOn();
  // At the first of two stops the button offers the next one. At the last it offers the list, and
  // the current task has moved on to 2.
  expect([driver.sees(), driver.stops.CurrentTaskId]).toEqual(["taskDetails: Tasklist", 2]);
  await driver.goOn();
  expect(driver.shell.CurrentPage).toBe("tasks");
});

test("a stop that waits for its turn says why", async () => {
  setCompany({ MandatoryTaskOrder: true });
  await driver.receive(
    { TaskId: 1, TaskTypeId: 2 },
    { TaskId: 2, TaskTypeId: 2, Address: { City: "Delft" } },
  );
  const seen: string[] = [];
  for (const taskId of [1, 2]) {
    // One step accepts a stop, and task 1 is left at that. It isn't completed, so task 2 can be
    // accepted but not arrived at.
    await driver.open(taskId);
    await driver.goOn();
    // A hidden message doesn't match the selector and counts as an empty text.
    seen.push(driver.sees(), $(".lbWarningMessage:not(.hidden)").all[0]?.textContent ?? "");
  }
  expect(seen).toEqual([
    "taskDetails: Arrival (unload)",
    "",
    "taskDetails: Arrival (unload)!",
    "The tasks before this one come first.",
  ]);
});

test("a stop of a ride that doesn't run can only be looked at, and says why", async () => {
  await driver.receive({ TaskId: 1, RideId: 5 });
  await driver.open(1);
  const seen = () => [driver.sees(), $(".lbWarningMessage:not(.hidden)").all[0]?.textContent];
  expect(seen()).toEqual(["taskDetails: Tasklist", "Start the ride to start or change the task."]);
  const { Rides } = driver.session;
  // The rides are steered through their getters, so each change needs an OnUpdated event for the
  // page to look again.
  vi.spyOn(Rides, "Started", "get").mockReturnValue(true);
  const ride = vi.spyOn(Rides, "currentRideId", "get").mockReturnValue(4);
  Rides.OnUpdated.triggerEvent();
  // Ride 4 runs while the task belongs to 5, so the reason changes but the stop stays closed.
  expect(seen()[1]).toBe("This task does not belong to the current ride.");
  ride.mockReturnValue(5);
  Rides.OnUpdated.triggerEvent();
  // With ride 5 running the button offers "Accept", and undefined means that no message is visible
  // any more.
  expect(seen()).toEqual(["taskDetails: Accept", undefined]);
});

test("what a device's own reader reads at a stop is a good, elsewhere it isn't", async () => {
  await work();
  // Keeps a record of the codes that get as far as the goods page.
  const scan = vi.spyOn(driver.shell.PageColli, "processPreparedScanAndPrepareNextScan").mockResolvedValue();
  const read = (text: string) => driver.shell.Device.OnNativeBarcodeScanned.triggerEvent(new Barcode(text));
  read("1");
  // The scan at the stop has opened the goods page by itself, without a tap.
  expect(driver.shell.CurrentPage).toBe("colli");
  driver.shell.CurrentPage = "chat";
  read("2");
  // The code read in the chat is missing here. False says that the camera wasn't used.
  expect(scan.mock.calls).toEqual([[new Barcode("1"), false]]);
});

test("the stops at the ends of a ride are done at once, without a question", async () => {
  askForProblems();
  // The cash and the company's question would each hold up an ordinary stop, so they show that
  // neither is asked for here.
  await driver.receive({ TaskId: -5, CashOnDelivery: 5 }, { TaskId: 2 });
  const stop = await driver.stops.acceptConsolidatedTask(-5);
  // Not awaited, as the time that it may need passes in the next line.
  void driver.shell.Task.startAndCompleteTaskNow(stop);
  await settle(5000);
  expect([driver.task(-5).IsCompleted, driver.shell.CurrentPage, driver.reads()]).toEqual([
    true,
    "tasks",
    "",
  ]);
});

test("a driver with nothing left to do is offered to log off", async () => {
  // Stubbed so that the session goes on and the request can be counted.
  const requestStop = vi.spyOn(driver.session, "requestStop").mockReturnValue();
  await driver.receive({ TaskId: 1 });
  driver.shell.Task.checkForUncompletedTasksAndEndShift();
  await settle(100);
  expect(driver.reads()).toBe("");
  // An empty list withdraws the last task. Before that, the same check asked nothing because one
  // was still open.
  await driver.receive();
  driver.shell.Task.checkForUncompletedTasksAndEndShift();
  await settle(100);
  await driver.confirm();
  expect(requestStop).toHaveBeenCalledOnce();
});
