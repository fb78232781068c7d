import type { CompanyBasedQVRetryableEntity } from "../../../base/CompanyBasedQVRetryableEntity";
import { DeviceFullError, KVOError } from "../../../base/KVOError";
import { orLater } from "../../../base/UnstoredRecords";
import { isoDateToUnixTimestamp, unixTimestampToISODate } from "../../../helpers/dates";
import { noActivity } from "../../activityEngine/Period";
import { TaskTypesIdEx } from "../../lookupTables/TaskTypesIdEx";
import { whenSettingsChange } from "../../session/companySettings/whenSettingsChange";
import { SessionOperationMode } from "../../session/SessionOperationMode";
import type { EoTask } from "../records/EoTask";
import { ConsolidatedTasksBuilder } from "./ConsolidatedTasksBuilder";
import { checkConsolidatedTaskCompletionStorage, completeStop } from "./completeStop";
import { findCompletionPosition } from "./completionPosition";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import { acceptStop, type Leaving, leaveStop, startStop } from "./stopSteps";

/** Carries the driver's stops through his work, from accepting to completing them. */
export class ConsolidatedTasksController extends ConsolidatedTasksBuilder {
  /** Settles when the stop that was completed last is done, or stays open. */
  #completion: Promise<void> = Promise.resolve();

  override async initialize(): Promise<void> {
    await super.initialize();
    const { Tasks, Rides, OnStopRequested, ActivityEngine } = this.Session;
    Tasks.OnTaskChanged.subscribeToEvent(this, this.#onTaskChanged);
    Tasks.OnTasksChanged.subscribeToEvent(this, (tasks, received) =>
      this.processChangedTasks(tasks, received),
    );
    Rides.OnStopped.subscribeToEvent(this, () => this.workplace.forget());
    OnStopRequested.subscribeToEvent(this, () => this.workplace.forget());
    Tasks.OnPersistCalled.subscribeToEvent(this, this.#onPersistCalled);
    whenSettingsChange(this.Session, ["ConsolidateTasks", "TaskConsolidationFields"], this, () =>
      this.consolidateTasks(false, false),
    );
    ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(this, this.#onCurrentActivityChanged);
  }

  // The stops follow from the task list, which is loaded and stored by itself.
  override async loadSessionData(): Promise<void> {}
  override async loadSessionTutorialData(): Promise<void> {}

  override persistSessionData(): Promise<void> {
    return this.Session.Tasks.persistSessionData();
  }

  override get Current(): EoConsolidatedTask | null {
    return super.Current;
  }

  override set Current(stop: EoConsolidatedTask | null | undefined) {
    const { User } = this.Session;
    const isSame = stop ? stop.containsTaskById(User.Item.CurrentTaskId) : !this.Current;
    if (isSame) return;
    User.setCurrentTaskId(stop?.TaskId ?? 0);
    this.inBackground(User.persistSessionData());
    this.OnCurrentTaskAssignmentChanged.triggerEvent(true);
  }

  /** The stop at which the driver looks, unless it has gone. */
  checkAndGetCurrentConsolidatedTask(): EoConsolidatedTask | null {
    this.checkCurrentTaskAssignment(true);
    return this.byTaskId(this.Session.User.Item.CurrentTaskId);
  }

  async acceptConsolidatedTask(taskId: number): Promise<EoConsolidatedTask> {
    this.#requireWork();
    const stop = this.byTaskId(taskId);
    if (!stop) throw new KVOError(`Consolidated task #${taskId} is not found`);
    this.log(`User accepts consolidated task #${taskId}`);
    const wasStarted = stop.IsStarted;
    if (acceptStop(stop)) this.#sendChanged(stop);
    this.OnTaskAccepted.triggerEvent(stop, wasStarted);
    this.Current = stop;
    return stop;
  }

  canStartConsolidatedTask(taskId: number, noAcceptanceCheck = false): boolean {
    const { Started, LogoffPending, OperationMode, CompanySettings } = this.Session;
    const stop = this.byTaskId(taskId);
    if (!Started || LogoffPending || OperationMode !== SessionOperationMode.Normal || !stop) return false;
    if (stop.IsCompleted) return true;
    if (!noAcceptanceCheck && !stop.IsAccepted) return false;
    return CompanySettings.Item.MandatoryTaskOrder
      ? this.isFirstUncompletedTask(stop, true)
      : !this.hasUnfinishedDepotLoadScanning(stop.RideId);
  }

  /** `setStartTime`: also where the stop has begun already. */
  async startCurrentConsolidatedTask(setStartTime: boolean): Promise<EoConsolidatedTask> {
    this.#requireWork();
    const stop = this.checkAndGetCurrentConsolidatedTask();
    if (!stop?.IsAccepted) throw new KVOError("Task is not accepted yet");
    this.log(`User starts consolidated task #${stop.TaskId}`);
    this.#requireTurn(stop);
    if (startStop(stop, setStartTime, Date.now())) this.#sendChanged(stop);
    else this.inBackground(this.persistSessionData());
    this.inBackground(this.workplace.enter(stop));
    this.updateActiveTaskCount(true);
    this.OnTaskStarted.triggerEvent(stop);
    return stop;
  }

  #requireTurn(stop: EoConsolidatedTask) {
    const { MandatoryTaskOrder } = this.Session.CompanySettings.Item;
    const isFirst = this.isFirstUncompletedTask(stop, false) || this.isFirstUncompletedTask(stop, true);
    if (MandatoryTaskOrder && !stop.IsCompleted && !isFirst) {
      throw new KVOError(`Task #${stop.TaskId} can not be started due to a mandatory task order`);
    }
    const isScanning = stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning;
    if (!isScanning && this.hasUnfinishedDepotLoadScanning(stop.RideId)) {
      throw new KVOError(`Task #${stop.TaskId} can not be started due to unfinished depot load scanning`);
    }
  }

  declineCurrentStartedTask(): Promise<void> {
    return this.#leave(this.checkAndGetCurrentConsolidatedTask(), "turnsAway");
  }

  declineStartedTaskWithId(taskId: number): Promise<void> {
    return this.#leave(this.byTaskId(taskId), "turnsAway");
  }

  /**
   * The driver works at none of his stops any more, or only at this one, whichever he had started and looks at. A break
   * or a rest goes on until he drives off, unless he leaves that as well.
   */
  async leaveStops(except?: EoConsolidatedTask | null, leavesBreak = false): Promise<void> {
    const { CurrentStarted } = this;
    const mayGoOn = (stop: EoConsolidatedTask) =>
      stop === except || (stop.isSimpleTask() && !(leavesBreak && stop === CurrentStarted));
    const left = this.Items.filter((stop) => !mayGoOn(stop));
    await Promise.all(left.map((stop) => this.#leave(stop, "turnsAway")));
  }

  /** For a stop that the office has completed while he worked there: he drops what he has entered since. */
  leaveStopToCompany(taskId: number): Promise<void> {
    return this.#leave(this.byTaskId(taskId), "discards");
  }

  async #leave(stop: EoConsolidatedTask | null, how: Leaving): Promise<void> {
    if (!stop?.IsStarted || this.completing.has(stop.FirstTask)) return;
    const { State } = this.Session;
    const hasCompleted = leaveStop(stop, how);
    // First, or the orders that are still open would go on as his stop.
    const isForgotten = this.workplace.settle();
    if (hasCompleted) this.processChangedTasks(this.Session.Tasks.Items, false);
    // He leaves it also on a full phone, which stores it later.
    await orLater(Promise.all([isForgotten, this.persistAndSendConsolidatedTask(stop)]));
    if (this.Session.State !== State || stop.GoesOn) return;
    this.OnTaskCancelled.triggerEvent(this.byTaskId(stop.TaskId) ?? stop);
  }

  /** Settles when the device has it, or the company: until then the stop counts as started. */
  async completeCurrentConsolidatedTask(): Promise<void> {
    this.#requireWork();
    const stop = this.checkAndGetCurrentConsolidatedTask();
    if (!stop?.IsStarted || this.completing.size) throw new KVOError("Task is not accepted or started yet");
    this.log(`User completes consolidated task #${stop.TaskId}`);
    await this.#complete(stop);
  }

  /**
   * Whoever drives has ended his breaks and rests, also one that he began before he looked at another stop or logged
   * off. Gives those that have ended. A break that begins later than `begunBy` he may have reached with that drive.
   */
  async endBreaks(moment: number, begunBy = moment): Promise<EoConsolidatedTask[]> {
    const { State } = this.Session;
    const ended: EoConsolidatedTask[] = [];
    for (const { TaskId } of this.Items.filter((stop) => hasBegunBreak(stop, begunBy))) {
      // The phone may still look for the place of a stop that he completed just before.
      while (this.completing.size) await this.#completion;
      const stop = State.IsOver ? null : this.byTaskId(TaskId);
      if (!stop || !hasBegunBreak(stop, begunBy)) continue;
      this.#requireWork();
      stop.Storage.Completion.DateTimeEnd = unixTimestampToISODate(moment);
      await this.#complete(stop);
      ended.push(stop);
    }
    return ended;
  }

  #complete(stop: EoConsolidatedTask): Promise<void> {
    const completion = this.#completeAlone(stop);
    this.#completion = completion.catch(() => {});
    return completion;
  }

  async #completeAlone(stop: EoConsolidatedTask): Promise<void> {
    const now = Date.now();
    this.#requireSoundCopies(stop);
    const { State } = this.Session;
    this.completing = new Set(stop.Tasks);
    let isAtCompany = false;
    try {
      const position = await findCompletionPosition(this.Session, this);
      const complete = (one: EoConsolidatedTask) => completeStop(one, { now, position });
      isAtCompany = await this.#secure(stop, complete);
      // The next driver is logged in by now; this one's queue sends it when he comes back.
      if (this.Session.State !== State) return;
      complete(stop);
    } finally {
      this.completing = new Set();
    }
    const { Tasks } = this.Session;
    this.inBackground(isAtCompany ? Tasks.storeSent(stop.Tasks) : this.persistAndSendConsolidatedTask(stop));
    this.announceTasksSoon();
    await this.#leaveCompleted(stop);
  }

  /**
   * What is completed must still be so after a restart. Where the device has no room for it, the company has to confirm
   * it; answers whether that was needed.
   */
  async #secure(stop: EoConsolidatedTask, complete: (one: EoConsolidatedTask) => void): Promise<boolean> {
    const { Tasks } = this.Session;
    try {
      await Tasks.storeAhead(stop, complete);
      return false;
    } catch (error) {
      if (!(error instanceof DeviceFullError)) throw error;
      // Nobody else knows of the scanning at the depot, and nothing is lost when it has to be done again.
      if (stop.isFakeTask()) return false;
      await Tasks.sendAhead(stop, complete).catch((reason) => {
        this.log(`Completing a stop without room on the device: ${reason}`);
        throw error;
      });
      return true;
    }
  }

  #requireSoundCopies(stop: EoConsolidatedTask) {
    const { Packing } = this.Session;
    // Until the company's list is here nobody knows what it lacks.
    const isListHere = Number.isFinite(Packing.Item.Sequence);
    checkConsolidatedTaskCompletionStorage(
      stop,
      (id) => !isListHere || Packing.HasPackagingInPackingList(id),
    );
  }

  async #leaveCompleted(stop: EoConsolidatedTask): Promise<void> {
    const { User, Rides } = this.Session;
    if (stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning) {
      const remembered = Rides.setDepotLoadScanningFinishedForRideId(stop.RideId);
      // The stop is done all the same.
      await remembered.catch((error) => this.debugLogException("DataStorage", error, "depot load scanning"));
    }
    // He may have turned to another one while the phone was looking for its position.
    const wasCurrent = stop.containsTaskById(User.Item.CurrentTaskId);
    this.inBackground(this.workplace.settle());
    if (wasCurrent) {
      User.setCurrentTaskId(0);
      this.inBackground(User.persistSessionData());
    }
    this.OnTaskCompleted.triggerEvent(stop);
    if (wasCurrent) this.OnCurrentTaskAssignmentChanged.triggerEvent(true);
    this.updateActiveTaskCount(true);
  }

  /** Stores the stop's tasks and queues them for the server, which doesn't know those that the app made itself. */
  async persistAndSendConsolidatedTask(stop: EoConsolidatedTask): Promise<EoConsolidatedTask> {
    const { Tasks } = this.Session;
    if (stop.isFakeTask()) await Tasks.persistSessionData();
    else await Tasks.persistAndSendToQuorva(stop.Tasks);
    return stop;
  }

  #sendChanged(stop: EoConsolidatedTask) {
    for (const task of stop.Tasks) this.Session.Tasks.OnTaskChanged.triggerEvent(task, true, []);
    this.inBackground(this.persistAndSendConsolidatedTask(stop));
    this.announceTasksSoon();
  }

  #requireWork() {
    const { Started, OperationMode } = this.Session;
    if (!Started) throw new KVOError("No session active");
    if (OperationMode !== SessionOperationMode.Normal) {
      throw new KVOError("Can not accept task when in view planning only mode");
    }
  }

  readonly #onTaskChanged = (task: EoTask, userInitiated: boolean, visibleChanges: string[]) => {
    if (!userInitiated && this.Current?.containsTaskById(task.TaskId)) {
      this.announceCurrentTaskSoon(visibleChanges);
    }
  };

  /** Several tasks of a stop are often stored together. */
  readonly #onPersistCalled = (task: CompanyBasedQVRetryableEntity) => {
    const stop = this.byTaskId((task as EoTask).TaskId);
    if (!stop) return;
    this.rescheduleTimerInSession(`persistcalled_${stop.TaskId}`, 100, () =>
      this.OnConsolidatedTaskPersistCalled.triggerEvent(stop),
    );
  };

  /** Whoever turns to another activity has left the stop, unless he did before he began there. */
  readonly #onCurrentActivityChanged = (activityId: number, _isExplicit: boolean, moment: number) => {
    const stop = this.Current;
    if (!stop?.IsStarted || !stop.TaskTypeIdEx) return;
    // His rest goes on when his shift ends.
    if (activityId === noActivity && stop.isSimpleTask()) return;
    if (moment < isoDateToUnixTimestamp(stop.FirstTask.Details.Completion.DateTimeBegin)) return;
    const ofStop = this.Session.TaskTypes.LookupActivityIdByTaskTypeIdEx(stop.TaskTypeIdEx);
    if (ofStop > 0 && ofStop !== activityId) this.inBackground(this.declineCurrentStartedTask());
  };
}

function hasBegunBreak({ FirstTask, IsStarted }: EoConsolidatedTask, moment: number): boolean {
  const begin = isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeBegin);
  return FirstTask.isSimpleTask() && IsStarted && begin <= moment;
}
