import { KVOError } from "../../../lib/base/KVOError";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { SessionOperationMode } from "../../../lib/library/session/SessionOperationMode";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import { planList } from "./listPlan";
import { RideFlow } from "./RideFlow";
import { makeRowTemplate, type RowFacts, type RowTemplate } from "./rowTemplate";
import { concerns } from "./stopFilter";
import { type Row, taskList } from "./taskListView";

/** The driver's day: his stops under their rides. */
export class TasksPage extends UIPageBase<"TasksPage"> {
  readonly #rides = new RideFlow(this);
  #rows: readonly Row[] = [];
  #template: { readonly format: string; readonly fill: RowTemplate } | undefined;
  #filter = "";
  /** The rows that the filter hides. */
  #filtered: ReadonlySet<Row> = new Set();
  /** By a task of it: the stop itself lives only until the list changes. */
  #selectedTaskId = 0;

  constructor(session: SessionController) {
    super("tasks", true, true, true, true, ".btnTasks", session);
  }

  override async initialize(): Promise<void> {
    this.#followSession();
    this.#followSettings();
    this.#followTaps();
    this.#followFilter();
    await super.initialize();
  }

  #followSession() {
    const { Activities, ConsolidatedTasks: stops, Rides, Tasks } = this.Session;
    const { OnOperationModeChanged, OnSessionDataLoaded, OnStopped } = this.Session;
    const rebuild = () => this.generateTasksList();
    this.onAny([OnSessionDataLoaded, Activities.OnChanged], () => {
      this.#setUpHeader();
      rebuild();
    });
    OnStopped.subscribeToEvent(this, () => this.#show([]));
    this.onAny([stops.OnTasksChanged, stops.OnTaskStarted, stops.OnTaskCancelled], rebuild);
    this.onAny([Rides.OnUpdated, OnOperationModeChanged], rebuild);
    Tasks.OnTaskChanged.subscribeToEvent(this, (_task, _userInitiated, visibleChanges) => {
      if (visibleChanges.length) rebuild();
    });
    this.onAny([stops.OnTaskDeleted, stops.OnCurrentTaskAssignmentChanged], () => {
      if (this.Showing) this.selectActiveTask();
    });
    stops.OnTaskCompleted.subscribeToEvent(this, (stop) => this.#rides.startAfterScanning(stop));
  }

  #followSettings() {
    const ofRows = [
      "HideTasksInMinutes",
      "MandatoryTaskOrder",
      "ConsolidateTasks",
      "TasklistFormat",
    ] as const;
    this.whenSettingsChange([...ofRows, "EnableTraceTypeDepotLoad"], () => this.generateTasksList());
    this.whenSettingsChange(["HideTasksCompletedAlways", "RegistrationModuleTrackingEnabled"], () => {
      this.#setUpHeader();
      this.generateTasksList();
    });
  }

  /** The rows come and go; what reacts to taps on them stays. */
  #followTaps() {
    const reactions: Record<string, (rideId: number, button: HTMLElement) => unknown> = {
      ".startRideButton": (rideId) => this.#rides.startTapped(rideId),
      ".endRideButton": (rideId, { classList }) =>
        this.#rides.endTapped(rideId, classList.contains("isLineHaul")),
      ".navigateStartRideButton": (rideId) => this.#rides.navigate(rideId, "AddressStart"),
      ".navigateEndRideButton": (rideId) => this.#rides.navigate(rideId, "AddressEnd"),
      ".taskContent": (_rideId, { dataset }) => this.#open(Number(dataset.taskId)),
    };
    $("#taskList")
      .on("vtap", (tap) => {
        for (const [selector, react] of Object.entries(reactions)) {
          const button = (tap.target as Element).closest<HTMLElement>(selector);
          if (!button) continue;
          this.__preventDefault(tap);
          return this.#attempt(react(Number(button.dataset.rideId), button), selector);
        }
      })
      .on("click", ({ target }) => {
        const button = (target as Element).closest<HTMLElement>(".rideInfoButton");
        if (button) this.#rides.DisplayRideNotes(Number(button.dataset.rideId));
      });
  }

  async #attempt(work: unknown, location: string): Promise<void> {
    try {
      await work;
    } catch (error) {
      this.debugLogException("CodeFramework", error, location);
    }
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#input.placeholder = this.Txt.TaskFilterCaption;
    this.generateTasksList();
    return true;
  }

  // The list

  /** Brings the list in step with the driver's stops and rides. */
  generateTasksList() {
    const { CompanySettings, ConsolidatedTasks: stops, OperationMode, Rides, RidesList } = this.Session;
    const { EnableTraceTypeDepotLoad, TasklistFormat } = CompanySettings.Item;
    const rides = new Map(RidesList.Items.map((ride) => [ride.RideId, ride]));
    const facts: RowFacts = {
      rideOf: ({ RideId }) => rides.get(RideId),
      taskTypeOf: ({ FirstTask }) => kvoUILib.Task.getTaskTypeText(FirstTask),
      timeWindow: (...window) => this.Translations.formatDatesToTimeWindowString(...window),
    };
    const plan = planList({
      stops: stops.Items,
      rideOf: facts.rideOf,
      isOld: (stop) => stops.taskIsCompleted(stop, true),
      currentRideId: Rides.currentRideId,
      isReview: OperationMode !== SessionOperationMode.Normal,
      scansDepotLoad: EnableTraceTypeDepotLoad,
    });
    const fill = this.#templateFor(TasklistFormat);
    this.#show(
      plan.map((entry) => (entry.type === "stop" ? { ...entry, ...fill(entry.stop, facts) } : entry)),
    );
  }

  #templateFor(format: string): RowTemplate {
    if (this.#template?.format !== format) this.#template = { format, fill: makeRowTemplate(format) };
    return this.#template.fill;
  }

  #show(rows: readonly Row[]) {
    this.#rows = rows;
    this.#applyFilter();
    this.selectActiveTask();
  }

  #draw() {
    const selected = this.SelectedTask;
    const marks = {
      isFiltered: (row: Row) => this.#filtered.has(row),
      isSelected: (row: Row) => row.type === "stop" && row.stop === selected,
    };
    const captions = {
      ...this.Txt,
      navigate: this.TxtAll.controllers.TaskDetailsPage.ContextButtonNavigateToAddress,
      timeOf: ({ StartMomentPta, EndMomentPta }: { StartMomentPta: string; EndMomentPta: string }) =>
        this.Translations.formatDatesToTimeWindowString(StartMomentPta, EndMomentPta, true),
    };
    $("#taskList")
      .toggleClass("hideOldTasks", this.HideOldTasks)
      .render(taskList(this.#rows, marks, captions));
    this.#updateNoTasksMessage();
  }

  #isShown = (row: Row) =>
    row.type === "stop" && !this.#filtered.has(row) && !(row.isOld && this.HideOldTasks);

  isTaskListEmpty(): boolean {
    return !this.#rows.some(this.#isShown);
  }

  #updateNoTasksMessage() {
    const { Txt } = this;
    const hasOld = this.#rows.some((row) => row.type === "stop" && row.isOld && !this.#filtered.has(row));
    const filtered = hasOld ? Txt.NoFilteredTasksOnlyOldCaption : Txt.NoFilteredTasksCaptions;
    const text = this.#filter ? filtered : Txt.NoTasksOnlyOldCaption;
    $("#elNoTasks").toggleClass("hidden", !this.isTaskListEmpty());
    $("#elNoTasks > span").render(this.Session.ConsolidatedTasks.Count ? text : Txt.NoTasksCaption);
  }

  // The stop that the driver picked

  get SelectedTask(): EoConsolidatedTask | null {
    return this.#selectedTaskId ? this.Session.ConsolidatedTasks.byTaskId(this.#selectedTaskId) : null;
  }

  set SelectedTask(stop: EoConsolidatedTask | null) {
    this.#selectedTaskId = stop?.TaskId ?? 0;
    this.#draw();
  }

  /** It stays while it can be seen; otherwise the stop takes its place with which he deals now. */
  selectActiveTask() {
    const candidate = this.SelectedTask ?? this.Session.ConsolidatedTasks.Current;
    const isShown = this.#rows.some(
      (row) => row.type === "stop" && row.stop === candidate && this.#isShown(row),
    );
    this.SelectedTask = isShown ? candidate : null;
  }

  selectTask(taskId: number): EoConsolidatedTask {
    const stop = this.Session.ConsolidatedTasks.byTaskId(taskId);
    if (!stop) throw new KVOError("no selected task");
    this.SelectedTask = stop;
    return stop;
  }

  /** Takes the stop on where it belongs to the ride that runs; others he may only look at. */
  async acceptTask(stop: EoConsolidatedTask): Promise<EoConsolidatedTask> {
    const { ConsolidatedTasks, OperationMode, Rides } = this.Session;
    const isDue = stop.RideId !== 0 && stop.RideId === Rides.currentRideId;
    if (!isDue || OperationMode !== SessionOperationMode.Normal) return stop;
    return ConsolidatedTasks.acceptConsolidatedTask(stop.TaskId);
  }

  async #open(taskId: number): Promise<void> {
    const { ConsolidatedTasks: stops, Rides } = this.Session;
    const stop = await this.acceptTask(this.selectTask(taskId));
    stops.Current = stop;
    if (!stop.isFakeTask()) {
      const isAtWork = stop.IsStarted && stops.CurrentTaskIsCurrentStartedTask;
      if (!isAtWork || !kvoUILib.GotoLastTaskPage()) kvoUILib.CurrentPage = "taskDetails";
    } else if (Rides.currentRideId && stop.RideId === Rides.currentRideId) {
      await this.#rides.startLastMileScanning(stop.RideId);
    } else {
      await stops.declineCurrentStartedTask();
      kvoUILib.CurrentPage = "colli";
    }
  }

  // The filter

  get #input(): HTMLInputElement {
    return $("#inputTaskFilter").all[0] as HTMLInputElement;
  }

  #followFilter() {
    onKeyBoardEnterInput($("#inputTaskFilter"), false, () => this.#input.blur());
    $("#inputTaskFilter").on("input", () => this.activateFilter(this.#input.value));
    $("#tasksHeader .clear").on("vtap", () => this.clearFilter());
    $("#barcodeTaskFilter").on("vtap", () => this.#scan());
    $("#cbHideOldTasks").on("change", () => {
      this.#draw();
      this.inBackground(this.Session.User.setUserSetting("HideOldTasksChecked", this.HideOldTasks));
    });
    kvoUILib.Device.OnNativeBarcodeScanned.subscribeToEvent(this, (barcode) => {
      const { CurrentTaskIsCurrentStartedTask } = this.Session.ConsolidatedTasks;
      // There it is one of the stop's goods.
      if (CurrentTaskIsCurrentStartedTask && kvoUILib.Task.CurrentTaskPageController) return;
      kvoUILib.CurrentPage = "tasks";
      this.checkScannedBarcodeFilter(barcode);
    });
  }

  activateFilter(text: string) {
    this.#filter = text.trim();
    this.#applyFilter();
    this.#draw();
  }

  clearFilter() {
    this.#input.value = "";
    this.activateFilter("");
  }

  #applyFilter() {
    const filter = this.#filter;
    if (!filter) {
      this.#filtered = new Set();
      return;
    }
    const words = filter.toLowerCase();
    const passes = this.#rows.filter(
      (row) => row.type === "stop" && (row.words.toLowerCase().includes(words) || concerns(row.stop, filter)),
    );
    const rides = new Set(passes.map((row) => row.type === "stop" && row.stop.RideId));
    const stays = new Set(passes);
    this.#filtered = new Set(
      this.#rows.filter((row) =>
        row.type === "ride" ? !rides.has(row.ride.RideId) : row.type === "stop" && !stays.has(row),
      ),
    );
  }

  async #scan(): Promise<void> {
    // A scanner that fails can't be told from one that the driver has closed.
    this.checkScannedBarcodeFilter(await kvoUILib.Device.scanBarcode().catch(() => null));
  }

  /** Answers whether a stop has to do with it. */
  checkScannedBarcodeFilter(barcode: Barcode | null): boolean {
    if (!barcode) {
      this.clearFilter();
      return false;
    }
    if (barcode.isValid) {
      this.#input.value = barcode.toString();
      this.#input.select();
      this.activateFilter(this.#input.value);
    }
    const isFound = barcode.isValid && !this.isTaskListEmpty();
    if (isFound) kvoUILib.Sound.playSuccess();
    else kvoUILib.Sound.playFailure();
    return isFound;
  }

  // What is done already

  get #checkbox(): HTMLInputElement {
    return $("#cbHideOldTasks").all[0] as HTMLInputElement;
  }

  get HideOldTasks(): boolean {
    return this.#checkbox.checked;
  }

  set HideOldTasks(isChecked: boolean) {
    this.#checkbox.checked = isChecked;
    this.#draw();
  }

  #setUpHeader() {
    const { CompanySettings, User } = this.Session;
    const { HideTasksCompletedAlways, RegistrationModuleTrackingEnabled } = CompanySettings.Item;
    $("#hideOldTasks").setShown(!HideTasksCompletedAlways);
    $("#barcodeTaskFilter").setShown(RegistrationModuleTrackingEnabled);
    this.HideOldTasks ||= HideTasksCompletedAlways || User.Item.HideOldTasksChecked;
  }
}
