/*
 * Plays a driver who works the app by tapping its pages, and after each action notes in `record`
 * what that action should leave behind at the company. `logsIn` or `takesUpWork` has to come
 * first, as they open the page on which everything else acts. `arrivesAt` sets the tasks of the
 * stop, from which scans, packaging, pictures and signatures take their task; `finishes` or
 * `endsRest` clears them. Ride, activity and stop together decide whether the hours get a new
 * entry. Taps go through helpers that repeat them until the screen shows the result, and slow
 * waits push the phone's clock forward.
 */
import { randomBytes } from "node:crypto";
import type { Locator, Page } from "playwright-core";
import { vi } from "vitest";
import { delayMilliseconds } from "../../lib/helpers/timers";
import { TaskTypesIdEx as Kind } from "../../lib/library/lookupTables/TaskTypesIdEx";
import type { ZQDataSet } from "../../lib/selftest/backEnd/ZQDataSet";
import { atStop } from "./atStop";
import { scanAsKeyboard } from "./barcodeScanner";
import {
  answered,
  type DayRecord,
  dayAtCompany,
  hours,
  refuelled,
  rideChange,
  scanned,
  type TaskRecord,
} from "./dayRecord";
import { driverAt } from "./driversApp";
import { printOf } from "./photos";
import { delivered, paidInCash, pickedUp } from "./plannedDay";

/**
 * The names are also the choices that he taps in the app's dialogs, so they must match its texts
 * exactly. The numbers go into the record's hours.
 */
const activities = { Other: 1, Refuelling: 3, Waiting: 4, Break: 8, Loading: 9, Unloading: 10 };
type Activity = keyof typeof activities;

/** What the company calls the work at a stop. */
const activityAt: Partial<Record<Kind, Activity>> = {
  [Kind.pickup]: "Loading",
  [Kind.deliver]: "Unloading",
  [Kind.swap]: "Unloading",
  [Kind.attachContainer]: "Loading",
  [Kind.detachContainer]: "Unloading",
  [Kind.coupleTrailer]: "Loading",
  [Kind.decoupleTrailer]: "Unloading",
  [Kind.rest]: "Break",
};

/**
 * Each key is also the id of the page that its button opens: `#goesTo` builds both selectors from
 * it.
 */
const buttons = {
  colli: ".btnColli",
  packaging: ".btnPackaging",
  photos: ".btnTakePicture",
  signature: ".btnSetSignature",
  taskForm: ".btnTaskForm",
};

/** By what the driver chooses. */
const results = { Successful: 0, Absent: 5100, Refused: 5200 };

/** He tries again after `atOnce`, and gives up after `patienceMs`. */
const atOnce = { timeout: 3000 };
/**
 * Bounds all attempts together, while `atOnce` bounds each tap and each wait within one attempt.
 */
const patienceMs = 60_000;

/** Before that nobody drives off. */
function hasReceivedAll() {
  // This function runs inside the page, so it can use nothing from this module. Each of the six
  // tables needs at least one row: were the company to have none for one of them, `beginsShift`
  // would wait until it times out.
  const { Packing, ProblemStates, Questionnaires, Tasks, TraceTypes, Vehicles } = m.Session;
  const tables = [Packing.PackingList, Questionnaires.questions, ProblemStates.Items, Tasks.Items];
  return [...tables, TraceTypes.Items, Vehicles.Items].every(({ length }) => length > 0);
}

/** What a driver does in his day, by touch. `record` holds all of it. */
export class DriverByTouch {
  /**
   * Methods add to it after the app has taken the action, so a step that fails leaves no entry for
   * itself.
   */
  readonly record: DayRecord;
  page!: Page;
  /**
   * 0 outside a ride and 1 during it.
   */
  #rideId = 0;
  /** Of the stop at which he works. */
  #taskIds: readonly number[] = [];
  /** The last that he did, on this ride. After a stop nobody knows what he does. */
  #activity: Activity = "Waiting";
  /**
   * The ride to which the latest activity was booked. `#does` compares it with `#rideId` to notice
   * that a ride has begun or ended in the meantime.
   */
  #hoursOfRide = 0;
  /**
   * False from the moment he leaves a stop until his next activity, so that even the same kind of
   * work counts as begun anew.
   */
  #isBusy = false;
  /** So much faster than others his phone's clock was until now. */
  #aheadMs = 0;

  /**
   * Takes a function instead of the page itself, because `takesUpWork` puts another page in its
   * place.
   */
  readonly #app = driverAt(() => this.page);
  readonly #stop = atStop(this);

  constructor(
    private readonly company: ZQDataSet,
    private readonly openApp: (phonesTime: number) => Promise<Page>,
  ) {
    // Starts from the company's own view of the day. `delivers` and `#notes` write into
    // `record.tasks` and expect a task's entry to be there already.
    this.record = dayAtCompany(company);
  }

  // His shift

  async logsIn() {
    this.page = await this.openApp(Date.now() + this.#aheadMs);
    await this.#app.logIn();
  }

  async beginsShift() {
    await this.#answers("Please make a choice", "Start new shift");
    await this.#answers("What are you about to do?", "Waiting");
    this.#does("Waiting");
    await this.#hurried(this.page.waitForFunction(hasReceivedAll));
  }

  /** The app has stored what he did last: its writes wait for each other, and one more is through. */
  async hasDoneHisLast() {
    // Lets timers that are due within the next half second go off first, so that whatever they
    // store is in the queue before the write below.
    await this.#passTime(500);
    await this.page.evaluate(() => m.Session.User.persistSessionData());
  }

  /** The phone was off. */
  async takesUpWork() {
    // The new page starts with the lead that the old one had gained. After 12,000 ms of hurrying
    // it opens 12 seconds ahead of the real time; without that, the phone's clock would jump back.
    this.page = await this.openApp(Date.now() + this.#aheadMs);
    await this.#answers("Please make a choice", "Continue previous shift");
    await this.#answers("What were you doing up until now?", this.#activity);
    await this.#answers("What are you about to do?", this.#activity);
    this.#does(this.#activity);
    const goesOn = this.page.locator("#continueTaskHeaderBar .continueTask");
    if (this.#taskIds.length) await this.#tries(goesOn, "hidden", () => goesOn.tap(atOnce));
  }

  async takesBreak() {
    await this.page.tap("#primaryButtons .btnSelectActivity");
    await this.#answers("What are you about to do?", "Break");
    this.#does("Break");
  }

  /** After his last ride he is asked. What is unsent goes out before he is logged off. */
  async endsShift() {
    await this.#confirms("Do you want to end your current shift");
    await this.#hurried(this.#app.formShows());
    // The ride is over by now, so the same activity gets one more entry, outside the ride:
    // `#hoursOfRide` is still 1 and `#rideId` is 0.
    this.#does(this.#activity);
  }

  /**
   * Adds an entry unless he simply goes on: still busy, same activity, same ride. Someone who
   * waits before his ride gets "Waiting" with ride 0, and on `startsRide` a second "Waiting" with
   * ride 1. After the phone was off, the same activity in the same ride adds nothing. An entry
   * identical to the last one isn't repeated either.
   */
  #does(activity: Activity) {
    const goesOn = this.#isBusy && this.#activity === activity && this.#hoursOfRide === this.#rideId;
    const entry = hours(activities[activity], this.#rideId, this.#taskIds[0]);
    if (!goesOn && this.record.hours.at(-1) !== entry) this.record.hours.push(entry);
    this.#activity = activity;
    this.#hoursOfRide = this.#rideId;
    this.#isBusy = true;
  }

  // His ride

  async startsRide(kilometers: number) {
    await this.page.locator(".startRideButton").first().tap();
    await this.#confirms("Are you sure you want to start this ride?");
    await this.#tellsMileage(kilometers);
    this.#rideId = 1;
    this.record.rides.push(rideChange(1, "starts", kilometers));
    this.#does(this.#activity);
  }

  /**
   * Ending a ride adds hours only if he has left a stop and begun nothing since; otherwise his
   * current activity is already booked to this ride.
   */
  async endsRide(kilometers: number) {
    await this.page.locator(".endRideButton").first().tap();
    await this.#confirms("Are you sure you want to end this ride?");
    await this.#tellsMileage(kilometers);
    // What he did since his last stop belongs to the ride.
    this.#does(this.#activity);
    this.#rideId = 0;
    this.record.rides.push(rideChange(1, "ends", kilometers));
  }

  async #tellsMileage(kilometers: number) {
    await this.page.getByRole("textbox", { name: "Mileage?" }).fill(String(kilometers));
    await this.page.getByRole("button", { name: "OK", exact: true }).tap();
  }

  async refuels(litres: number, amount: number, kilometers: number) {
    const { page } = this;
    await page.tap("#primaryButtons .btnGasStation");
    await this.#confirms("Are you sure you want to start refueling?");
    await page.selectOption("#refuellingStopVehicle", { index: 1 });
    await page.fill("#refuellingStopLitres", String(litres));
    await page.fill("#refuellingStopAmount", String(amount));
    await page.fill("#refuellingStopMileageKms", String(kilometers));
    // The selector matches once the button is no longer disabled, so the tap waits until the app
    // accepts the fields.
    await page.tap(".btnRefuellingStopNext:not(.disabled)");
    await this.#shows("tasks");
    this.#does("Refuelling");
    this.record.refuelling.push(refuelled(litres, amount, kilometers));
  }

  // At a stop

  /** The stop may consist of several tasks. */
  async arrivesAt(...taskIds: [number, ...number[]]) {
    await this.#stop.open(taskIds[0]);
    const firstPage = this.page.locator(":is(#taskForm, #signature, #colli, #photos).visible");
    await this.#tries(firstPage, "visible", () => this.#stop.next("Arrival").tap(atOnce));
    // Set after the app shows a page of the stop, and before `#does`, which books the hours to the
    // first of these tasks. `#task` depends on it too.
    this.#taskIds = taskIds;
    this.record.visits.push(...taskIds);
    this.#does(activityAt[this.#task.TaskTypeIdEx as Kind] ?? "Other");
  }

  async scans(...barcodes: string[]) {
    await this.#goesTo("colli");
    const result = scanned(this.#task.IsLoadTask ? pickedUp : delivered, this.#taskIds[0]);
    for (const barcode of barcodes) {
      await scanAsKeyboard(this.page, barcode);
      // A barcode keeps a result for each scan, in order: one that is scanned at a pickup and
      // again at a delivery ends up with two.
      this.record.scans[barcode] = [...(this.record.scans[barcode] ?? []), result];
    }
  }

  async delivers(units: number, packingId: number) {
    await this.#goesTo("packaging");
    const row = `#packingT${this.#taskIds[0]}_${packingId}`;
    await this.page.fill(`${row} .tblValueTransferOut input`, String(units));
    const { packaging } = this.record.tasks[this.#task.TaskId] as TaskRecord;
    // Keeps what was picked up before and replaces what was delivered. With 3 units, `{ pickedUp:
    // 4 }` becomes 4 and 3, and a packaging without an entry becomes 0 and 3.
    packaging[packingId] = { pickedUp: 0, ...packaging[packingId], delivered: units };
  }

  async takesPictures(count: number) {
    const contents = Array.from({ length: count }, () => randomBytes(50_000));
    // Listens before he goes to the photos, because opening that page already brings up the file
    // chooser; listening afterwards could miss it.
    const chooser = this.page.waitForEvent("filechooser");
    await this.#goesTo("photos");
    const files = contents.map((buffer, i) => ({ name: `${i}.jpg`, mimeType: "image/jpeg", buffer }));
    await (await chooser).setFiles(files);
    await this.#answers("Upload picture", "Damage picture");
    await this.page.locator("#photos .pageno", { hasText: `${count} / ${count}` }).waitFor();
    this.record.pictures.push(...contents.map((content) => printOf(content, this.#taskIds.join())));
    // Sorted, so that the order in which the pictures were taken makes no difference to a
    // comparison.
    this.record.pictures.sort();
  }

  async writesDown(name: string) {
    await this.#goesTo("taskForm");
    await this.page.fill("#taskFormName", name);
    this.#notes({ name });
  }

  async getsSignature(strokes: number) {
    await this.#goesTo("signature");
    for (let i = 0; i < strokes; i++) await this.#stop.sign();
    this.#notes({ strokes });
  }

  /**
   * A problem is reported with a button on the task form, so he goes there first; success is
   * reported with the button that leads on from any page. Either way a dialog has to appear before
   * he can answer.
   */
  async finishes(result: keyof typeof results = "Successful") {
    if (result !== "Successful") await this.#goesTo("taskForm");
    const button =
      result === "Successful"
        ? this.#stop.next("Finish")
        : this.page.locator(".ui-page.visible .btnTaskCompleteWithProblem");
    await this.#tries(this.#stop.dialog(""), "visible", () => button.tap(atOnce));
    // Payment is asked before the completion status, and only where the stop's first task has cash
    // on delivery.
    if (this.#task.CashOnDelivery) {
      await this.#answers("Paid?", paidInCash);
      this.record.answers.push(answered([paidInCash], this.#taskIds));
    }
    await this.#answers("Choose completion status", result);
    await this.#leaves(results[result]);
  }

  /**
   * A rest ends without any dialog: the list of tasks follows directly, and the problem is noted
   * as -1 instead of the 0 of a successful stop.
   */
  async endsRest() {
    const list = this.page.locator("#tasks.visible");
    await this.#tries(list, "visible", () => this.#stop.next("Finish").tap(atOnce));
    await this.#leaves(-1);
  }

  async #leaves(problem: number) {
    await this.#shows("tasks");
    // Has to come before the ids are cleared, since `#notes` writes to the tasks that they name.
    this.#notes({ problem });
    this.#taskIds = [];
    this.#isBusy = false;
  }

  /**
   * The first task of the stop, looked up afresh each time because the office may change or
   * replace tasks during the day. Away from a stop it looks for task 0, finds none and throws.
   */
  get #task() {
    const task = this.company.lookupTask(this.#taskIds[0] ?? 0);
    if (!task) throw new Error("He is at no stop");
    return task;
  }

  /**
   * Everything noted here holds for all tasks of the stop, not just the first. A task without an
   * entry in the record makes `Object.assign` throw.
   */
  #notes(entries: Partial<TaskRecord>) {
    for (const taskId of this.#taskIds) Object.assign(this.record.tasks[taskId] as TaskRecord, entries);
  }

  // With the office

  async writes(text: string) {
    await this.page.tap("#primaryButtons .btnChat");
    await this.page.fill("#chatInput", text);
    await this.page.tap("#btnSendChatMsg");
    await this.page.tap("#primaryButtons .btnTasks");
    await this.#shows("tasks");
    this.record.written.push(text);
  }

  async reads(text: string) {
    await this.#awaits(text);
    await this.page.tap("#btnNotification1");
    this.record.read.push(text);
  }

  async readsThatStopChanged() {
    await this.#confirms("Task changed");
  }

  // On his screen

  async #answers(question: string, choice: string) {
    // Waits for the dialog first: before it appears it counts as hidden, and `#tries` would return
    // without a single tap.
    await this.#awaits(question);
    const dialog = this.#stop.dialog(question);
    await this.#tries(dialog, "hidden", async () => {
      // Without `exact`, "Loading" would match "Unloading" as well, and the tap would fail on two
      // candidates.
      await dialog.locator(".entryRow").getByText(choice, { exact: true }).tap(atOnce);
      await dialog.locator("#btnNotification2:not(.disabled)").tap(atOnce);
    });
  }

  async #confirms(text: string) {
    await this.#awaits(text);
    const dialog = this.#stop.dialog(text);
    await this.#tries(dialog, "hidden", () => dialog.locator("#btnNotification2").tap(atOnce));
  }

  /** What has only just come up takes no tap, and a list that is renewed forgets his choice. Then he tries again. */
  async #tries(result: Locator, state: "visible" | "hidden", act: () => Promise<unknown>) {
    const attempt = async () => {
      // An earlier tap may have worked after its wait had run out. Looking first keeps him from
      // tapping again, which could hit whatever has come up since.
      const isThere = await result.isVisible();
      if (isThere !== (state === "visible")) await act();
      await result.waitFor({ state, ...atOnce });
    };
    try {
      await vi.waitFor(attempt, { timeout: patienceMs });
    } catch (cause) {
      const dialog = await this.#stop.dialog("").allInnerTexts();
      throw new Error(`He gets no further. Before him lies: ${dialog.join() || "no dialog"}`, { cause });
    }
  }

  /** To another page of his stop. */
  #goesTo(page: keyof typeof buttons) {
    // Narrowed to the page in view, because a tap on a locator that matches several elements
    // fails.
    const button = this.page.locator(`.ui-page.visible ${buttons[page]}:visible`);
    return this.#tries(this.page.locator(`#${page}.visible`), "visible", () => button.tap(atOnce));
  }

  #shows = (page: string) => this.page.locator(`#${page}.visible`).waitFor();

  #awaits = (text: string) => this.#hurried(this.#stop.dialog(text).waitFor());

  /** The app takes its time to ask for news and to send. While somebody waits for that, its clock runs faster. */
  async #hurried(waiting: Promise<unknown>) {
    let isOver = false;
    const end = () => {
      isOver = true;
    };
    // Ends the loop on failure too, and keeps a rejection from going unhandled meanwhile; the
    // `await` at the end passes it on to the caller.
    waiting.then(end, end);
    while (!isOver) {
      await this.#passTime(200);
      // Real time for the server and the network, which don't follow the phone's clock. Fifty
      // rounds put the phone 10 seconds ahead, with half a second of real pauses.
      await delayMilliseconds(10);
    }
    await waiting;
  }

  /**
   * Every push of the clock has to go through here: time that isn't added to `#aheadMs` would be
   * lost when the app is opened again.
   */
  async #passTime(ms: number) {
    this.#aheadMs += ms;
    await this.page.clock.runFor(ms);
  }
}
