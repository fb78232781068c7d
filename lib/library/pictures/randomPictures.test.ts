import { afterEach, beforeEach, expect, onTestFailed, test, vi } from "vitest";
import { DeviceFullError } from "../../base/KVOError";
import { unixTimestampToISODate } from "../../helpers/dates";
import { settle } from "../../testing/memorySession";
import { Photographer } from "../../testing/photographer";
import { Chance, RestlessOffice } from "../../testing/randomPlan";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test.each(seedsUpTo(12))(
  "whatever happens on day %i, the company has the pictures of the completed stops, each once and whole",
  async (day) => {
    const steps: string[] = [];
    onTestFailed(() => console.log(steps.join("\n")));
    await new RandomDay(new Chance(seededRandom(day)), steps).run();
  },
);

interface Photo {
  readonly text: string;
  /** The tasks of its stop when it was taken. */
  readonly taskIds: readonly number[];
  /** The driver has seen that it is stored. */
  isStored: boolean;
}

class RandomDay {
  readonly #chance: Chance;
  readonly #steps: string[];
  readonly #office: RestlessOffice;
  readonly #driver: Photographer;
  readonly #photos: Photo[] = [];
  /** Which photos were there when the driver completed the task last. */
  readonly #completed = new Map<number, Photo[]>();
  /** Tasks on which he works, maybe once more: what a full device forgot to send then goes out with them again. */
  readonly #begun = new Set<number>();
  /** Tasks that the office has taken away at some time. Nobody else would send their photos. */
  readonly #withdrawn = new Set<number>();

  constructor(chance: Chance, steps: string[]) {
    this.#chance = chance;
    this.#steps = steps;
    this.#office = new RestlessOffice(chance);
    this.#driver = new Photographer();
    this.#driver.slownessMs = 50;
    this.#publishPlan();
  }

  async run() {
    await this.#driver.startApp();
    for (let step = 0; step < 40; step++) {
      const { Started } = this.#driver.session;
      if (!Started) await this.#driver.logIn();
      const take = this.#chance.pick([
        this.#replan,
        this.#begin,
        this.#photograph,
        this.#photograph,
        this.#complete,
        this.#disturb,
        this.#fillDevice,
        this.#logOff,
        this.#restart,
      ]);
      await take.call(this);
      await settle(this.#chance.pick([0, 100, 3000, 30_000]));
    }
    await this.#check();
  }

  #publishPlan() {
    const { Tasks } = this.#driver.company.Tasks;
    Tasks.Items = this.#office.tasks.map((task) => Object.assign(task, { OperatorId: 1 }));
  }

  async #replan() {
    const before = this.#office.tasks.map(({ TaskId }) => TaskId);
    this.#steps.push(`the office ${this.#office.changePlan()}`);
    const planned = new Set(this.#office.tasks.map(({ TaskId }) => TaskId));
    for (const taskId of before) if (!planned.has(taskId)) this.#withdrawn.add(taskId);
    this.#publishPlan();
    this.#driver.session.Quorva.RequestTasks().catch(() => {});
    await settle(3000);
  }

  get #stop() {
    return this.#driver.session.ConsolidatedTasks.Current;
  }

  async #begin() {
    const stop = this.#chance.pick(this.#driver.session.ConsolidatedTasks.Items);
    if (!stop) return;
    this.#steps.push(`begins ${stop.Tasks.map(({ TaskId }) => TaskId)}`);
    for (const { TaskId } of stop.Tasks) this.#begun.add(TaskId);
    await this.#driver.begin(stop.TaskId);
  }

  async #photograph() {
    const stop = this.#stop;
    if (!stop?.IsStarted) return;
    const taskIds = stop.Tasks.map(({ TaskId }) => TaskId);
    // None is the beginning of another one.
    const photo = { text: `photo ${this.#photos.length}.`, taskIds, isStored: false };
    this.#steps.push(`takes ${photo.text} at ${taskIds}`);
    this.#photos.push(photo);
    this.#driver.photograph(photo.text).then(
      () => {
        photo.isStored = true;
      },
      (error) => {
        // He has read it, and has to take another one.
        if (error instanceof DeviceFullError) this.#photos.splice(this.#photos.indexOf(photo), 1);
      },
    );
  }

  async #complete() {
    const stop = this.#stop;
    if (!stop?.IsStarted) return;
    const taskIds = stop.Tasks.map(({ TaskId }) => TaskId);
    this.#steps.push(`completes ${taskIds}`);
    const photos = [...this.#photos];
    // His page notes it, and nobody is done within the second in which he came.
    await settle(1000);
    stop.Storage.Completion.DateTimeEnd = unixTimestampToISODate(Date.now());
    // A full device can't take that either, and the driver hears so.
    const isDone = await this.#driver.complete().then(
      () => true,
      () => false,
    );
    if (!isDone) return void this.#steps.push("has no room for that");
    for (const taskId of taskIds) {
      this.#completed.set(taskId, photos);
      this.#begun.delete(taskId);
    }
  }

  async #disturb() {
    const { network } = this.#driver;
    network.isOnline = this.#chance.below(3) > 0;
    network.uploadsBreakAt = this.#chance.pick([undefined, 0, 3, 8]);
    this.#steps.push(`the line is ${network.isOnline}, uploads break at ${network.uploadsBreakAt}`);
    network.cut();
  }

  async #fillDevice() {
    const { store } = this.#driver;
    store.isFull = this.#chance.below(2) > 0;
    this.#driver.hasRoomForFiles = this.#chance.below(2) > 0;
    this.#steps.push(`room for records ${!store.isFull}, for files ${this.#driver.hasRoomForFiles}`);
  }

  async #logOff() {
    this.#steps.push("logs off");
    void this.#driver.session.stop();
    await settle(10_000);
  }

  async #restart() {
    this.#steps.push("the app ends");
    // What a full device couldn't store has gone with it: he finds his stop as it was before, and works on it once more.
    if (this.#driver.session.hasUnstoredWork)
      for (const taskId of this.#completed.keys()) this.#begun.add(taskId);
    await this.#driver.restartApp();
  }

  async #check() {
    const { network } = this.#driver;
    Object.assign(network, { isOnline: true, uploadsBreakAt: undefined });
    this.#driver.store.isFull = false;
    this.#driver.hasRoomForFiles = true;
    if (!this.#driver.session.Started) await this.#driver.logIn();
    await settle(60_000);
    await this.#driver.restartApp();
    await settle(30 * 60_000);
    const kept = await this.#driver.stored();
    const sent = this.#driver.received;
    for (const photo of this.#photos) {
      const tasksSent = sent.filter(([text]) => text === photo.text).map(([, taskIds]) => taskIds);
      const copies = [...tasksSent, ...kept.filter((text) => text === photo.text)];
      expect(copies.length, `copies of ${photo.text}`).toBe(1);
      const [home = 0] = photo.taskIds;
      const isDone = this.#completed.get(home)?.includes(photo) && !this.#begun.has(home);
      if (isDone) expect(tasksSent, photo.text).toHaveLength(1);
      for (const taskId of tasksSent.join().split(",").filter(Boolean)) {
        const isOver =
          this.#completed.has(Number(taskId)) || photo.taskIds.some((id) => this.#withdrawn.has(id));
        expect(isOver, `${photo.text} for ${taskId}`).toBe(true);
      }
    }
    // The company may have the beginning of one that goes out with the next completion.
    const isBegun = (text: string) => kept.some((photo) => photo.startsWith(text));
    const whole = sent.filter(([text]) => !isBegun(text));
    expect(whole.length + kept.length).toBe(this.#photos.length);
  }
}
