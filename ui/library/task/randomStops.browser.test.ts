/** Random days in which the driver taps what he sees while the office changes its mind. */

import { expect, onTestFailed, test, vi } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoProblemState } from "../../../lib/library/lookupTables/EoProblemState";
import { EoTraceType } from "../../../lib/library/lookupTables/EoTraceType";
import { AskForProblemStatusOption } from "../../../lib/library/session/companySettings/options";
import type { EoQVStorePod } from "../../../lib/library/tasks/records/EoQVStorePod";
import { EoTaskGood } from "../../../lib/library/tasks/records/EoTaskGood";
import { EoTaskSettings } from "../../../lib/library/tasks/records/EoTaskSettings";
import { Barcode } from "../../../lib/library/traces/Barcode";
import { settle } from "../../../lib/testing/memorySession";
import { Chance, RestlessOffice } from "../../../lib/testing/randomPlan";
import { seededRandom, seedsUpTo } from "../../../lib/testing/seededRandom";
import { $ } from "../../helpers/elements";
import { UIPagesTask } from "../../pages";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

useFakeTime();

// The number seeds the random choices as well as setting the date, so a day that fails draws the
// same chances again when it is run alone.
test.each(seedsUpTo(5))(
  "whatever the office does and the driver taps on day %i, he can always go on, and nothing is completed twice",
  async (day) => {
    vi.setSystemTime(new Date(2027, 0, day, 8));
    const steps: string[] = [];
    onTestFailed(() => console.log(steps.join("\n")));
    await new RandomDay(new Chance(seededRandom(day)), steps).run();
  },
);

/**
 * Each step is picked by chance, run and followed by a check that no task was completed twice;
 * then the office gets what the app has sent. Driver and office draw from one and the same source
 * of chance, so one draw more or less anywhere changes the rest of the day.
 */
class RandomDay {
  readonly #chance: Chance;
  readonly #steps: string[];
  readonly #office: RestlessOffice;
  /**
   * Set by #openApp, which must come first, and replaced at each restart: a driver kept from
   * before it belongs to the old app.
   */
  #driver!: DriverAtStop;
  /** Tasks that nobody has begun anew since they were completed. */
  readonly #completed = new Set<number>();
  readonly #completedTwice: number[] = [];

  constructor(chance: Chance, steps: string[]) {
    this.#chance = chance;
    this.#steps = steps;
    this.#office = new RestlessOffice(chance);
  }

  async run() {
    await this.#openApp();
    this.#driver.link.isUp = true;
    await this.#receivePlan();
    // Repetition gives weight: 8 of the 20 entries go on, 3 replan, and the last four stand there
    // once each.
    const steps = [
      ...Array(8).fill(this.#goOn),
      ...Array(3).fill(this.#replan),
      ...Array(2).fill(this.#fillIn),
      ...Array(3).fill(this.#scan),
      this.#changeProgress,
      this.#tapSomething,
      this.#restart,
      this.#switchLine,
    ];
    for (let step = 0; step < 40; step++) {
      // The list holds bare methods, so each needs its instance back: without it the private
      // fields can't be reached.
      await this.#chance.pick(steps).call(this);
      expect(this.#completedTwice).toEqual([]);
      this.#deliver();
    }
    await this.#finishAll();
    expect(this.#completedTwice).toEqual([]);
  }

  /**
   * The default is taken before #driver is replaced: a copy of what the running app has stored, or
   * undefined at the first call, when there is no driver yet.
   */
  async #openApp(store = this.#driver?.store.copy()) {
    this.#driver = await driverAtStop(store);
    const { CompanySettings, ProblemStates, TraceTypes } = this.#driver.session;
    ProblemStates.Item.Items = [EoProblemState.new({ Id: 3, Name: "Closed" })];
    CompanySettings.Item.AskForProblemstatus = AskForProblemStatusOption.Ask;
    Object.assign(CompanySettings.Item, { TraceTypeIdBring: 2, TraceTypeIdGet: 2, TraceTypeIdReturns: 3 });
    TraceTypes.Item.Items = [2, 3].map((TraceTypeId) => EoTraceType.new({ TraceTypeId, Percentage: 100 }));
    const { OnTaskStarted, OnTaskCompleted } = this.#driver.stops;
    OnTaskStarted.subscribeToEvent(null, ({ Tasks }) => {
      for (const { TaskId } of Tasks) this.#completed.delete(TaskId);
    });
    OnTaskCompleted.subscribeToEvent(null, ({ Tasks }) => {
      const ids = Tasks.map(({ TaskId }) => TaskId);
      this.#steps.push(`  completed: ${ids}`);
      // Compare first, add afterwards, or each completion would count as its own repetition. Task
      // 4 completed, begun and completed again leaves the list empty; without the beginning in
      // between, 4 ends up in it.
      this.#completedTwice.push(...ids.filter((id) => this.#completed.has(id)));
      for (const id of ids) this.#completed.add(id);
    });
  }

  // The office

  async #replan() {
    const current = this.#office.tasks.find(({ TaskId }) => this.#driver.stops.isCurrentTask(TaskId));
    if (current && this.#chance.below(2) === 0) {
      current.Instructions += "!";
      this.#steps.push(`the office changes ${current.TaskId}`);
    } else this.#steps.push(`the office ${this.#office.changePlan()}`);
    await this.#receivePlan();
  }

  async #changeProgress() {
    const { taskId, isReopened } = this.#office.changeProgress();
    this.#steps.push(`the office ${isReopened ? "opens" : "completes"} ${taskId}`);
    // What the office opens again the driver may complete once more.
    if (isReopened) this.#completed.delete(taskId);
    await this.#receivePlan();
  }

  async #receivePlan() {
    for (const details of this.#office.tasks) {
      const { TaskId } = details;
      // The id decides on form and settings, so a task keeps them from plan to plan. Task 5 gets
      // flow "1,2" (5 % 4 = 1), barcode B5 and the settings 2 and 0. As 4 and 3 share no divisor,
      // twelve ids in a row give twelve combinations.
      details.Flow = ["", "1,2", "2,1,3", "3"][TaskId % 4] as string;
      details.Goods.Items = [make(EoTaskGood, { GoodId: TaskId, Barcode: `B${TaskId}`, Parts: 1 })];
      details.Settings = make(EoTaskSettings, {
        MandatoryFillPopOrPod: TaskId % 3,
        ScanContinueWhileIncomplete: (TaskId + 1) % 3,
      });
    }
    // By way of JSON the app gets objects of its own, so that nothing it does to them alters the
    // office's plan.
    await this.#driver.receive(...this.#office.tasks.map((details) => JSON.parse(details.toJSON())));
    await settle(1000);
  }

  #deliver() {
    // Taking the messages out of the list keeps the next call from handing them over again.
    const sent = this.#driver.link.sent.splice(0);
    for (const message of sent)
      if (message.type === "StorePod") this.#office.receive(message as EoQVStorePod);
  }

  // The driver

  #sees() {
    const { sees, reads } = this.#driver;
    return `${sees()}${reads() ? `, reads ${reads()}` : ""}`;
  }

  /**
   * Answers an open question first; on a task page does the next thing there; from elsewhere opens
   * the started stop or, if there is none, one by chance.
   */
  async #goOn() {
    const { shell, stops } = this.#driver;
    if (shell.Notifications.Showing) return this.#answer();
    this.#steps.push(`goes on from ${this.#sees()}`);
    if (stops.Current && UIPagesTask.includes(shell.CurrentPage)) return this.#driver.goOn();
    const stop = stops.CurrentStarted ?? this.#chance.pick(stops.Items);
    if (stop) await this.#driver.open(stop.TaskId, stop.IsStarted ? "taskForm" : "taskDetails");
  }

  async #tapSomething() {
    if (this.#driver.shell.Notifications.Showing) return;
    const all = $(":is(.ui-page.visible, #mainHeader, #continueTaskHeaderBar, #mainFooter) .button").all;
    const button = this.#chance.pick(all.filter((one) => one.checkVisibility() && !one.matches(".btnChat")));
    this.#steps.push(`taps ${button?.className} at ${this.#sees()}`);
    button?.click();
    await settle(400);
  }

  async #fillIn() {
    const stop = this.#driver.stops.CurrentStarted;
    if (!stop) return;
    this.#steps.push("fills in the form");
    // Goods scanned earlier are left out. The field is renamed because Barcode is also the class
    // that #read uses.
    for (const { Barcode: code, GoodId } of stop.Goods) if (!stop.hasScanned(GoodId)) await this.#read(code);
    await this.#driver.enter({ Name: "Noor", Signature: "0x0" });
  }

  /** One of the goods, or a foreign one. */
  async #scan() {
    const { stops } = this.#driver;
    const barcodes = stops.CurrentStarted?.Goods.map((good) => good.Barcode) ?? [];
    // The goods have a B before their number, so 8712 belongs to none of them.
    const barcode = this.#chance.pick([...barcodes, "8712"]) ?? "8712";
    this.#steps.push(`scans ${barcode} at ${this.#sees()}`);
    await this.#read(barcode);
  }

  async #read(barcode: string) {
    this.#driver.shell.Device.OnNativeBarcodeScanned.triggerEvent(new Barcode(barcode));
    await settle(400);
  }

  async #answer() {
    const isConfirmed = this.#chance.below(2) > 0;
    this.#steps.push(`answers ${this.#driver.reads()} with ${isConfirmed}`);
    if (!isConfirmed) return this.#driver.refuse();
    // Where the question comes with a list, the first row is chosen before confirming.
    $(".entryRow").all[0]?.click();
    await this.#driver.confirm();
  }

  async #restart() {
    this.#steps.push("the app starts anew");
    // The new driver comes with a link of its own, so the state of the line is read before and set
    // after. No plan is sent: the app has to manage with its store.
    const { isUp } = this.#driver.link;
    await this.#openApp();
    this.#driver.link.isUp = isUp;
  }

  async #switchLine() {
    const { link } = this.#driver;
    link.isUp = !link.isUp;
    this.#steps.push(`the line is ${link.isUp ? "up" : "down"}`);
    await settle(15_000);
  }

  /** A driver who does what the screen asks of him comes to the end of each stop. */
  async #finishAll() {
    const { stops } = this.#driver;
    // The limit ends a day on which the driver goes round in circles; the ids of the stops left
    // open then show in the failure.
    for (let step = 0; step < 100; step++) {
      if (!stops.getFirstUncompleted(null, false)) return;
      await this.#doAsAsked();
    }
    expect(stops.Items.filter((stop) => !stop.IsCompleted).map((stop) => stop.TaskId)).toEqual([]);
  }

  async #doAsAsked() {
    const { shell, stops, reads, confirm } = this.#driver;
    this.#steps.push(`does as asked at ${this.#sees()}`);
    if (reads()) {
      $(".entryRow").all[0]?.click();
      return confirm();
    }
    // Elsewhere he looks for what he scans in his list.
    if (stops.CurrentTaskIsCurrentStartedTask) await this.#fillIn();
    const next = stops.getFirstUncompleted(null, false);
    // Comparing with false also rules out that no stop is open.
    const isAtIt = stops.Current?.IsCompleted === false && UIPagesTask.includes(shell.CurrentPage);
    if (next && !isAtIt) await this.#driver.open(next.TaskId);
    else await this.#driver.goOn();
  }
}
