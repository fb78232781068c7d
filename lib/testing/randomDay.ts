/*
 * Plays a random day of a driver, his office and his phone, and throws when a check finds entered
 * work lost or at the wrong order. A seed becomes a list of named steps; `run` takes each through
 * the table `kinds`, lets time pass, starts the app again if it died, and checks. The record of
 * what was entered is compared with the app's memory, the phone's stored rows and the office's
 * orders. At the end all obstacles are removed and everything is finished.
 */
import { vi } from "vitest";
import { isoDateIsValid, isoDatesAreEqual } from "../helpers/dates";
import { EoTraceType } from "../library/lookupTables/EoTraceType";
import { StorePodTaskState } from "../library/tasks/records/EoQVStorePod";
import { EoTask } from "../library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../library/tasks/stops/EoConsolidatedTask";
import type { ZQDataSet } from "../selftest/backEnd/ZQDataSet";
import { BusyDriver, idsOf } from "./busyDriver";
import { EnteredWork, entriesIn, numberOf } from "./enteredWork";
import { settle } from "./memorySession";
import { Photographer } from "./photographer";
import { Chance } from "./randomPlan";
import { seededRandom } from "./seededRandom";
import { randomSteps, type Step } from "./shrinkingWalk";
import { WatchfulOffice } from "./watchfulOffice";

type Take = (day: RandomDay) => unknown;

/** Whatever may happen, and how often it does beside the others. */
const kinds = {
  begin: [10, ({ busy }) => busy.begin()],
  change: [4, ({ busy }) => busy.begin(true)],
  fillIn: [10, ({ busy }) => busy.fillIn()],
  correctGood: [3, ({ busy }) => busy.correctGood()],
  countPackaging: [3, ({ busy }) => busy.countPackaging()],
  scan: [4, ({ busy }) => busy.scan()],
  addParcel: [3, ({ busy }) => busy.addParcel()],
  photograph: [2, ({ busy }) => busy.photograph()],
  finish: [10, ({ busy }) => busy.finish()],
  leave: [2, ({ busy }) => busy.leave()],
  turnRide: [1, ({ busy }) => busy.turnRide()],
  look: [2, ({ busy }) => busy.look()],
  discard: [1, ({ busy }) => busy.discard()],
  changePlan: [8, ({ office }) => office.changePlan()],
  changeProgress: [6, ({ office }) => office.changeProgress()],
  changeGoods: [2, ({ office }) => office.changeGoods()],
  breakLine: [4, (day) => day.breakLine()],
  restoreLine: [5, (day) => day.restoreLine()],
  refuse: [3, (day) => day.refuse()],
  loseAnswers: [3, (day) => day.loseAnswers()],
  fillPhone: [3, (day) => day.fillPhone(true)],
  freePhone: [3, (day) => day.fillPhone(false)],
  restart: [3, (day) => day.restart()],
  dieSoon: [3, (day) => day.dieSoon()],
  sendColleague: [1, (day) => day.sendColleague()],
  sleep: [2, (day) => day.sleep(day.chance.pick([10, 70]))],
} satisfies Record<string, readonly [weight: number, take: Take]>;

export type DayStep = Step<keyof typeof kinds>;

/**
 * Repeats each name as often as its weight says, so an even draw from the list favours the heavy
 * ones: `begin` fills 10 places and `discard` one.
 */
export function stepsOfDay(seed: number): DayStep[] {
  const names = Object.keys(kinds) as (keyof typeof kinds)[];
  return randomSteps(
    seed,
    names.flatMap((name) => Array<typeof name>(kinds[name][0]).fill(name)),
  );
}

/** What a good gets that he adds himself. */
const parcelResult = 6;

function fillCompany(data: ZQDataSet) {
  const results = [parcelResult, ...Array.from({ length: 200 }, (_, i) => numberOf(i))];
  data.TraceTypes = results.map((TraceTypeId) => EoTraceType.new({ TraceTypeId, Percentage: 100, Color: 1 }));
  data.CompanySettings.assign({
    VersionKarvo: "2026.1.0.#0",
    TraceTypesSequence: 100,
    TraceTypeIdUnknownBring: parcelResult,
  });
  for (const operator of data.Operators) operator.ActivitiesEnabled = false;
  const [own] = data.Operators;
  if (own) data.Operators.push({ ...own, LoginName: "piet", Name: "Piet", OperatorId: 2, UserId: 2 });
}

/**
 * A driver's day with everything at once: the office changes its mind, the line breaks, the phone is full or dies, and a
 * colleague works with it in between. Whatever comes, nothing that he has entered is lost or reaches the wrong order, and
 * nobody but the office and he himself opens what is completed.
 */
export class RandomDay {
  readonly work = new EnteredWork();
  /**
   * Looks up `#random` at each draw instead of holding the function, because `run` replaces it
   * before every step and it isn't set yet when the fields are filled.
   */
  readonly chance = new Chance(() => this.#random());
  /**
   * These handlers use `busy`, which the constructor sets last, so no event may come before that;
   * the app is first started in `run`.
   */
  readonly driver = new Photographer(undefined, ({ Tasks, ConsolidatedTasks }) => {
    Tasks.OnTasksCompletedByOthers.subscribeToEvent(null, (tasks) => this.busy.readCompletionByOffice(tasks));
    ConsolidatedTasks.OnTaskDeleted.subscribeToEvent(null, () => this.busy.loseStop());
    ConsolidatedTasks.OnTasksChanged.subscribeToEvent(null, (stops) => void this.#followForms(stops));
  });
  readonly office: WatchfulOffice;
  readonly busy: BusyDriver;
  #random: () => number;
  /** Until the app ends; below 0 it doesn't. */
  #writesLeft = -1;
  #isDead = false;

  /**
   * The random source comes first, as every draw from `chance` calls it. Seeds divisible by 3,
   * such as 6, give the office 2 minutes for completed orders, the others 0.
   */
  constructor(
    seed: number,
    private readonly story: string[],
  ) {
    this.#random = seededRandom(seed);
    fillCompany(this.driver.company);
    this.office = new WatchfulOffice(this);
    // Some soon leave out what is completed.
    this.office.listsCompletedForMinutes(seed % 3 ? 0 : 2);
    this.busy = new BusyDriver(this, this.office);
  }

  readonly tell = (event: string) => {
    this.story.push(`${new Date().toISOString().slice(11, 19)} ${event}`);
  };

  async run(steps: readonly DayStep[]) {
    await this.driver.startApp();
    for (const { name, seed, pauseMs } of steps) {
      // Each step draws from its own seed, so leaving out an earlier step doesn't change the
      // numbers that this one gets.
      this.#random = seededRandom(seed);
      if (!this.#session.Started) await this.driver.logIn();
      await kinds[name][1](this);
      await settle(pauseMs);
      // A death during the step is dealt with only here, after the pause, so that the checks below
      // meet a running app.
      if (this.#isDead) await this.#startApp();
      this.#check();
      if (pauseMs >= 2000) this.#checkRows();
    }
    await this.#finishDay();
  }

  get #session() {
    return this.driver.session;
  }

  // What happens to him

  breakLine() {
    this.tell("the line breaks");
    this.driver.network.isOnline = false;
    this.driver.network.cut();
  }

  restoreLine() {
    this.tell("the line is back");
    // Also puts back a `passFrame` that `loseAnswers` has replaced; without this, frames would
    // stay changed on a line that is online.
    Object.assign(this.driver.network, { isOnline: true, passFrame: (frame: string) => frame });
  }

  /** What he finishes of some orders, until the server thinks better of it. */
  refuse() {
    const { Settings } = this.driver.office;
    // Works as a switch: if the server refuses already, the list stays empty and the refusal ends.
    // Otherwise each order has an even chance to be refused.
    const orders = Settings.RefusesPod
      ? []
      : [...this.office.orders.keys()].filter(() => this.chance.below(2));
    const refuses: typeof Settings.RefusesPod = ({ TaskId, TaskStateId }) =>
      orders.includes(TaskId) && TaskStateId === StorePodTaskState.Completed;
    Settings.RefusesPod = orders.length ? refuses : undefined;
    this.tell(`the server refuses to complete ${orders.join() || "nothing"}`);
  }

  /**
   * Frames are changed for a while before the cut, so the line seems to work at first. In half the
   * cases `passFrame` stays replaced until a later `restoreLine`.
   */
  async loseAnswers() {
    this.tell("answers get lost");
    this.driver.network.passFrame = () => "";
    await settle(this.chance.pick([100, 3000, 20_000]));
    this.driver.network.cut();
    if (this.chance.below(2)) this.restoreLine();
  }

  fillPhone(isFull: boolean) {
    this.tell(isFull ? "the phone is full" : "the phone has room");
    this.driver.store.isFull = isFull;
  }

  /** With all its timers. */
  sleep(minutes: number) {
    this.tell(`the phone sleeps for ${minutes} minutes`);
    // Moves the clock without firing timers: one that had 5 seconds to go still has them
    // afterwards, though the date has jumped ahead.
    vi.setSystemTime(Date.now() + minutes * 60_000);
  }

  async restart() {
    // Comes first, since ending the app may strike work from the record and so hide an earlier
    // loss.
    this.#check();
    this.#endApp(this.#session.hasUnstoredWork);
    await this.#startApp();
  }

  /** Between any two rows that the app stores. */
  dieSoon() {
    const { store } = this.driver;
    const write = store.persistCollection.bind(store);
    // Draws 0 to 7. With 2, successive checks of the count see 2, 1 and 0; the one that sees 0
    // ends the app and leaves -1, so it doesn't happen again.
    this.#writesLeft = this.chance.below(8);
    store.persistCollection = async (records) => {
      await write(records);
      // Comes after the write, so the app ends between two writes. A late write to a store that
      // the driver no longer uses doesn't count.
      if (store === this.driver.store && this.#writesLeft-- === 0) this.#endApp(true);
    };
  }

  #endApp(hasUnstoredWork: boolean) {
    this.tell(`the app ends${hasUnstoredWork ? ", with what it hasn't stored" : ""}`);
    if (hasUnstoredWork) {
      // The record is trimmed before the app is closed, while the driver still has its store: what
      // neither the rows nor the office's orders hold may now be gone.
      this.work.forgetUnsafe(this.#kept());
      this.work.forget(this.#overruled());
    }
    const { isFull } = this.driver.store;
    this.driver.closeApp();
    // A full phone stays full when the app ends, whatever store the driver has next.
    this.driver.store.isFull = isFull;
    this.busy.loseApp(hasUnstoredWork);
    this.#isDead = true;
  }

  /** What he has said of orders that the office has opened since: that he had done so himself only the app knew. */
  #overruled(): string[] {
    const rows = this.driver.store.rows(EoTask);
    // Picks rows that are completed, whose `RM_StorePod` isn't dirty and whose end differs from
    // the one in the office's order, for example because the office has cleared it since.
    const isOverruled = ({ TaskId, IsCompleted, Details, RM_StorePod }: EoTask) => {
      // It may have completed them itself by now.
      const { DateTimeEnd } = this.office.orders.get(TaskId)?.Completion ?? {};
      return (
        IsCompleted && !RM_StorePod.IsDirty && !isoDatesAreEqual(DateTimeEnd, Details.Completion.DateTimeEnd)
      );
    };
    const inForms = entriesIn(...rows.map(({ Storage }) => Storage));
    const said = entriesIn(...rows.filter(isOverruled).map(({ Details }) => Details));
    return [...said].filter((entry) => !inForms.has(entry));
  }

  async #startApp() {
    await this.driver.startApp();
    this.#isDead = false;
    this.busy.findApp();
  }

  /** Without a line or room he can't log in. */
  async sendColleague() {
    if (!this.driver.network.isOnline || this.driver.store.isFull) return;
    // Calls off a death that `dieSoon` has planned, as it would break into the change of drivers.
    this.#writesLeft = -1;
    this.restoreLine();
    this.tell("Piet works with the phone");
    this.office.planForColleague();
    await this.#changeDriver("piet");
    const stop = this.#session.ConsolidatedTasks.Items.find(({ IsCompleted }) => !IsCompleted);
    if (stop) await this.busy.open(stop);
    await this.busy.finish();
    await settle(5000);
    await this.#changeDriver();
  }

  async #changeDriver(name?: string) {
    void this.#session.stop();
    await settle(10_000);
    await this.driver.logIn(name);
    await settle(5000);
  }

  // What must hold

  #kept = () => entriesIn(...this.driver.store.rows(EoTask), ...this.office.orders.values());

  #check() {
    if (this.office.fault) throw new Error(this.office.fault);
    const { Tasks } = this.#session;
    const rows = this.driver.store.rows(EoTask);
    // Comes before `work.check`, so that entries of a stop completed meanwhile are already noted
    // under their orders. While he is finishing, they are still on their way there.
    if (!this.busy.isFinishing) this.#findFinished();
    this.work.check({
      inMemory: entriesIn(...Tasks.Items, ...(Tasks.OtherCompanyUsersItems ?? [])),
      kept: this.#kept(),
      ofOrder: (id) => {
        const records = [Tasks.byTaskId(id, true), this.office.orders.get(id)].flatMap((one) => one ?? []);
        return entriesIn(...records, ...rows.filter(({ TaskId }) => TaskId === id));
      },
    });
    this.busy.check();
    if (this.busy.isFinishing) return;
    const [stranger] = this.#followForms();
    if (stranger) throw new Error(`${stranger} shows at another stop`);
  }

  /** By now a restart brings back his stop as it shows. */
  #checkRows() {
    const { stop } = this.busy;
    // Without an open stop there is nothing to compare, and with a full phone or unstored work the
    // rows may rightly lag behind.
    if (!stop || this.driver.store.isFull || this.#session.hasUnstoredWork) return;
    const rows = new Map(this.driver.store.rows(EoTask).map((row) => [row.TaskId, row]));
    for (const { TaskId, Storage } of stop.Tasks) {
      const isStored = rows.get(TaskId)?.Storage.toJSON() === Storage.toJSON();
      if (!isStored) throw new Error(`the phone has another form of order ${TaskId} than shows`);
    }
  }

  /** Answers what shows where he hasn't entered it. */
  #followForms(stops: readonly EoConsolidatedTask[] = this.#session.ConsolidatedTasks.Items): string[] {
    const open = stops.filter(({ IsCompleted }) => !IsCompleted);
    return open.flatMap((stop) => this.work.follow(idsOf(stop), entriesIn(stop.Storage.Completion)));
  }

  /** The app has ended while he finished a stop, or before it could keep that he had opened one again. */
  #findFinished() {
    const { Items } = this.#session.Tasks;
    const inForms = entriesIn(...Items.map(({ Storage }) => Storage));
    const completed = Items.filter(({ IsCompleted }) => IsCompleted);
    // `filter` makes a new list, so `forget` can shorten the open ones during the loop.
    for (const entry of this.work.open.filter((one) => !inForms.has(one))) {
      const holders = completed.filter(({ TaskId, Details, RM_StorePod }) => {
        const order = this.office.orders.get(TaskId);
        // A completed task counts if its report is still dirty or the office's order holds the
        // entry; completion in the app alone doesn't prove it. With no such holder the entry stays
        // open.
        const isKnown = RM_StorePod.IsDirty || (order && entriesIn(order).has(entry));
        return isKnown && entriesIn(Details).has(entry);
      });
      for (const { TaskId } of holders) this.work.saidOf(TaskId).add(entry);
      if (holders.length) this.work.forget([entry]);
    }
  }

  /** He finishes all there is, and the company has just that. */
  async #finishDay() {
    this.tell("--- the end of the day");
    // Takes away what the steps may have left behind: a planned death, a broken line, a full
    // phone, refusals and a missing login.
    this.#writesLeft = -1;
    this.restoreLine();
    this.fillPhone(false);
    this.driver.office.Settings.RefusesPod = undefined;
    if (!this.#session.Started) await this.driver.logIn();
    // For an hour the app takes what the office does with a completed order for an old answer.
    this.sleep(65);
    this.office.planAll();
    await settle(90_000);
    this.#check();
    // The office asks for the corrections that its server has refused.
    const corrected = this.#session.Tasks.Items.filter((task) => task.IsCompleted && task.Storage.IsReopened);
    for (const { TaskId } of corrected) this.work.reopen(TaskId);
    // Two rounds for each order, so 10 for 5 orders, leave room for a correction. The limit keeps
    // a stop that won't finish from holding the walk forever; `#checkCompany` then reports it.
    for (let i = 0; i < 2 * this.office.orders.size; i++) {
      const { Items } = this.#session.ConsolidatedTasks;
      const stop = this.busy.stop ?? Items.find(({ IsCompleted }) => !IsCompleted) ?? Items.find(this.#waits);
      if (!stop) break;
      await this.busy.open(stop);
      await this.busy.finish();
      await settle(10_000);
      this.#check();
    }
    await settle(60_000);
    await this.restart();
    await settle(60_000);
    this.#check();
    this.#checkCompany();
  }

  /** A correction that he has left is there when he opens the stop again. */
  readonly #waits = ({ Tasks }: EoConsolidatedTask) => {
    const entries = entriesIn(...Tasks.map(({ Storage }) => Storage));
    return this.work.open.some((entry) => entries.has(entry));
  };

  #checkCompany() {
    for (const entry of this.work.open) throw new Error(`${entry} was never finished`);
    for (const order of this.office.orders.values()) {
      if (!isoDateIsValid(order.Completion.DateTimeEnd)) throw new Error(`order ${order.TaskId} is open`);
      this.work.checkCompany(order.TaskId, entriesIn(order));
    }
    const arrived = [
      ...entriesIn(...this.driver.company.Traces),
      ...this.driver.received.map(([photo]) => photo),
    ];
    const photos = [...this.busy.photos].map(([photo, { isStored }]) => [photo, isStored] as const);
    for (const [text, isStored] of [...this.busy.scans, ...photos]) {
      // Scans and photos that were not stored may have gone with the app, so the company needn't
      // have them.
      if (isStored && !arrived.includes(text)) throw new Error(`the company lacks ${text}`);
    }
  }
}
