import type { EoConsolidatedTask } from "../../lib/library/tasks/EoConsolidatedTask";
import { kvoUILib } from "../kvoUILib";
import type { TextGroup } from "./UIControllerBase";
import { UIPageBase } from "./UIPageBase";

/** The base of the pages that show the current stop. They follow it, and make room when it is gone. */
export abstract class UITaskPageBase<Group extends TextGroup = TextGroup> extends UIPageBase<Group> {
  #task: EoConsolidatedTask | null = null;

  override async initialize(): Promise<void> {
    const { OnCurrentTaskAssignmentChanged, OnCurrentTaskChanged } = this.Session.ConsolidatedTasks;
    OnCurrentTaskAssignmentChanged.subscribeToEvent(this, (_userInitiated, hasVisibleChanges = true) =>
      this.#followCurrentTask(hasVisibleChanges),
    );
    OnCurrentTaskChanged.subscribeToEvent(this, (_task, visibleChanges) => {
      if (this.Showing) this.#followCurrentTask(visibleChanges.length > 0);
    });
    await super.initialize();
  }

  /** The stop that the page works on. */
  Task(): EoConsolidatedTask | null {
    return this.#task;
  }

  /** Stores what the driver has entered but not yet confirmed. */
  persistData() {
    this.OnPersistData();
  }

  OnPersistData() {}

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    if (!this.#canShow()) {
      kvoUILib.CurrentPage = "tasks";
      return false;
    }
    this.#task = this.#currentTask;
    return true;
  }

  /** Pages that clean up for themselves don't call this. */
  override cleanupPage() {
    if (!this.#currentTask) kvoUILib.CurrentPage = "tasks";
  }

  #followCurrentTask(hasVisibleChanges: boolean) {
    this.#task = this.#currentTask;
    if (!this.Showing) return;
    if (!this.#task) kvoUILib.CurrentPage = "tasks";
    else if (!this.#canShow()) kvoUILib.CurrentPage = "taskDetails";
    else this.redraw(hasVisibleChanges);
  }

  get #currentTask(): EoConsolidatedTask | null {
    return this.Session.ConsolidatedTasks.Current ?? null;
  }

  #canShow(): boolean {
    const task = this.#currentTask;
    return task !== null && (task.IsStarted || this.declaration.ofStop !== "started");
  }
}
