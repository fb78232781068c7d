import { orLater } from "../base/UnstoredRecords";
import { unixTimestampToISODate } from "../helpers/dates";
import { referenceOf } from "../library/tasks/entries/workingCopy";
import type { EoTask } from "../library/tasks/records/EoTask";
import type { EoTaskGood } from "../library/tasks/records/EoTaskGood";
import { EoTaskPackageTransaction } from "../library/tasks/records/EoTaskPackageTransaction";
import type { EoConsolidatedTask } from "../library/tasks/stops/EoConsolidatedTask";
import { entriesIn, numberOf } from "./enteredWork";
import { settle } from "./memorySession";
import type { Photographer } from "./photographer";
import type { Day, WatchfulOffice } from "./watchfulOffice";

const formFields = ["Name", "Comment", "Signature", "ReferenceOur"] as const;

export const idsOf = (stop: EoConsolidatedTask) => stop.Tasks.map(({ TaskId }) => TaskId);

/** What is on its way when he finishes a stop. */
interface Finish {
  readonly records: ReadonlyMap<number, ReadonlySet<string>>;
  /** Also the form of an order that the office has put into a stop with another one. */
  readonly ends: ReadonlySet<string>;
}

interface Photo {
  isStored: boolean;
  readonly orders: readonly number[];
  /** He has finished its stop since. */
  isOver?: boolean;
}

/** A driver at his stops, who does at random whatever his pages let him do, and notes it. */
export class BusyDriver {
  /** Each with whether he has seen that the phone has it. */
  readonly scans = new Map<string, boolean>();
  readonly photos = new Map<string, Photo>();
  #hasApp = true;
  /** A full phone has lost something that he had entered. */
  #hasForgotten = false;
  /** Where he works until he himself goes elsewhere. */
  #workplace: readonly number[] = [];
  #finishing?: Finish;
  #entries = 0;
  /** In a stop that the office has completed while he worked there; he hasn't answered yet. */
  #completedByOffice = 0;

  constructor(
    private readonly day: Day<Photographer>,
    private readonly office: WatchfulOffice,
  ) {}

  get isFinishing(): boolean {
    return this.#finishing !== undefined;
  }

  loseApp(hasUnstoredWork: boolean) {
    this.#hasForgotten ||= hasUnstoredWork;
    if (hasUnstoredWork) this.#workplace = [];
    if (this.#finishing) this.#releasePhotos(this.#finishing);
    // What stood behind another form is gone if his stop is finished.
    const told = new Set([...(this.#finishing?.records.values() ?? [])].flatMap((entries) => [...entries]));
    this.day.work.forget([...(this.#finishing?.ends ?? [])].filter((entry) => !told.has(entry)));
    this.#hasApp = false;
    this.#finishing = undefined;
    this.#completedByOffice = 0;
  }

  findApp() {
    this.#hasApp = true;
    // It ended while he opened a stop again, and had kept that.
    const reopened = this.#session.Tasks.Items.filter(({ Storage }) => Storage.IsReopened);
    for (const { TaskId } of reopened) this.day.work.reopen(TaskId);
  }

  readCompletionByOffice(tasks: readonly EoTask[]) {
    this.day.tell(`reads "Completed by the office" for ${tasks.map(({ TaskId }) => TaskId)}`);
    this.#completedByOffice = tasks.find(({ IsStarted }) => IsStarted)?.TaskId ?? 0;
    const done = tasks.filter(({ IsStarted }) => !IsStarted).map(({ TaskId }) => TaskId);
    this.#workplace = this.#workplace.filter((id) => !done.includes(id));
    // What it has withdrawn at the same time goes without a word of its own.
    this.loseStop();
  }

  /** The office has withdrawn it. */
  loseStop() {
    this.#workplace = this.#workplace.filter((id) => this.#stops.byTaskId(id));
  }

  get #session() {
    return this.day.driver.session;
  }
  get #stops() {
    return this.#session.ConsolidatedTasks;
  }

  /** The one on which he works. */
  get stop(): EoConsolidatedTask | undefined {
    const { CurrentStarted: stop } = this.#stops;
    const isHis = stop?.IsStarted && !stop.IsCompleted && this.#hasApp && !this.isFinishing;
    return isHis ? stop : undefined;
  }

  /** What fails he reads, and goes on. */
  async #try(action: Promise<unknown>): Promise<boolean> {
    let isDone: boolean | undefined;
    action.then(
      () => {
        isDone = true;
      },
      (error) => {
        isDone = false;
        this.day.tell(`  but reads: ${error?.message ?? error}`);
      },
    );
    for (let waited = 0; waited < 50 && isDone === undefined; waited++) await settle(20);
    return isDone === true && this.#hasApp;
  }

  // Coming and going

  async begin(isCompleted = false) {
    const stops = this.#stops.Items.filter((stop) => stop.IsCompleted === isCompleted);
    if (stops.length && !this.isFinishing) await this.open(this.day.chance.pick(stops));
  }

  async open(stop: EoConsolidatedTask) {
    if (stop === this.stop) return;
    this.day.tell(`${stop.IsCompleted ? "changes" : "begins"} ${idsOf(stop)}`);
    if (!stop.IsCompleted) this.#dropForgotten(stop);
    await this.#try(this.#start(stop.TaskId));
  }

  /** He does again what his full phone has forgotten, also where it has reached the company. */
  #dropForgotten(stop: EoConsolidatedTask) {
    if (!this.#hasForgotten) return;
    const known = entriesIn(...this.#session.Tasks.Items.map(({ Storage }) => Storage));
    const atCompany = entriesIn(...idsOf(stop).flatMap((id) => this.office.orders.get(id) ?? []));
    const forgotten = [...atCompany].filter((entry) => !known.has(entry));
    this.day.work.forget(forgotten);
    for (const id of idsOf(stop)) for (const entry of forgotten) this.day.work.saidOf(id).delete(entry);
  }

  async #start(taskId: number) {
    const stops = this.#stops;
    await stops.acceptConsolidatedTask(taskId);
    await stops.leaveStops(stops.Current);
    const ids = idsOf(await stops.startCurrentConsolidatedTask(this.day.chance.below(2) === 0));
    this.office.noteBegin(ids);
    if (!this.#hasApp) return;
    for (const id of ids) this.day.work.reopen(id);
    this.#workplace = ids;
  }

  async leave() {
    if (!this.stop) return;
    this.day.tell(`leaves ${idsOf(this.stop)}`);
    this.#workplace = [];
    await this.#try(this.#stops.declineStartedTaskWithId(this.stop.TaskId));
  }

  async turnRide() {
    const { Rides } = this.#session;
    this.day.tell(`${Rides.Started ? "ends" : "starts"} his ride`);
    if (!Rides.Started) return Rides.startup(1);
    this.#workplace = [];
    await this.#try(Rides.stopRide());
  }

  look() {
    this.#stops.Current = this.day.chance.pick(this.#stops.Items);
    this.day.tell(`looks at ${this.#stops.Current && idsOf(this.#stops.Current)}`);
  }

  // What he enters

  #enter(text: string, former: unknown, orders: readonly number[]) {
    this.day.tell(`enters ${text} for ${orders}`);
    this.day.work.enter(text, orders, String(former));
  }

  async fillIn(field = this.day.chance.pick(formFields)) {
    const { stop } = this;
    if (!stop) return;
    const { Completion, FormTaskId } = stop.Storage;
    // What the office has withdrawn of the stop comes back to it.
    const family = this.#session.Tasks.Items.filter(({ Storage }) => Storage.FormTaskId === FormTaskId);
    const text = `${field} ${++this.#entries}.`;
    const former = Completion[field];
    const written = stop.fillIn(field, text);
    const orders = field === "ReferenceOur" ? written : family;
    this.#enter(
      text,
      former,
      orders.map(({ TaskId }) => TaskId),
    );
    await this.#try(Promise.all(written.map((task) => task.persist())));
  }

  /** Any good of his stop. */
  async #handleGood(handle: (good: EoTaskGood, task: EoTask, stop: EoConsolidatedTask) => Promise<unknown>) {
    const { stop } = this;
    const task = stop && this.day.chance.pick(stop.Tasks);
    const good = task && this.day.chance.pick(task.Goods.Items);
    if (!good) return;
    this.#stops.Current = stop;
    await handle(good, task, stop);
  }

  correctGood() {
    return this.#handleGood((good, { TaskId }, stop) => {
      const parts = numberOf(++this.#entries);
      this.#enter(`"Parts":${parts}`, `"Parts":${good.Parts}`, [TaskId]);
      good.Parts = parts;
      return this.#try(stop.persist());
    });
  }

  scan() {
    return this.#handleGood(async ({ Barcode, GoodId, TraceTypeId: former }, { TaskId }, stop) => {
      const { Traces } = this.#session;
      const TraceTypeId = numberOf(++this.#entries);
      const result = `"TraceTypeId":${TraceTypeId}`;
      this.#enter(result, `"TraceTypeId":${former}`, [TaskId]);
      const scan = { BarcodeScanned: Barcode, GoodId, TraceTypeId, IsNewTrace: true };
      const ids = { SubTaskId: TaskId, TaskIdsConsolidated: idsOf(stop) };
      this.scans.set(result, await this.#try(Traces.setNewPreparedScanInfo({ ...scan, ...ids })));
      await this.#try(orLater(Traces.processPreparedScanInfo()));
    });
  }

  addParcel() {
    return this.#handleGood((_, { TaskId }) => {
      const barcode = `parcel ${++this.#entries}.`;
      this.#enter(barcode, "", [TaskId]);
      return this.#try(this.#session.Traces.addExtraColli(barcode, TaskId));
    });
  }

  countPackaging() {
    return this.#handleGood((_, { TaskId, PackageTransactions }, stop) => {
      const TransferIn = numberOf(++this.#entries);
      const { Items } = PackageTransactions;
      const former = Items.find(({ PackingId }) => PackingId === 2);
      this.#enter(`"TransferIn":${TransferIn}`, `"TransferIn":${former?.TransferIn}`, [TaskId]);
      if (former) former.TransferIn = TransferIn;
      else Items.push(EoTaskPackageTransaction.new({ PackingId: 2, TransferIn }));
      return this.#try(stop.persist());
    });
  }

  photograph() {
    return this.#handleGood(async (_, __, stop) => {
      const photo = `photo ${++this.#entries}.`;
      this.day.tell(`takes ${photo} at ${idsOf(stop)}`);
      const isStored = await this.#try(this.day.driver.photograph(photo));
      this.photos.set(photo, { isStored, orders: idsOf(stop) });
    });
  }

  // The end of a stop

  async finish() {
    if (this.stop?.Storage.Completion.Name === "") await this.fillIn("Name");
    // Nobody is done within the second in which he came.
    await settle(1000);
    const { stop } = this;
    if (!stop) return;
    this.#stops.Current = stop;
    this.#dropForgotten(stop);
    const { Completion } = stop.Storage;
    const { DateTimeEnd } = Completion;
    Completion.DateTimeEnd = unixTimestampToISODate(Date.now());
    const finish = {
      records: new Map(stop.Tasks.map((task) => [task.TaskId, shownFor(task, stop)])),
      ends: entriesIn(...stop.Tasks.map(({ Storage }) => Storage)),
    };
    this.#finishing = finish;
    this.day.tell(`finishes ${idsOf(stop)} with ${[...finish.ends].join(" ")}`);
    this.#stops.completeCurrentConsolidatedTask().then(
      () => this.#end(finish),
      (error) => {
        this.day.tell(`  but reads: ${error?.message ?? error}`);
        Completion.DateTimeEnd = DateTimeEnd;
        this.#finishing = undefined;
      },
    );
  }

  #end(finish: Finish) {
    if (this.#finishing !== finish) return;
    this.#finishing = undefined;
    this.day.work.forget(finish.ends);
    for (const [id, entries] of finish.records) this.day.work.finish(id, entries);
    this.#releasePhotos(finish);
    this.#workplace = [];
  }

  #releasePhotos({ records }: Finish) {
    for (const photo of this.photos.values()) photo.isOver ||= photo.orders.some((id) => records.has(id));
  }

  /** The office has completed his stop: he drops what he has entered since. */
  async discard() {
    const { stop } = this;
    if (!stop?.containsTaskById(this.#completedByOffice)) return;
    this.day.tell(`discards what he has entered for ${idsOf(stop)}`);
    await this.#try(this.#stops.leaveStopToCompany(stop.TaskId));
    const left = entriesIn(...this.#session.Tasks.Items);
    this.day.work.forget(this.day.work.open.filter((entry) => !left.has(entry)));
  }

  /** Fails when somebody else has taken his stop from him. */
  check() {
    if (!this.#hasApp || this.isFinishing) return;
    const { stop } = this;
    const isLeft = (id: number) => this.#session.Tasks.byTaskId(id)?.IsCompleted === false;
    const left = this.#workplace.filter(isLeft);
    if (!stop && left.length) throw new Error(`he no longer works at ${left}`);
    this.#workplace = stop ? idsOf(stop) : [];
    // What the office has completed or withdrawn is over as well.
    const isOpen = (id: number) => isLeft(id) && this.#stops.byTaskId(id) !== null;
    for (const photo of this.photos.values()) photo.isOver ||= !photo.orders.some(isOpen);
    for (const [photo] of this.day.driver.received) {
      const { isOver, orders } = this.photos.get(photo) ?? { isOver: true, orders: [] };
      if (!isOver && orders.some((id) => stop?.containsTaskById(id)))
        throw new Error(`${photo} goes too early`);
    }
  }
}

/** What he sees of it on the pages of his stop. */
function shownFor(task: EoTask, { FormTask }: EoConsolidatedTask): Set<string> {
  const form = FormTask.Storage.Completion.clone();
  // Each order has its own.
  if (task !== FormTask) form.ReferenceOur = referenceOf(task);
  return entriesIn(form, task.Goods, task.PackageTransactions);
}
