/*
 * Takes a driver through the screens of his stops and checks the screen that follows, what the
 * company has in the end, or both. The tests change the company's data directly, before the login
 * or, by `replan`, while he is at work. Sending and storing go on behind the screens: the
 * company's data is compared only after `allIsSent`, and the page is reloaded only after
 * `isStored`.
 */
import type { Locator } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import { make } from "../lib/helpers/make";
import { TaskTypesIdEx } from "../lib/library/lookupTables/TaskTypesIdEx";
import { AskForProblemStatusOption } from "../lib/library/session/companySettings/options";
import type { EoTaskDetails } from "../lib/library/tasks/records/EoTaskDetails";
import {
  EoTaskSettings,
  MandatoryFillOption,
  MandatoryPhotoForTaskOption,
  ScanContinueWhileIncompleteOption,
} from "../lib/library/tasks/records/EoTaskSettings";
import { atStop } from "./company/atStop";
import { useDriversApp } from "./company/driversApp";
import { replan } from "./company/office";
import { isStored } from "./company/storedRows";
import { allIsSeen, keepUnseen } from "./guards";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

beforeEach(() => {
  // Whose hours are registered is asked about those first.
  for (const operator of device.server.data.Operators) operator.ActivitiesEnabled = false;
});

/** As the company has it. */
const task = (taskId: number) => device.server.data.lookupTask(taskId) as EoTaskDetails;
const { next, dialog, confirm, finish, open, start, sign } = atStop(device);
const fillInName = (name: string) => device.page.fill("#taskFormName", name);

const allIsSent = () => device.page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));

test("a driver works through his stops, one of each kind, and the company gets each once", async () => {
  const others = [6, 11, 10];
  // Changed before the login, so that the app gets the stop as a rest from the start.
  task(26).TaskTypeIdEx = TaskTypesIdEx.rest;
  await device.logIn();
  for (const taskId of others) {
    await start(taskId);
    // The name carries the number of the stop, so a completion that ended up at another one would
    // show.
    await fillInName(`Noor ${taskId}`);
    await finish();
  }
  await start(7);
  await device.page.tap("#taskForm .btnTaskCompleteWithProblem");
  await device.page.getByText("Refused", { exact: true }).tap();
  await confirm();
  await device.page.locator("#tasks.visible").waitFor();
  // The steps are spelled out, as the arrival at a rest has a caption of its own.
  await open(26);
  await next("Accept").tap();
  await next("Arrival (rest)").tap();
  await next("Finish").tap();
  await device.page.locator("#tasks.visible").waitFor();

  await allIsSent();
  expect(others.map((taskId) => task(taskId).Completion.Name)).toEqual(others.map((id) => `Noor ${id}`));
  // Stop 7 has the status that was chosen for it, the rest has -1, as nothing was asked there.
  expect([7, 26].map((taskId) => task(taskId).Completion.ProblemstatusId)).toEqual([5200, -1]);
});

test("whatever is mandatory, the button leads there, and to the end only when it is all there", async () => {
  const { page } = device;
  // Three settings make four steps ahead of the finish, as the last but one asks for both a name
  // and a signature. The button names them in turn: Picture, Scan goods, Enter name, Signature.
  task(6).Settings = make(EoTaskSettings, {
    PhotoMandatoryForTaskCompletion: MandatoryPhotoForTaskOption.Mandatory,
    MandatoryFillPopOrPod: MandatoryFillOption.NameAndSignatureRequired,
    ScanContinueWhileIncomplete: ScanContinueWhileIncompleteOption.Disallow,
  });
  await device.logIn();
  await start(6);
  // Has to listen before the tap that opens the chooser, and can't be awaited until after it.
  const chooser = page.waitForEvent("filechooser");
  await next("Picture").tap();
  await page.locator("#photos.visible .btnTaskNext.disabled").waitFor();
  await (await chooser).setFiles({ name: "a.jpg", mimeType: "image/jpeg", buffer: Buffer.from("photo") });
  await page.getByText("Damage picture").tap();
  await confirm();

  await next("Scan goods").tap();
  await page.locator("#colli.visible").waitFor();
  // With goods still unscanned the same button doesn't lead on but brings up the dialog.
  await next("Scan goods").tap();
  await dialog("there are unscanned goods").waitFor();
  await confirm();
  // Enters the barcodes through the app's session, in place of a scanner: for each of the goods
  // its own, one after the other.
  await page.evaluate(async () => {
    const stop = m.Session.ConsolidatedTasks.Current!;
    for (const { Barcode, GoodId } of stop.Goods) {
      await m.Session.Traces.addScannedBarcode(Barcode, stop.TaskId, GoodId);
    }
  });

  await next("Enter name").tap();
  await page.locator("#taskForm.visible .btnTaskNext.disabled").waitFor();
  expect(await problemsOf(page, "taskMenu")).toEqual([]);
  await fillInName("Noor");
  await next("Signature").tap();
  await page.locator("#signature.visible .btnTaskNext.disabled").waitFor();
  await sign();
  await finish();
});

test("the office changes, moves and withdraws a stop at which the driver is; he reads so and can go on", async () => {
  const { page, server } = device;
  // A copy in the original order, from which the later plans are made: one reversed, one without
  // stop 6.
  const plan = [...server.data.Tasks.Tasks.Items];
  await device.logIn();
  await start(6);
  await page.tap("#taskForm .btnTaskCompleteWithProblem");
  await dialog("Choose completion status").waitFor();
  // The company has to know of his arrival before it changes the stop, or the two would cross on
  // their way.
  await allIsSent();
  // This alters only the company's data; `replan` is what brings it to the app.
  task(6).Instructions = "At the back";
  replan(server);
  await dialog("Task changed").waitFor();
  await confirm();
  await fillInName("Noor");
  await next("Finish").tap();
  await dialog("Choose completion status").waitFor();
  // The stop moves while its dialog is open. The next tap shows that the dialog still stands and
  // works.
  replan(server, plan.toReversed());
  await page.getByText("Successful", { exact: true }).tap();
  await page.tap("#btnNotification1");
  // Without stop 6 in the plan, the app has to tell him and take him back to the list.
  replan(
    server,
    plan.filter((other) => other !== task(6)),
  );
  await dialog("Task lifted").waitFor();
  await confirm();
  await page.locator("#tasks.visible").waitFor();
  // Another stop can be started, so nothing of the withdrawn one holds him up.
  await start(11);
});

test("a restart at any step leaves the driver where he was", async () => {
  const { page } = device;
  const restart = async () => {
    await page.reload();
    await device.tasksShow();
  };
  await device.logIn();
  await open(6);
  await next("Accept").tap();
  await next("Arrival").waitFor();
  // The new caption only shows what the page has in memory. A reload keeps just what is in the
  // database, so that has to be there first.
  await isStored(page, /"StatusAccepted":1/);
  await restart();
  // Now the button must say Arrival at once; if the acceptance were lost, it would say Accept and
  // the next tap would find nothing.
  await open(6);
  await next("Arrival").tap();
  await page.locator("#taskForm.visible").waitFor();
  await fillInName("Noor");
  await next("Finish").tap();
  await dialog("Choose completion status").waitFor();
  await isStored(page, /"Name":"Noor"/);
  await restart();
  // He was in the middle of finishing, so the app offers to go on with that stop instead of
  // leaving him at the list.
  await page.getByText("Continue with load 6").tap();
  await finish();
  await allIsSent();
  expect(task(6).Completion.Name).toBe("Noor");
});

test("two taps where one was meant do one thing, and so does a long press", async () => {
  const { page, server } = device;
  // Without the question for a status, Finish leads straight to the list, which the last double
  // tap waits for.
  server.data.CompanySettings.assign({ AskForProblemstatus: AskForProblemStatusOption.DontAsk });
  // Gives a point instead of a button: a button at x 20 that is 100 wide is tapped at 70. A second
  // tap there hits whatever has taken its place, where a tap by caption would look for the button
  // again.
  const middleOf = async (caption: string) => {
    const box = await next(caption).boundingBox();
    if (!box) throw new Error(`Nothing says ${caption}`);
    return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  };
  /** The second tap comes when the first has shown its effect, but before anybody can have seen that. */
  const tapTwice = async (caption: string, effect: Locator) => {
    // Measured before the first tap, as the button may be gone after it.
    const { x, y } = await middleOf(caption);
    const see = await keepUnseen(page);
    await page.touchscreen.tap(x, y);
    await effect.waitFor();
    await page.touchscreen.tap(x, y);
    await see();
    await allIsSeen(page);
  };
  await device.logIn();
  await open(6);
  await next("Accept").waitFor();
  await allIsSeen(page);
  await tapTwice("Accept", next("Arrival"));
  await tapTwice("Arrival", page.locator("#taskForm.visible"));

  await page.tap("#taskForm .btnPackaging");
  await page.locator("#packaging.visible").waitFor();
  await allIsSeen(page);
  const point = await middleOf("Enter name");
  const touch = await page.context().newCDPSession(page);
  // The finger goes down here and comes up only at `touchEnd`. Meanwhile the page changes and
  // Finish appears, and the lifting mustn't count as a tap on that.
  await touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [point] });
  await page.locator("#taskForm.visible").waitFor();
  await fillInName("Noor");
  await next("Finish").waitFor();
  await allIsSeen(page);
  await touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  // Nor may the long press have brought up a message.
  expect(await page.locator("#notification.visible").count()).toBe(0);

  // The menu comes up where the button was.
  await tapTwice("Finish", page.locator("#tasks.visible"));
  // Also fails if two pages are visible, since a locator that matches more than one element throws
  // here.
  expect(await page.locator(".ui-page.visible").getAttribute("id")).toBe("tasks");
});
