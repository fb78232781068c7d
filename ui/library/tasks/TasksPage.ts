/*
 * Keeps the driver's list in step with the session and turns his taps into work. Drawing reads
 * fresh rows, renders them and picks the selected stop, which in turn marks each row as filtered
 * or selected and says why nothing is left to see. The filter and the box for old stops skip the
 * drawing and only mark. All this rests on the rows and the set of filtered ones, which must
 * belong to the elements on the page. Taps go the other way: one listener on the list finds what
 * was hit and hands it to the ride flow or opens the stop.
 */
import { KVOError } from "../../../lib/base/KVOError";
import { canUseCameraForBarcodes } from "../../../lib/helpers/platform";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { keepPlace } from "../../helpers/keepPlace";
import { kvoUILib } from "../../kvoUILib";
import { isReview } from "../task/workflow/stopReader";
import { FilterField } from "./FilterField";
import { rowsWithout } from "./listFilter";
import { RideFlow } from "./RideFlow";
import { readRows } from "./readRows";
import { type Row, taskList } from "./taskListView";

/** The driver's day: his stops under their rides. */
export class TasksPage extends UIPageBase<"TasksPage"> {
  readonly #rides = new RideFlow(this);
  readonly #filter = new FilterField(this, () => this.#applyFilter());
  /**
   * In the order of the list's elements, since marking pairs the two by index.
   */
  #rows: readonly Row[] = [];
  /**
   * Holds rows by identity, so it has to be worked out again whenever the rows are replaced.
   */
  #filtered: ReadonlySet<Row> = new Set();
  /** By a task of it: the stop itself lives only until the list changes. */
  #selectedTaskId = 0;

  override async initialize(): Promise<void> {
    this.#followSession();
    this.#followTaps();
    this.#filter.listen();
    // Only the driver's own change is saved. Ticking the box from code raises no change event, so
    // the reset at the end of a session doesn't touch what he has set.
    $("#cbHideOldTasks").on("change", () => {
      this.#mark();
      this.inBackground(this.Session.User.setUserSetting("HideOldTasksChecked", this.HideOldTasks));
    });
    await super.initialize();
  }

  #followSession() {
    const { Activities, ConsolidatedTasks: stops, Quorva, Rides, RidesList, Tasks } = this.Session;
    const { OnOperationModeChanged, OnSessionDataLoaded, OnStopped } = this.Session;
    const rebuild = () => this.redraw();
    // The header comes first: it may tick the box for old stops, which decides what the list
    // shows.
    const begin = () => {
      this.#setUpHeader();
      rebuild();
    };
    this.onAny([OnSessionDataLoaded, Activities.OnChanged], begin);
    this.whenSettingsChange(["HideTasksCompletedAlways", "RegistrationModuleTrackingEnabled"], begin);
    this.whenSettingsChange(["HideTasksInMinutes", "MandatoryTaskOrder", "ConsolidateTasks"], rebuild);
    this.whenSettingsChange(["TasklistFormat", "EnableTraceTypeDepotLoad"], rebuild);
    this.onAny([stops.OnTasksChanged, stops.OnTaskStarted, stops.OnTaskCancelled], rebuild);
    this.onAny([Rides.OnUpdated, RidesList.OnChanged, OnOperationModeChanged], rebuild);
    this.onAny([Quorva.OnTasksChanged, Quorva.OnConnectionFailure], () => {
      if (this.Showing) this.#sayWhyEmpty();
    });
    Tasks.OnTaskChanged.subscribeToEvent(this, (_task, _userInitiated, visibleChanges) => {
      if (visibleChanges.length) rebuild();
    });
    this.onAny([stops.OnTaskDeleted, stops.OnCurrentTaskAssignmentChanged], () => {
      if (this.Showing) this.selectActiveTask();
    });
    stops.OnTaskCompleted.subscribeToEvent(this, (stop) =>
      this.#attempt(this.#rides.startAfterScanning(stop)),
    );
    // Emptying the rows drops the selection as well, since the selected stop is no longer among
    // them. The box has to be cleared here because the header can only tick it.
    OnStopped.subscribeToEvent(this, () => {
      this.#show([]);
      // What the last driver looked for, and didn't want to see, would hide the next one's plan.
      this.#filter.activateFilter("");
      this.HideOldTasks = false;
      this.beginAtTop();
    });
  }

  /** The rows come and go; what reacts to taps on them stays. */
  #followTaps() {
    // Tried in this order, and the first selector that matches the tapped element or one around it
    // wins. The last one takes the stop's id from the element and ignores the ride's.
    const reactions: Record<string, (rideId: number, button: HTMLElement) => unknown> = {
      ".startRideButton": (rideId) => this.#rides.startTapped(rideId),
      ".endRideButton": (rideId) => this.#rides.endTapped(rideId),
      ".navigateStartRideButton": (rideId) => this.#rides.navigate(rideId, "AddressStart"),
      ".navigateEndRideButton": (rideId) => this.#rides.navigate(rideId, "AddressEnd"),
      ".rideInfoButton": (rideId) => this.#rides.DisplayRideNotes(rideId),
      ".taskContent": (_rideId, { dataset }) => this.#open(Number(dataset.taskId)),
    };
    $("#taskList").on("vtap", (tap) => {
      this.__preventDefault(tap);
      // Another finger was faster, and has opened a stop.
      if (!this.Showing) return;
      for (const [selector, react] of Object.entries(reactions)) {
        const button = (tap.target as Element).closest<HTMLElement>(selector);
        if (button) return this.#attempt(react(Number(button.dataset.rideId), button));
      }
      return;
    });
  }

  async #attempt(work: unknown): Promise<void> {
    try {
      await work;
    } catch (error) {
      this.debugLogException("CodeFramework", error, "what the driver tapped on his list");
    }
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#filter.setHint(this.Txt.TaskFilterCaption);
    this.generateTasksList();
    return true;
  }

  // The list

  /** Brings the list in step with the driver's stops and rides. */
  generateTasksList() {
    this.#show(readRows(this.Session));
  }

  /**
   * The rows and the filtered set have to be in place before the drawing, because picking the
   * selected stop afterwards reads both. That happens inside the callback of keepPlace, as marking
   * hides rows and so moves the others too.
   */
  #show(rows: readonly Row[]) {
    this.#rows = rows;
    this.#filtered = rowsWithout(rows, this.#filter.text);
    const [region, list] = $("#tasksScroll, #taskList").all as [HTMLElement, HTMLElement];
    keepPlace(region, list.children, () => {
      $(list).render(taskList(rows));
      this.selectActiveTask();
    });
  }

  /**
   * Filter and selection are classes of the rows that are there already: nothing is drawn again, and a long list follows
   * the filter letter by letter.
   */
  #mark() {
    const [list] = $("#taskList").toggleClass("hideOldTasks", this.HideOldTasks);
    const selected = this.SelectedTask;
    for (const [i, row] of this.#rows.entries()) {
      // A toggle with a given value writes nothing when the class is already right, so rows that
      // stay the same aren't touched.
      const classes = list?.children[i]?.classList;
      classes?.toggle("filtered", this.#filtered.has(row));
      classes?.toggle("ui-btn-active", row.type === "stop" && row.stop === selected);
    }
    this.#sayWhyEmpty();
  }

  #sayWhyEmpty() {
    $("#elNoTasks").toggleClass("hidden", !this.isTaskListEmpty());
    $("#elNoTasks > i")
      .toggleClass("fa-hourglass-half", this.#isListOnItsWay)
      .toggleClass("fa-exclamation", !this.#isListOnItsWay);
    $("#elNoTasks > span").render(this.#whyEmpty);
  }

  /**
   * Looks for a stop instead of counting rows, as a running ride without stops still has a row to
   * end it.
   */
  get #isListOnItsWay(): boolean {
    const { AwaitsTaskList, IsConnected } = this.Session.Quorva;
    return AwaitsTaskList && IsConnected && !this.#rows.some((row) => row.type === "stop");
  }

  /** Shows the stops that have to do with what was scanned. */
  lookFor(barcode: Barcode) {
    kvoUILib.CurrentPage = "tasks";
    if (this.Showing) this.#filter.checkScannedBarcodeFilter(barcode);
  }

  #applyFilter() {
    this.#filtered = rowsWithout(this.#rows, this.#filter.text);
    this.#mark();
    for (const region of $("#tasksScroll")) region.scrollTop = 0;
  }

  /**
   * Has to agree with the classes that hide rows, or the message would contradict the list.
   * Headings don't count.
   */
  readonly #isShown = (row: Row) =>
    row.type === "stop" && !this.#filtered.has(row) && !(row.isOld && this.HideOldTasks);

  isTaskListEmpty(): boolean {
    return !this.#rows.some(this.#isShown);
  }

  /**
   * The order of the questions matters. With stops but no filter, only their age can have hidden
   * them. With a filter, a stop that matches and is still hidden is old: "leid" with an old stop
   * in Leiden blames the age, "paris" the filter.
   */
  get #whyEmpty(): string {
    const { Txt } = this;
    if (this.#isListOnItsWay) return this.TxtAll.controllers.WaitScreenController.PleaseWait;
    const stops = this.#rows.filter((row) => row.type === "stop");
    if (!stops.length) return Txt.NoTasksCaption;
    if (!this.#filter.text) return Txt.NoTasksOnlyOldCaption;
    const isOldOneLeft = stops.some((row) => !this.#filtered.has(row));
    return isOldOneLeft ? Txt.NoFilteredTasksOnlyOldCaption : Txt.NoFilteredTasksCaptions;
  }

  // The stop that the driver picked

  get SelectedTask(): EoConsolidatedTask | null {
    return this.#selectedTaskId ? this.Session.ConsolidatedTasks.byTaskId(this.#selectedTaskId) : null;
  }

  set SelectedTask(stop: EoConsolidatedTask | null) {
    this.#selectedTaskId = stop?.TaskId ?? 0;
    this.#mark();
  }

  /** The selected stop stays so while the driver sees it. Otherwise the one at which he looked last takes its place. */
  selectActiveTask() {
    // Typing a filter only marks and so keeps the selection; a stop that it hides loses it the
    // next time this runs.
    const candidate = this.SelectedTask ?? this.Session.ConsolidatedTasks.Current;
    const isThere = this.#rows.some(
      (row) => row.type === "stop" && row.stop === candidate && this.#isShown(row),
    );
    this.SelectedTask = isThere ? candidate : null;
  }

  selectTask(taskId: number): EoConsolidatedTask {
    const stop = this.Session.ConsolidatedTasks.byTaskId(taskId);
    // The stop may have gone since its row was drawn. A tap on it then ends in the log.
    if (!stop) throw new KVOError("no selected task");
    this.SelectedTask = stop;
    return stop;
  }

  /** Accepts the stop when it belongs to the running ride. At others, and at finished ones, the driver only looks. */
  async acceptTask(stop: EoConsolidatedTask): Promise<EoConsolidatedTask> {
    const { ConsolidatedTasks, Rides } = this.Session;
    const isDue = stop.RideId !== 0 && stop.RideId === Rides.currentRideId && !stop.IsCompleted;
    if (!isDue || isReview(this.Session)) return stop;
    return ConsolidatedTasks.acceptConsolidatedTask(stop.TaskId);
  }

  async #open(taskId: number): Promise<void> {
    const { ConsolidatedTasks: stops, Rides } = this.Session;
    // What goes on from here is the stop that acceptance returns, which needn't be the object that
    // was tapped.
    const stop = await this.acceptTask(this.selectTask(taskId));
    // Whichever page opens shows this stop.
    stops.Current = stop;
    const isOnRide = !isReview(this.Session) && stop.RideId === Rides.currentRideId;
    if (!stop.isFakeTask()) {
      // The driver returns to the page where he left off only at the stop in progress, and only if
      // there is such a page. Otherwise the details open.
      const isAtWork = stop.IsStarted && stops.CurrentTaskIsCurrentStartedTask;
      if (!isAtWork || !kvoUILib.GotoLastTaskPage()) kvoUILib.CurrentPage = "taskDetails";
    } else if (isOnRide && stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning) {
      await kvoUILib.Task.startTaskScanningNow(stop);
    } else kvoUILib.CurrentPage = "colli";
  }

  // What is done already

  get #hideOldTasks(): HTMLInputElement {
    return $("#cbHideOldTasks").all[0] as HTMLInputElement;
  }

  get HideOldTasks(): boolean {
    return this.#hideOldTasks.checked;
  }

  set HideOldTasks(isChecked: boolean) {
    this.#hideOldTasks.checked = isChecked;
    this.#mark();
  }

  #setUpHeader() {
    const { CompanySettings, User } = this.Session;
    const { HideTasksCompletedAlways, RegistrationModuleTrackingEnabled } = CompanySettings.Item;
    $("#hideOldTasks").setShown(!HideTasksCompletedAlways);
    $("#barcodeTaskFilter").setShown(RegistrationModuleTrackingEnabled && canUseCameraForBarcodes());
    // Can tick the box but never clear it, so what the driver ticked himself survives a change of
    // settings. With HideTasksCompletedAlways the box is hidden above and ticked here.
    this.HideOldTasks ||= HideTasksCompletedAlways || User.Item.HideOldTasksChecked;
  }
}
