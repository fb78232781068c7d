import type { EoConsolidatedTask } from "../../lib/library/tasks/stops/EoConsolidatedTask";
import { kvoUILib } from "../kvoUILib";
import type { TextGroup } from "./UIControllerBase";
import { UIPageBase } from "./UIPageBase";

/** The base of the pages that show the current stop. They follow it, and make room when it is gone. */
export abstract class UITaskPageBase<Group extends TextGroup = TextGroup> extends UIPageBase<Group> {
  override async initialize(): Promise<void> {
    const { OnCurrentTaskAssignmentChanged, OnCurrentTaskChanged } = this.Session.ConsolidatedTasks;
    OnCurrentTaskAssignmentChanged.subscribeToEvent(this, () => this.beginAtTop());
    this.onAny([OnCurrentTaskAssignmentChanged, OnCurrentTaskChanged], () => this.#followCurrentTask());
    await super.initialize();
  }

  /** The stop that the page works on. */
  Task(): EoConsolidatedTask | null {
    return this.Session.ConsolidatedTasks.Current ?? null;
  }

  /** Stores what the driver has entered but not yet confirmed. */
  persistData() {
    this.OnPersistData();
  }

  OnPersistData() {}

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    if (this.#canShow()) return true;
    kvoUILib.CurrentPage = "tasks";
    return false;
  }

  #followCurrentTask() {
    if (!this.Showing) return;
    if (!this.Task()) kvoUILib.CurrentPage = "tasks";
    else if (!this.#canShow()) kvoUILib.CurrentPage = "taskDetails";
    else this.redraw();
  }

  #canShow(): boolean {
    const task = this.Task();
    return task !== null && (task.IsStarted || this.declaration.ofStop !== "started");
  }
}
