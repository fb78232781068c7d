import type { EoQVResult } from "../../base/EoQVResult";
import { LogLevel } from "../../base/ILogging";
import { EndedError, KVOError } from "../../base/KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "../../base/QuorvaRetryableMsgDefinitionBase";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { markDelivered, markDirty } from "../../base/sendQueue/messages";
import { serverLink } from "../../base/sendQueue/QueueLink";
import type { Delay } from "../../base/sendQueue/SendQueue";
import { mayStore } from "../../base/sessionRows";
import { orLater } from "../../base/UnstoredRecords";
import { within } from "../../helpers/timers";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { whenSettingsChange } from "../session/companySettings/whenSettingsChange";
import type { EoTrace } from "../traces/EoTrace";
import type { HasTraces } from "../traces/HasTraces";
import { extendedTraceTypes } from "../traces/traceTypesPerTask";
import { EoTasksState } from "./EoTasksState";
import * as events from "./EventTypes";
import { takeOverScannedPackaging } from "./entries/scannedPackaging";
import { keepAsCorrection } from "./entries/workingCopy";
import { mergeChangedGoods } from "./officeList/mergeGoods";
import { type MergeSession, mergeRulesOf } from "./officeList/mergeRules";
import { type MergedTasks, mergeTasks } from "./officeList/mergeTasks";
import { requestTasksWhenReady } from "./officeList/taskListRequest";
import type { EoQVNotifyGoodsChanged } from "./records/EoQVNotifyGoodsChanged";
import { EoQVResponseTasks } from "./records/EoQVResponseTasks";
import { EoTask } from "./records/EoTask";
import { QVMsgStorePod } from "./records/QVMsgStorePod";
import { waitForRequiredData } from "./records/requiredData";
import { getTaskOperatorId, type HasTaskOperators } from "./records/taskOperator";
import { createTaskSettingsIfNeeded } from "./records/taskSettings";
import type { EoConsolidatedTask } from "./stops/EoConsolidatedTask";
import type { HasStops } from "./stops/HasStops";

const mergeAgainMs = 10_000;
/** The driver waits for it in front of his screen. */
const confirmationMs = 30_000;
/** A list that doesn't come by then keeps the office from nothing else. */
const newsMs = 30_000;

type TasksSession = Session &
  HasCompanySettings<EoCompanySettings> &
  HasQuorva &
  HasTaskOperators &
  MergeSession &
  Pick<HasTables, "TaskTypes" | "TraceTypes"> & {
    readonly Traces: Pick<HasTraces["Traces"], "OnTraceAdded">;
    readonly ConsolidatedTasks: Pick<HasStops["ConsolidatedTasks"], "Current">;
  };

/** Keeps the driver's task list in step with the office without undoing his work, and sends what he does with it. */
export class TasksController extends SessionMultipleCompanyBasedQVRetryable<EoTask, EoTasksState> {
  declare readonly Session: TasksSession;

  /** Those of all colleagues are in memory, and an old list helps nobody who comes back without a line. */
  protected override readonly daysOfUse = 7;
  readonly OnTaskChanged = new events.OnTaskChangedEvent(this, this);
  readonly OnTaskDeleted = new events.OnTaskDeletedEvent(this, this);
  readonly OnTasksChanged = new events.OnTasksChangedEvent(this, this);
  readonly OnTaskAdded = new events.OnTaskAddedEvent(this, this);
  readonly OnTasksCompletedByOthers = new events.OnTasksCompletedByOthersEvent(this, this);

  /** The office's list has come over this connection, or nobody waits for it any more. */
  #isUpToDate = false;
  /** The completion of a stop is on its way past the queue. */
  #isSendingAhead = false;
  #inseparable: readonly EoTask[] = [];

  constructor(session: TasksSession) {
    super(EoTasksState, session, EoTask);
    // Here, ahead of everybody else: who hears that a driver's data are loaded expects the stops that are made of these.
    session.OnSessionDataLoaded.subscribeToEvent(this, this.#announceLoaded);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { Quorva, Traces } = this.Session;
    Quorva.OnTasksChanged.subscribeToEvent(this, this.#onNewTasks);
    Quorva.OnAuthenticated.subscribeToEvent(this, this.#onAuthenticated);
    Quorva.OnNotifyTaskCompletionProcessed.subscribeToEvent(this, this.#onNotifyTaskCompletionProcessed);
    Quorva.OnNotifyGoodsChanged.subscribeToEvent(this, this.#onNotifyGoodsChanged);
    whenSettingsChange(this.Session, ["MandatoryFillPod", "MandatoryFillPop"], this, () =>
      this.rescheduleTimerInSession("checkAllTaskSettings", 2000, () => this.checkAllTaskSettings()),
    );
    Traces.OnTraceAdded.subscribeToEvent(this, this.#onTraceAdded);
  }

  override async loadSessionData(): Promise<void> {
    await super.loadSessionData(undefined, [["OrderSequence", "ASC"]]);
    if (this.Session.SessionDataLoaded) this.#announceLoaded();
  }

  override async loadSessionTutorialData(): Promise<void> {
    this.replaceCollection(await this.Session.loadTutorialRecords(EoTask));
    this.#isUpToDate = true;
  }

  readonly #announceLoaded = () => this.OnTasksChanged.triggerEvent(this.Items, false);

  // Lookups

  byIndex(index: number): EoTask | undefined {
    return this.Items[index];
  }

  indexByTaskId(taskId: number): number {
    return this.Items.findIndex((task) => task.TaskId === taskId);
  }

  otherUsersIndexByTaskId(taskId: number): number {
    return this.OtherCompanyUsersItems?.findIndex((task) => task.TaskId === taskId) ?? -1;
  }

  byTaskId(taskId: number, allUsers = false): EoTask | undefined {
    const isSought = (task: EoTask) => task.TaskId === taskId;
    return this.Items.find(isSought) ?? (allUsers ? this.OtherCompanyUsersItems?.find(isSought) : undefined);
  }

  getTaskOperatorId(task: EoTask | null | undefined): number {
    return getTaskOperatorId(this.Session, task);
  }

  // Towards the server

  /**
   * Stores the tasks as they are now and sends their state in the background. What others have completed stays so at the
   * company, whatever the driver does there before he finishes it himself.
   */
  persistAndSendToQuorva(tasks: EoTask | readonly EoTask[]): Promise<void> {
    const items = tasks instanceof EoTask ? [tasks] : tasks;
    // What the office withdrew while the driver was finishing it still has to go out, even if it is back by now.
    const withdrawn = items.filter((task) => !this.Items.includes(task));
    const ids = withdrawn.map((task) => task.TaskId);
    if (ids.length) {
      this.replaceCollection([...withdrawn, ...this.Items.filter((task) => !ids.includes(task.TaskId))]);
    }
    const told = items.filter((task) => !task.IsCompletedByOthers);
    return told.length
      ? this.flagDirtyAndScheduleSending(QVMsgStorePod, true, told)
      : this.persistSessionData();
  }

  /**
   * For what is being stored and counts only together, since a form may have gone from one order to another: after a kill
   * either all of it is there or nothing, also where a full phone refuses it at first.
   */
  keepTogether(tasks: readonly EoTask[]) {
    this.#inseparable = [...this.#inseparable, ...tasks].filter((task) => this.unstored.has(task));
  }

  protected override storeItems(tasks: readonly EoTask[]): Promise<void> {
    const inseparable = this.#inseparable.filter((task) => this.unstored.has(task));
    const isPart = tasks.some((task) => inseparable.includes(task));
    return super.storeItems(isPart ? [...new Set([...inseparable, ...tasks])] : tasks);
  }

  async storeTogether(tasks: readonly EoTask[]): Promise<void> {
    for (const task of tasks) this.OnPersistCalled.triggerEvent(task);
    if (!this.Session.Started) return;
    const storing = this.storeItems(tasks);
    this.keepTogether(tasks);
    await storing;
  }

  /**
   * Stores the stop's tasks as the change is going to leave them, for what counts only once the device has it. Where
   * there is no room for them, nothing has happened.
   */
  async storeAhead(stop: EoConsolidatedTask, change: (stop: EoConsolidatedTask) => void): Promise<void> {
    if (!mayStore(this.Session)) return;
    const copy = stop.clone();
    change(copy);
    // If the app ends before the stop itself is changed, its next start has to send them.
    if (!stop.isFakeTask()) for (const task of copy.Tasks) markDirty(task.RM_StorePod, Date.now());
    await this.Session.DataStore.persistCollection(copy.Tasks);
    // One that had no row yet would get a second one.
    stop.Tasks.forEach((task, i) => {
      task.Id ||= copy.Tasks[i]?.Id ?? 0;
    });
  }

  /**
   * For a device without room: what the company has is as safe. Settles once it has confirmed the stop's tasks as the
   * change is going to leave them.
   */
  async sendAhead(stop: EoConsolidatedTask, change: (stop: EoConsolidatedTask) => void): Promise<void> {
    const link = serverLink(this.Session);
    if (!link.isOpen) throw new EndedError("The connection");
    const copy = stop.clone();
    change(copy);
    this.#isSendingAhead = true;
    try {
      const answers = Promise.all(copy.Tasks.map((task) => link.send(task.RM_StorePod)));
      const isTaken = (await within(confirmationMs, "Completing a stop", answers)).every(
        (answer) => answer?.IsSuccessfull,
      );
      if (!isTaken) throw new KVOError(`The server doesn't take the completion of task #${stop.TaskId}`);
    } finally {
      // Whoever waits for it changes the stop first.
      this.rescheduleTimer("GoOnSending", 0, () => {
        this.#isSendingAhead = false;
        this.__processDirtyObjects();
      });
    }
  }

  /** What the queue still has to tell of that stop would open it again in the office. */
  protected override get isComplete(): boolean {
    return !this.#isSendingAhead && super.isComplete;
  }

  /**
   * Stores tasks as the company has them by now. Where there is no room, their rows are from before: the next start of the
   * app would send those over what the company has. Without them its list brings the tasks back.
   */
  async storeSent(tasks: readonly EoTask[]): Promise<void> {
    for (const { RM_StorePod } of tasks) markDelivered(RM_StorePod, RM_StorePod.DirtySequence);
    try {
      await this.storeItems(tasks);
    } catch (error) {
      await this.Session.DataStore.deleteCollection([...tasks]);
      throw error;
    }
  }

  override processSentItem(
    message: QuorvaRetryableMsgDefinitionBase,
    dirtySequence: number,
    result: EoQVResult,
  ) {
    const task = message.Item as EoTask;
    // The server has the task only now, however long the driver was without a connection.
    if (result.IsSuccessfull) task.restartPendingTime();
    const isLatest = message.DirtySequence === dirtySequence;
    if (result.IsRefusal && isLatest && task.IsCompleted) keepAsCorrection(task);
    super.processSentItem(message, dirtySequence, result);
  }

  // From the server

  readonly #onAuthenticated = () => {
    this.#isUpToDate = false;
    this.rescheduleTimerInSession("GoOnWithoutNews", newsMs, this.#goOnSending);
    return requestTasksWhenReady(this);
  };

  readonly #goOnSending = () => {
    this.#isUpToDate = true;
    this.__processDirtyObjects();
  };

  /** Something that opens a task is still to be sent. */
  get waitsForList(): boolean {
    return this.Items.some((task) => task.RM_StorePod.IsDirty && !task.IsCompleted);
  }

  /**
   * The office may have completed a stop while its driver had no line. It must not hear then that he has started it
   * before: what opens a task waits for his list, and for the device, which alone has what he had finished there.
   */
  protected override delayOf({ Item }: QuorvaRetryableMsgDefinitionBase): Delay | undefined {
    const task = Item as EoTask;
    if (task.IsCompleted) return undefined;
    if (!this.Items.includes(task)) return "driver";
    // A full phone keeps nobody from logging off: the company still has what he had finished.
    if (task.Storage.IsReopened && this.unstored.has(task))
      return this.Session.LogoffPending && this.unstored.hasRefused ? "driver" : "soon";
    return this.#isUpToDate ? undefined : "soon";
  }

  waitForRequiredData(): Promise<void> {
    return waitForRequiredData(this.Session, this);
  }

  readonly #onNewTasks = async (answer: EoQVResponseTasks) => {
    this.cancelTimer("mergeTasksLater");
    if (!(await this.sessionIsReady())) return;
    try {
      // Beside rows that are not loaded each task of the office's list would stand a second time.
      await this.completeList();
    } catch {
      // The store reports its failure.
      this.rescheduleTimerInSession("mergeTasksLater", mergeAgainMs, () => this.#onNewTasks(answer));
      return;
    }
    await this.processChangedTasks(answer);
    this.#goOnSending();
  };

  async processChangedTasks(answer: EoQVResponseTasks): Promise<void> {
    const { State, Quorva } = this.Session;
    if (!EoQVResponseTasks.accepts(answer)) return;
    const merged = mergeTasks(this.Items, answer, mergeRulesOf(this.Session));
    if (!merged.changed) return;
    this.replaceCollection(merged.tasks);
    this.#announce(merged);
    const isStored = await this.#store(merged);
    if (State.IsOver) return;
    if (isStored) Quorva.confirmServerPackage(answer);
    this.OnTasksChanged.triggerEvent(this.Items, true);
    // His stops are made of the new list by now.
    const { completedByOthers } = merged;
    if (completedByOthers.length) this.OnTasksCompletedByOthers.triggerEvent(completedByOthers);
  }

  #announce({ updates, missing }: MergedTasks) {
    for (const { task, isNew, visibleChanges } of updates) {
      if (isNew) this.OnTaskAdded.triggerEvent(task);
      else this.OnTaskChanged.triggerEvent(task, false, visibleChanges);
    }
    for (const task of missing) this.OnTaskDeleted.triggerEvent(task);
  }

  /** A full phone shows the new list all the same; what it has no room for is stored later. */
  async #store({ withdrawn }: MergedTasks): Promise<boolean> {
    const stores = await Promise.allSettled([
      // By name: storing a list that has become empty leaves their rows for the next login.
      this.deleteItems(withdrawn),
      this.persistSessionData(),
      this.Session.CompanySettings.persistSessionData(),
    ]);
    return stores.every(({ status }) => status === "fulfilled");
  }

  readonly #onNotifyTaskCompletionProcessed = async (taskId: number) => {
    const task = this.byTaskId(taskId);
    if (!task) return;
    task.MomentSendTaskCompletion = 0;
    this.debugLogText(
      "DataCommunications",
      LogLevel.Normal,
      `Received NotifyTaskCompletion for task #${taskId}`,
    );
    await this.storeItems([task]);
  };

  readonly #onNotifyGoodsChanged = async (notice: EoQVNotifyGoodsChanged) => {
    if (!notice.Goods) return;
    // The stop on which the driver works comes first.
    const tasks = new Set([...(this.Session.ConsolidatedTasks.Current?.Tasks ?? []), ...this.Items]);
    const stores = [...tasks].map(async (task) => {
      const visibleChanges = mergeChangedGoods(task, notice.Changes);
      if (!visibleChanges) return;
      await orLater(task.persist());
      this.OnTaskChanged.triggerEvent(task, false, visibleChanges);
    });
    this.Session.Quorva.confirmServerPackage(notice);
    await Promise.all(stores);
  };

  // From the device

  readonly #onTraceAdded = async ({ TaskId, GoodId, TraceTypeId }: EoTrace) => {
    if (!this.Session.ConsolidatedTasks.Current || !TaskId || TaskId < 0 || !GoodId) return;
    const task = this.byTaskId(TaskId);
    if (!task || !takeOverScannedPackaging(task, GoodId, TraceTypeId === this.#deliveredTraceTypeId(task)))
      return;
    await orLater(task.persist(false));
    // The driver's own change is no news to him, and mustn't hush up what the office changes meanwhile.
    this.OnTaskChanged.triggerEvent(task, false, []);
  };

  #deliveredTraceTypeId({ Details: { TaskTypeIdEx } }: EoTask): number {
    const { FeatureFlags, CompanySettings } = this.Session;
    const extended = extendedTraceTypes(FeatureFlags.extendedTraceTypesPerTaskType, TaskTypeIdEx);
    return extended ? extended.standard : CompanySettings.Item.TraceTypeIdBring;
  }

  /** Gives the company's settings to tasks that have none of their own. */
  checkAllTaskSettings() {
    const settings = this.Session.CompanySettings.Item;
    const completed = this.Items.filter((task) => createTaskSettingsIfNeeded(task.Details, settings));
    if (completed.length) this.OnTasksChanged.triggerEvent(this.Items, false);
  }
}
