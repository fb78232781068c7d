/** Random days on which the office changes its mind while the driver works. */
import { afterEach, expect, onTestFailed, test, vi } from "vitest";
import { isoDateIsValid } from "../../helpers/dates";
import { settle } from "../../testing/memorySession";
import { Chance, RestlessOffice } from "../../testing/randomPlan";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { workingDriver } from "../../testing/workingDriver";
import { holdsFilledForm, holdsForm, isBegun } from "./entries/workingCopy";
import type { EoQVStorePod } from "./records/EoQVStorePod";
import { EoTask } from "./records/EoTask";
import type { EoConsolidatedTask } from "./stops/EoConsolidatedTask";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The day number is both the date and the seed of the choices, so a failing day can be run again
// by its number alone.
test.each(seedsUpTo(40))(
  "whatever the office does on day %i, each stop keeps the form that the driver filled in for it",
  async (day) => {
    // A day past 31 rolls over into February: 32 becomes 1 February 2027.
    vi.useFakeTimers({ now: new Date(2027, 0, day, 8) });
    const steps: string[] = [];
    // The steps are joined when the test fails, not here, so the list then holds what was done up
    // to the failure.
    onTestFailed(() => console.log(steps.join("\n")));
    await new RandomDay(new Chance(seededRandom(day)), steps).run();
  },
);

/** What the driver has entered, and the tasks of the stop that shows it. */
interface Entry {
  readonly text: string;
  taskIds: number[];
  /** Also those that the office has parted from it since. */
  readonly allTaskIds: number[];
  waits?: boolean;
}

const idsOf = (stop: EoConsolidatedTask) => stop.Tasks.map((task) => task.TaskId);
const textOf = ({ FormTask }: EoConsolidatedTask) =>
  holdsForm(FormTask) ? FormTask.Storage.Completion.Name : "";

/**
 * Plays thirty random steps of the office or the driver and keeps its own books beside the app:
 * what was entered, begun and completed. After each step the sent messages go to the office and
 * the app's stops are held against these books, so a step that changes what the driver has must
 * update the books too.
 */
class RandomDay {
  readonly #chance: Chance;
  readonly #steps: string[];
  readonly #office: RestlessOffice;
  /**
   * A restart puts another driver here. Read it again after any await that may restart the app, as
   * #receivePlan may.
   */
  #driver!: Awaited<ReturnType<typeof workingDriver>>;
  #entries: Entry[] = [];
  /** The tasks that the driver began himself. */
  readonly #begun = new Set<number>();
  /**
   * By task, the text with which the driver completed it. The entry goes when the office reopens
   * the task or he begins it again, since that text need not hold any longer. An empty text is
   * kept too.
   */
  readonly #completed = new Map<number, string>();
  #texts = 0;

  constructor(chance: Chance, steps: string[]) {
    this.#chance = chance;
    this.#steps = steps;
    this.#office = new RestlessOffice(chance);
  }

  async run() {
    this.#driver = await workingDriver();
    await this.#receivePlan();
    for (let step = 0; step < 30; step++) {
      // Taken before the step, since the step may replace the stops or end the work.
      const working = this.#workedOn();
      const [stop] = this.#driver.stops.Items;
      const isDriversStep = await this.#takeStep();
      this.#deliver();
      if (!isDriversStep) this.#checkWorkGoesOn(working);
      this.#checkStops();
      // Another object in front means that the list was made again. The entries are checked only
      // then, and not if the list was empty before and after.
      const areStopsMadeAgain = this.#driver.stops.Items[0] !== stop;
      if (areStopsMadeAgain) for (const entry of this.#entries) this.#checkEntry(entry);
    }
    await this.#checkCompany();
  }

  /** Answers whether the driver himself has changed where he works. */
  async #takeStep(): Promise<boolean> {
    if (this.#chance.below(2) === 0) {
      // A draw of 0 lets the office complete or reopen a task; 1, 2 or 3 changes the plan.
      if (this.#chance.below(4)) this.#steps.push(`the office ${this.#office.changePlan()}`);
      else return this.#changeProgress();
      await this.#receivePlan();
      return false;
    }
    // Beginning and entering stand twice and so fill four of the nine places in the draw, as the
    // other steps do little without a started stop.
    const steps = [
      this.#begin,
      this.#begin,
      this.#enter,
      this.#enter,
      this.#look,
      this.#decline,
      this.#complete,
    ];
    // These leave the driver where he works, so #checkWorkGoesOn has to hold after them as it does
    // after a step of the office.
    const others = [this.#restart, this.#switchLine];
    const step = this.#chance.pick([...steps, ...others]);
    // Taken out of the array, the method has lost its instance, so that is given here.
    await step.call(this);
    return !others.includes(step);
  }

  async #changeProgress(): Promise<false> {
    const { taskId, isReopened } = this.#office.changeProgress();
    this.#steps.push(`the office ${isReopened ? "reopens" : "completes"} ${taskId}`);
    if (isReopened) this.#completed.delete(taskId);
    await this.#receivePlan();
    // What he had done with it is forgotten, unless he works there.
    if (isReopened && !isBegun(this.#driver.task(taskId))) this.#begun.delete(taskId);
    return false;
  }

  async #receivePlan() {
    const { session, store, receive } = this.#driver;
    let storeAfterMerge = store;
    // The copy is the store as it stands when the package is confirmed, while receive is still
    // running. If no confirmation comes, the variable still holds the live store and the restart
    // below is skipped.
    vi.spyOn(session.Quorva, "confirmServerPackage").mockImplementationOnce(() => {
      storeAfterMerge = store.copy();
    });
    // Passing through JSON gives the driver objects of his own, so his changes can't reach the
    // office's tasks except by a message.
    await receive(...this.#office.tasks.map((details) => JSON.parse(details.toJSON())));
    if (storeAfterMerge !== store && this.#chance.below(5) === 0) {
      await this.#restart("the app ends before the stops are made again", storeAfterMerge);
    }
  }

  // The driver

  async #begin() {
    const { stops, session, start } = this.#driver;
    const stop = this.#chance.pick(stops.Items);
    if (!stop) return;
    const { StartedTaskId } = session.User.Item;
    // On a draw of 0 he doesn't leave the started stop first, so that beginning elsewhere on top
    // of it is tried as well.
    if (StartedTaskId && !stop.containsTaskById(StartedTaskId) && this.#chance.below(3)) {
      await stops.declineStartedTaskWithId(StartedTaskId);
    }
    this.#steps.push(`begins ${idsOf(stop)}`);
    await settle(1000);
    await start(stop.TaskId, this.#chance.below(2) === 0);
    for (const id of idsOf(stop)) {
      this.#begun.add(id);
      this.#completed.delete(id);
    }
  }

  async #enter() {
    const stop = this.#driver.stops.CurrentStarted;
    if (!stop?.IsStarted) return;
    const text = `text ${++this.#texts}`;
    this.#steps.push(`enters ${text} for ${idsOf(stop)}`);
    // Must come before the name is overwritten below, because textOf reads the old text from the
    // form. An empty one matches no entry.
    this.#forget(textOf(stop));
    // What the office has withdrawn of the stop comes back to it.
    const { FormTaskId } = stop.FormTask.Storage;
    const family = this.#driver.session.Tasks.Items.filter((task) => task.Storage.FormTaskId === FormTaskId);
    this.#entries.push({ text, taskIds: idsOf(stop), allTaskIds: family.map(({ TaskId }) => TaskId) });
    stop.Storage.Completion.Name = text;
    await stop.persist();
  }

  /**
   * Declining and completing act on the current stop, so after a look at one that isn't started
   * they do nothing.
   */
  async #look() {
    const { stops } = this.#driver;
    stops.Current = this.#chance.pick(stops.Items);
    this.#steps.push(`looks at ${stops.Current ? idsOf(stops.Current) : "nothing"}`);
  }

  async #decline() {
    const { stops } = this.#driver;
    if (!stops.Current?.IsStarted) return;
    this.#steps.push(`leaves ${idsOf(stops.Current)}`);
    await stops.declineCurrentStartedTask();
  }

  async #complete() {
    const { stops, task } = this.#driver;
    const stop = stops.Current;
    if (!stop?.IsStarted) return;
    // Read before completing, as the form may not hold it afterwards. Each task of the stop must
    // then carry this same text, not just the one with the form.
    const text = textOf(stop);
    this.#steps.push(`completes ${idsOf(stop)} with ${text}`);
    await stops.completeCurrentConsolidatedTask();
    await settle(10);
    this.#forget(text);
    for (const id of idsOf(stop)) {
      expect(task(id).Details.Completion.Name).toBe(text);
      this.#begun.delete(id);
      this.#completed.set(id, text);
    }
  }

  async #restart(reason = "the app starts anew", store = this.#driver.store.copy()) {
    this.#steps.push(reason);
    // The line stays as it was: a restart while it is down must not bring it up.
    const { isUp } = this.#driver.link;
    this.#driver = await workingDriver(store);
    this.#driver.link.isUp = isUp;
  }

  async #switchLine() {
    const { link } = this.#driver;
    link.isUp = !link.isUp;
    this.#steps.push(`the line is ${link.isUp ? "up" : "down"}`);
    await settle(15_000);
  }

  #forget(text: string) {
    this.#entries = this.#entries.filter((entry) => entry.text !== text);
  }

  // What must hold

  #deliver() {
    // Emptying the list hands each message to the office once.
    const sent = this.#driver.link.sent.splice(0);
    for (const message of sent)
      if (message.type === "StorePod") this.#office.receive(message as EoQVStorePod);
  }

  #workedOn() {
    const stop = this.#driver.stops.CurrentStarted;
    return stop && { text: textOf(stop), taskIds: idsOf(stop) };
  }

  /** Nobody else has what he entered there. */
  #isOwn = (text: string) => this.#entries.some((entry) => entry.text === text);

  /** Without an entry of his own a stop ends when the office has completed all of it. */
  #goesOn({ text, taskIds }: { text: string; taskIds: number[] }): boolean {
    // Say the office has completed both 1 and 2 of a stop. With an entry of his own the work goes
    // on, without one it may end. Tasks that the office no longer lists, or that he has completed
    // himself, don't count.
    const isOwn = this.#isOwn(text);
    return this.#office.tasks.some(
      ({ TaskId, Completion }) =>
        taskIds.includes(TaskId) &&
        !this.#completed.has(TaskId) &&
        (isOwn || !isoDateIsValid(Completion.DateTimeEnd)),
    );
  }

  #checkWorkGoesOn(before: { text: string; taskIds: number[] } | null) {
    const stop = this.#driver.stops.CurrentStarted;
    // Where he wasn't working, a step of the office must not start a stop for him.
    if (!before) return expect(stop && idsOf(stop)).toBeNull();
    // What the office completes before it has heard of the start counts as old: there he goes on all the same.
    if (!stop && !this.#goesOn(before)) return;
    expect(stop?.IsStarted).toBe(true);
    if (this.#isOwn(before.text) && !this.#waits(before.text)) {
      expect(stop && textOf(stop)).toBe(before.text);
    }
    expect(idsOf(stop as EoConsolidatedTask).some((id) => before.taskIds.includes(id))).toBe(true);
    // He goes on with what the office had put beside his tasks.
    const ids = idsOf(stop as EoConsolidatedTask);
    if (!ids.some((id) => this.#begun.has(id))) for (const id of ids) this.#begun.add(id);
    // So he does where his form has gone to one of these, since the others have forms of their own.
    if (stop && this.#isOwn(textOf(stop))) this.#begun.add(stop.FormTask.TaskId);
  }

  /** With an order that has gone, since each of those that are left has a form of its own. */
  #waits(text: string): boolean {
    const { session, stops } = this.#driver;
    const left = stops.CurrentStarted?.Tasks ?? [];
    // The text is still stored with a task outside the current stop. If one of the tasks left had
    // no filled form, the text should have moved there, and it doesn't count as waiting.
    const home = session.Tasks.Items.find(({ Storage }) => Storage.Completion.Name === text);
    return home !== undefined && !left.includes(home) && left.every(holdsFilledForm);
  }

  #checkStops() {
    const { stops, store } = this.#driver;
    const rows = store.rows(EoTask);
    for (const stop of stops.Items) {
      if (!stop.IsStarted || stop.IsCompleted) continue;
      expect(
        idsOf(stop).filter((id) => this.#begun.has(id)),
        "begun tasks of a started stop",
      ).not.toEqual([]);
      expect(stop.Storage.StorageInitState).toBe("FirstTask");
      for (const { TaskId, Storage } of stop.Tasks) {
        expect(Storage.StorageInitState).not.toBe("Uninitialized");
        const row = rows.find((stored) => stored.TaskId === TaskId);
        // The stored row must equal what is in memory, or a restart from the store would lose part
        // of his work. A missing row fails here too.
        expect(row?.Storage.toJSON()).toBe(Storage.toJSON());
      }
    }
  }

  /** It shows once, at a stop of its tasks, or waits where the office has put these beside another begun one. */
  #checkEntry(entry: Entry) {
    const { Items, CurrentStarted } = this.#driver.stops;
    const stopsOf = (taskIds: readonly number[]) =>
      Items.filter((stop) => idsOf(stop).some((id) => this.#begun.has(id) && taskIds.includes(id)));
    const ofEntry = stopsOf(entry.taskIds);
    const [shown, ...others] = Items.filter((stop) => textOf(stop) === entry.text);
    expect(others.map(idsOf), `more stops with ${entry.text}`).toEqual([]);
    if (shown) expect(stopsOf(entry.allTaskIds), `the stops of ${entry.text}`).toContain(shown);
    // Once waiting, an entry may stay hidden until it shows again. Say "text 3" belongs to 1, and
    // the office puts 1 into a stop that shows "text 5": "text 3" waits from then on.
    entry.waits =
      !shown && (entry.waits || ofEntry.some((stop) => textOf(stop) !== "" || stop === CurrentStarted));
    if (!shown && !entry.waits) expect(ofEntry.map(idsOf), `stops that lack ${entry.text}`).toEqual([]);
    // Tasks in no stop at present stay with the entry, as the office may give them back. An entry
    // for 1 and 2 that shows at a stop of 1 and 4 while 2 is away becomes 1, 4, 2.
    const withdrawn = entry.taskIds.filter((id) => !this.#driver.stops.byTaskId(id));
    entry.taskIds = shown
      ? [...idsOf(shown), ...withdrawn]
      : entry.taskIds.filter((id) => this.#begun.has(id));
    // This list only grows. Duplicates don't matter, since it is only searched.
    entry.allTaskIds.push(...entry.taskIds);
  }

  async #checkCompany() {
    // With the line up and ten minutes to pass, what still waits can be sent. It is delivered
    // before the comparison, which leaves out tasks that the office no longer lists.
    this.#driver.link.isUp = true;
    await settle(10 * 60_000);
    this.#deliver();
    for (const { TaskId, Completion } of this.#office.tasks) {
      const text = this.#completed.get(TaskId);
      if (text !== undefined) expect(Completion.Name, `the company's form of ${TaskId}`).toBe(text);
    }
  }
}
