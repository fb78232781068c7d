import * as events from "../EventTypes";
import type { DriversTasks } from "../entries/stopHeir";
import type { EoTask } from "../records/EoTask";
import { ConsolidatedTasksReader } from "./ConsolidatedTasksReader";
import { consolidateTasks } from "./consolidateTasks";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";
import { Workplace } from "./Workplace";

/** Rebuilds the stops whenever the task list has changed, and tells everybody what that means for the driver. */
export abstract class ConsolidatedTasksBuilder extends ConsolidatedTasksReader {
  readonly OnCurrentTaskAssignmentChanged = new events.OnCurrentTaskAssignmentChangedEvent(this, this);
  readonly OnTaskAccepted = new events.OnConsolidatedTaskAcceptedEvent(this, this);
  readonly OnTaskStarted = new events.OnConsolidatedTaskStartedEvent(this, this);
  readonly OnCurrentTaskChanged = new events.OnCurrentTaskChangedEvent(this, this);
  readonly OnTaskDeleted = new events.OnConsolidatedTaskDeletedEvent(this, this);
  readonly OnTaskCancelled = new events.OnConsolidatedTaskCancelledEvent(this, this);
  readonly OnTaskCompleted = new events.OnConsolidatedTaskCompletedEvent(this, this);
  readonly OnTasksChanged = new events.OnConsolidatedTasksChangedEvent(this, this);
  readonly OnNrOfActiveTasksChanged = new events.OnNrOfActiveTasksChangedEvent(this, this);
  readonly OnConsolidatedTaskPersistCalled = new events.OnConsolidatedTaskPersistCalledEvent(this, this);

  protected readonly workplace = new Workplace(this.Session, this);
  /** The tasks of the stop that is being completed. */
  protected completing: ReadonlySet<EoTask> = new Set();
  #countActive = 0;
  #visibleChanges: string[] = [];

  /** How many stops are not completed. */
  get CountActive(): number {
    return this.#countActive;
  }

  override async clearSession(): Promise<void> {
    this.cancelTimer("FireTasksChangedEvent");
    this.cancelTimer("FireCurrentTaskChangedEvent");
    await super.clearSession();
    this.#countActive = 0;
    this.#visibleChanges = [];
  }

  processChangedTasks(_tasks: readonly EoTask[], receivedFromQuorva: boolean) {
    this.consolidateTasks(false, receivedFromQuorva);
    this.announceTasksSoon();
    this.checkCurrentTaskAssignment(false);
  }

  consolidateTasks(userInitiated: boolean, receivedFromQuorva: boolean) {
    const { Tasks, User, CompanySettings } = this.Session;
    const { Current, CurrentStarted } = this;
    const { stops, drivers, changed, unsent } = consolidateTasks(Tasks.Items, this.Items, {
      settings: CompanySettings.Item,
      startedTaskId: User.Item.StartedTaskId,
      currentTaskId: User.Item.CurrentTaskId,
      completing: this.completing,
    });
    const former = this.replaceCollection(stops);
    if (unsent.length) this.inBackground(Tasks.persistAndSendToQuorva(unsent));
    else if (changed.length) this.inBackground(Tasks.persistSessionData());
    Tasks.keepTogether(changed);
    this.#followDriver(drivers);

    this.#announceDeleted(former);
    if (hasOtherOrders(Current, this.Current)) this.announceCurrentTaskSoon(["subTaskCount"]);
    if (CurrentStarted !== Current) this.#announceOrdersOfStarted(CurrentStarted);
    this.updateActiveTaskCount(userInitiated);
    this.OnTasksChanged.triggerEvent(this.Items, receivedFromQuorva);
  }

  /** The driver's record names his stops by the tasks that stand first in them now. */
  #followDriver({ started, current }: DriversTasks) {
    const { User } = this.Session;
    const { CurrentTaskId } = User.Item;
    const currentStop = current && this.byTaskId(current.TaskId);
    const startedStop = started && this.byTaskId(started.TaskId);
    // One that has gone is forgotten only once everybody has heard of that.
    if (startedStop) this.inBackground(this.workplace.settle(startedStop));
    if (!currentStop || currentStop.TaskId === CurrentTaskId) return;
    User.setCurrentTaskId(currentStop.TaskId);
    this.inBackground(User.persistSessionData());
  }

  /** He has to know of them also while he looks at another stop. */
  #announceOrdersOfStarted(before: EoConsolidatedTask | null) {
    const { CurrentStarted, Session } = this;
    if (!CurrentStarted || !hasOtherOrders(before, CurrentStarted)) return;
    Session.Tasks.OnTaskChanged.triggerEvent(CurrentStarted.FirstTask, false, ["subTaskCount"]);
  }

  #announceDeleted(former: readonly EoConsolidatedTask[]) {
    const listed = new Set(this.Items.flatMap((stop) => stop.Tasks.map((task) => task.TaskId)));
    for (const stop of former) if (!listed.has(stop.TaskId)) this.OnTaskDeleted.triggerEvent(stop);
  }

  updateActiveTaskCount(userInitiated: boolean) {
    const count = this.Items.filter((stop) => !stop.IsCompleted).length;
    if (count === this.#countActive) return;
    this.#countActive = count;
    this.OnNrOfActiveTasksChanged.triggerEvent(count, userInitiated);
  }

  /** The driver neither looks at a stop that the office has withdrawn nor works there. */
  checkCurrentTaskAssignment(userInitiated: boolean) {
    const { User } = this.Session;
    const { CurrentTaskId } = User.Item;
    this.inBackground(this.workplace.settle());
    // Until the stops are made again the others stand beside what was withdrawn.
    const isThere = this.byTaskId(CurrentTaskId)?.Tasks.some((task) => !task.IsDeleted);
    if (CurrentTaskId === 0 || isThere) return;
    User.setCurrentTaskId(0);
    const stored = User.persistSessionData();
    this.inBackground(stored.finally(() => this.OnCurrentTaskAssignmentChanged.triggerEvent(userInitiated)));
  }

  protected announceTasksSoon() {
    this.rescheduleTimerInSession("FireTasksChangedEvent", 1000, () => {
      this.OnTasksChanged.triggerEvent(this.Items, false);
      this.log("Consolidated tasks changed");
    });
  }

  /** Of several changes in a row the last counts, but one that he can't see doesn't hush up what he must know. */
  protected announceCurrentTaskSoon(visibleChanges: string[]) {
    if (visibleChanges.length) this.#visibleChanges = visibleChanges;
    this.rescheduleTimerInSession("FireCurrentTaskChangedEvent", 500, () => {
      const changes = this.#visibleChanges;
      this.#visibleChanges = [];
      if (this.Current) this.OnCurrentTaskChanged.triggerEvent(this.Current, changes);
    });
  }
}

/** The office has put orders to the stop, or taken some away. Of those that it has completed the driver hears otherwise. */
const hasOtherOrders = (before: EoConsolidatedTask | null, now: EoConsolidatedTask | null) =>
  before !== null &&
  now !== null &&
  before.Tasks.filter(({ IsCompleted }) => IsCompleted === now.IsCompleted).length !== now.TaskCount;
