import { NotificationDelegate } from "../../../lib/base/events";
import { hasCameraAvailable, usePictureUploadUsingFileReader } from "../../../lib/helpers/platform";
import { quorvaSupportsCustomTaskTypes } from "../../../lib/helpers/serverCapabilities";
import type { EoTask } from "../../../lib/library/tasks/records/EoTask";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";
import type { EoTaskGood } from "../../../lib/library/tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UIControllerBase } from "../../base/UIControllerBase";
import { UITaskPageBase } from "../../base/UITaskPageBase";
import { $ } from "../../helpers/elements";
import { kvoUILib } from "../../kvoUILib";
import { type PageName, UIPagesTask } from "../../pages";
import { canScanDocuments } from "../device/documentScan";
import { pageShowsMs } from "../interface/PageSwitcher";
import { RouteToStop } from "../navigation/RouteToStop";
import { StopPictures } from "../pictures/StopPictures";
import { canEditGoodsOf } from "./goods/goodEditing";
import { involvesMoney } from "./money/money";
import { FreightNote } from "./signature/FreightNote";
import { stopIconClasses, taskTypeText } from "./taskTypes";
import { AutoFinish } from "./workflow/AutoFinish";
import { ContinueBar } from "./workflow/ContinueBar";
import { followReaders } from "./workflow/followReaders";
import { endBreakAtDeparture, followRide } from "./workflow/followRoad";
import { ProblemStateQuestion } from "./workflow/ProblemStateQuestion";
import { StopFinish } from "./workflow/StopFinish";
import { StopNews } from "./workflow/StopNews";
import { StopQuestions } from "./workflow/StopQuestions";
import { StopStart } from "./workflow/StopStart";
import { isAtStartedStop, isReview, readTaskStateInfo } from "./workflow/stopReader";
import { TaskHeader } from "./workflow/TaskHeader";
import { insertTaskMenus, onTapOf } from "./workflow/taskMenus";
import type { ITaskStateInfo } from "./workflow/taskStateInfo";

/** A stop planned to begin later belongs to another shift. */
const shiftMinutes = 8 * 60;

/**
 * The driver's work on his current stop. What comes next is decided in `workflow/nextStep.ts`; the parts below do what the
 * buttons say.
 */
export class TaskController extends UIControllerBase<"TaskController"> {
  readonly #questions = new StopQuestions(this.Session);
  readonly #start = new StopStart(this, this.#questions);
  readonly #problemState = new ProblemStateQuestion(this, this.#questions);
  readonly #finish = new StopFinish(this, this.#questions, this.#problemState);
  readonly #pictures = new StopPictures(this, this.#questions);
  readonly #route = new RouteToStop(this);
  readonly #freightNote = new FreightNote(this);
  readonly #news = new StopNews(this, this.#questions);
  readonly #continueBar = new ContinueBar(this);
  readonly #header = new TaskHeader(this, this.#questions, {
    taskDetails: () => this.gotoPageWithoutHistoryIfTaskNotStarted("taskDetails"),
    taskForm: () => this.#fillTaskInfo(),
    signature: () => this.#goTo("signature"),
    colli: () => this.gotoPageWithoutHistoryIfTaskNotStarted("colli"),
    photos: () => this.#addPicture(),
    packaging: () => this.#openPackaging(),
    finish: () => this.#finish.FinishTask(false),
    accept: () => this.#accept(),
    start: () => this.#start.start(),
    change: () => this.#start.start(),
    nextStop: () => this.#showNextStop(),
    taskList: () => this.#goTo("tasks"),
  });
  readonly #autoFinish = new AutoFinish(this, (endedAt) => this.#finishIfNext(endedAt));

  override async initialize(): Promise<void> {
    insertTaskMenus();
    this.#listen();
    this.#news.follow();
    this.#followStop();
    this.#followPages();
    followRide(this);
    endBreakAtDeparture(this);
    followReaders(this);
    this.#autoFinish.follow();
    this.#problemState.follow();
    this.#keepInStep();
    await super.initialize();
  }

  #listen() {
    this.#header.listen();
    onTapOf(".btnTaskForm", () => this.#goTo("taskForm"));
    onTapOf(".btnSetSignature", () => this.#goTo("signature"));
    onTapOf(".btnColli", () => this.gotoPageWithoutHistoryIfTaskNotStarted("colli"));
    onTapOf(".btnPackaging", () => this.#openPackaging());
    onTapOf(".btnReimbursement", () => this.#goTo("reimbursement"));
    onTapOf(".btnPrevious", () => this.#goTo(kvoUILib.PreviousPage ?? "tasks"));
    onTapOf(".btnTaskCompleteWithProblem", () => this.#finish.FinishTask(true));
    onTapOf("#zizuButton", () => this.#freightNote.open());
    onTapOf(".continueTask", () => this.continueStartedTask());
    onTapOf(".cancelTask", () => this.#continueBar.askUserConfirmationToStopCurrentTask());
    // At once: only for a touch does a browser open its chooser for files.
    onTapOf(".btnTakePicture", () => this.#addPicture(), "tap");
    onTapOf(".btnPlanRoute", () => this.#planRoute(), "tap");
  }

  #followStop() {
    const stops = this.Session.ConsolidatedTasks;
    stops.OnTaskCancelled.subscribeToEvent(this, (stop) => this.#onTaskCancelled(stop));
    this.onAny([stops.OnTaskStarted, stops.OnTaskCompleted], () => this.#header.forgetFlow());
    this.onAny([stops.OnTaskStarted, stops.OnTaskAccepted, this.Session.OnStopped], () => {
      this.dontNotifyTaskChanged = false;
    });
  }

  #followPages() {
    kvoUILib.OnAfterPageChanged.subscribeToEvent(this, (_, newPage) => this.#rememberPage(newPage));
    this.Session.OnOperationModeChanged.subscribeToEvent(this, () => {
      if (isReview(this.Session) && this.CurrentTaskPageController) this.#goTo("tasks");
    });
  }

  /** What shows follows from all of these. */
  #keepInStep() {
    const { Session, Translations } = this;
    const { ConsolidatedTasks: stops, Pictures, ProblemStates, Rides } = Session;
    const ofStop = [
      stops.OnTaskAccepted,
      stops.OnTaskStarted,
      stops.OnTaskCancelled,
      stops.OnTaskCompleted,
      stops.OnTaskDeleted,
      stops.OnCurrentTaskChanged,
      stops.OnCurrentTaskAssignmentChanged,
      stops.OnConsolidatedTaskPersistCalled,
    ];
    const others = [
      kvoUILib.OnAfterPageChanged,
      Pictures.OnPictureAdded,
      Pictures.OnPictureDeleted,
      ProblemStates.OnChanged,
      Rides.OnUpdated,
      Rides.OnStopped,
      Session.OnOperationModeChanged,
      Session.OnSessionDataLoaded,
      Session.OnStopRequested,
      Session.OnStopped,
      Translations.OnLanguageChanged,
    ];
    this.onAny([...ofStop, ...others], () => this.setupMainTaskHeaderButtons());
    const mayHaveNote = [
      stops.OnTaskStarted,
      stops.OnCurrentTaskChanged,
      stops.OnCurrentTaskAssignmentChanged,
    ];
    this.onAny(mayHaveNote, () => this.#lookForSigningApp());
  }

  override OnCompanySettingChanged() {
    this.setupMainTaskHeaderButtons();
  }

  override OnOperatorSettingChanged() {
    this.setupMainTaskHeaderButtons();
  }

  // What shows

  /** Shows the buttons that the page and the stop need now. */
  setupMainTaskHeaderButtons() {
    this.#header.update(this.hasFreightNote);
    void this.#continueBar.update();
  }

  /** Decides anew what comes next, and shows it. */
  setupTaskHeaderButtonCaptions() {
    this.#header.updateNextStep();
  }

  /** Null while the driver looks at no stop. */
  collectTaskStateInfo(): ITaskStateInfo | null {
    return readTaskStateInfo(this.Session);
  }

  /** To be called when all goods of the stop are scanned. */
  AfterLastBarcodeScan() {
    this.setupTaskHeaderButtonCaptions();
    const isWanted = this.collectTaskStateInfo()?.autoContinueAfterScan;
    if (isWanted && this.#header.isFinishNext) this.#autoFinish.countDown();
  }

  getTaskTypeText(task: EoTask): string {
    const { CompanySettings, TaskTypes } = this.Session;
    const knowsOwnTypes = quorvaSupportsCustomTaskTypes(CompanySettings.Item.VersionKarvo);
    return taskTypeText(task, this.Txt, (type) =>
      knowsOwnTypes ? TaskTypes.lookupTaskType(type)?.Name : undefined,
    );
  }

  /** The beginning of a heading. */
  getTaskTypeOperationText(task: EoTask): string {
    return `${this.getTaskTypeText(task)} - `;
  }

  getTaskRequestedDateText({ Details }: EoTask): string {
    const { DateTimeBegin, DateTimeEnd } = Details.Requested;
    return this.Translations.formatDatesToTimeWindowString(DateTimeBegin, DateTimeEnd);
  }

  getConsolidatedTaskImageClass(stop: EoConsolidatedTask): string {
    return stopIconClasses(stop);
  }

  /** Whether the driver pays or is paid something there. */
  calculateHasMoneyTransactionInvolved(task: EoTask): boolean {
    return involvesMoney(task, (packingId) => this.Session.Packing.lookupPackaging(packingId)?.Amount ?? 0);
  }

  // Pages

  /** The page that shows, when it is one on which the driver handles his stop. */
  get CurrentTaskPageController(): UITaskPageBase | null {
    const page = kvoUILib.AllPages.find(({ Showing }) => Showing);
    return page instanceof UITaskPageBase ? page : null;
  }

  /** The way back from the page leads past the present one, unless the driver works on the stop. */
  gotoPageWithoutHistoryIfTaskNotStarted(page: PageName) {
    // He leaves no page, and the list from which he came would drop out of the way back.
    if (page === kvoUILib.CurrentPage) return;
    if (this.Session.ConsolidatedTasks.CurrentTaskIsCurrentStartedTask) kvoUILib.CurrentPage = page;
    else kvoUILib.SetCurrentPageWithoutHistory(page);
  }

  /** To be called before anything happens to the stop: the page takes over and stores what was typed. */
  saveCurrentPageState() {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    try {
      this.CurrentTaskPageController?.persistData();
    } catch (error) {
      // Whatever went wrong on the page, the driver can leave it and finish.
      this.debugLogException("CodeFramework", error, "saveCurrentPageState");
    }
  }

  #goTo(page: PageName) {
    kvoUILib.CurrentPage = page;
  }

  /** For the way back after the driver has looked at something else. */
  #rememberPage(page: PageName) {
    if (!isAtStartedStop(this.Session) || isReview(this.Session)) return;
    this.rescheduleTimerInSession("rememberPage", pageShowsMs, () =>
      this.Session.User.setUserSetting("LastTaskUIPage", page),
    );
  }

  #fillTaskInfo() {
    if (kvoUILib.CurrentPage !== "taskForm") return this.#goTo("taskForm");
    this.rescheduleTimerInSession("focusName", 100, () => $("#taskFormName").all[0]?.focus());
  }

  #openPackaging() {
    this.saveCurrentPageState();
    this.gotoPageWithoutHistoryIfTaskNotStarted("packaging");
  }

  /** In a review of the plan: on to the next stop that he will have to do. */
  #showNextStop() {
    const { ConsolidatedTasks, Rides } = this.Session;
    const { PageTasks } = kvoUILib;
    const next = ConsolidatedTasks.getNextUncompletedTask(PageTasks.SelectedTask, PageTasks.HideOldTasks);
    if (next) PageTasks.SelectedTask = next;
    ConsolidatedTasks.Current =
      next ?? ConsolidatedTasks.getFirstUncompleted(Rides.currentRideId, PageTasks.HideOldTasks);
    this.#goTo(next ? "taskDetails" : "tasks");
  }

  // Accepting, starting and finishing

  #onTaskCancelled(stop: EoConsolidatedTask) {
    this.saveCurrentPageState();
    const { Current } = this.Session.ConsolidatedTasks;
    const isHere = !Current || Current === stop;
    if (isHere && UIPagesTask.includes(kvoUILib.CurrentPage)) this.#goTo("tasks");
  }

  async #lookForSigningApp(): Promise<void> {
    if (await this.#freightNote.lookForApp()) this.setupMainTaskHeaderButtons();
  }

  #accept() {
    const { ConsolidatedTasks } = this.Session;
    this.saveCurrentPageState();
    if (ConsolidatedTasks.Current) {
      this.inBackground(ConsolidatedTasks.acceptConsolidatedTask(ConsolidatedTasks.CurrentTaskId));
    } else this.#goTo("tasks");
  }

  /** Settles when the current stop is started; fails when a questionnaire or the plan stands in the way. */
  startCurrentConsolidatedTaskCore(resetStartTime: boolean): Promise<EoConsolidatedTask> {
    return this.#start.startCurrentConsolidatedTaskCore(resetStartTime);
  }

  /** Does at once what the button for the next step would do, unless that ends the stop. */
  gotoNext() {
    this.#header.gotoNext();
  }

  /** Opens the page on which the driver goes on with the started stop. */
  gotoNextTaskHandlingPage() {
    this.#header.gotoNextTaskHandlingPage();
  }

  /** The office may have added a good since the last scan. */
  #finishIfNext(endedAt: number) {
    this.setupTaskHeaderButtonCaptions();
    const isAllScanned = this.collectTaskStateInfo()?.haveScans;
    if (isAllScanned && this.#header.isFinishNext) void this.#finish.FinishTask(false, endedAt);
  }

  /** Finishes the current stop. Settles also when the driver thinks better of it, and when that fails. */
  completeCurrentTask(resetEndDate: boolean, cancelClicked = false): Promise<void> {
    return this.#finish.completeCurrentTask(resetEndDate, cancelClicked);
  }

  /** For the stops at the ends of a ride. Always settles. */
  async startAndCompleteTaskNow(stop: EoConsolidatedTask): Promise<void> {
    try {
      this.Session.ConsolidatedTasks.Current = stop;
      await this.startCurrentConsolidatedTaskCore(true);
      await this.completeCurrentTask(true);
      this.#goTo("tasks");
    } catch (error) {
      this.debugLogException("CodeFramework", error, "startAndCompleteTaskNow");
    }
  }

  /** Lets the driver scan what a ride takes along, unless he goes on with the stop on which he works. */
  startTaskScanningNow(stop: EoConsolidatedTask): Promise<void> {
    return this.#start.startScanning(stop);
  }

  /** Offers a logoff to a driver who has nothing left to do. */
  checkForUncompletedTasksAndEndShift() {
    if (this.Session.ConsolidatedTasks.HasUncompletedTask(shiftMinutes)) return;
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: this.Txt.LastTaskFinished,
      content: this.Txt.EndShiftNow,
    }).confirmed(() => this.Session.requestStop());
  }

  // The started stop, while the driver is elsewhere

  continueStartedTask(): Promise<void> {
    return this.#continueBar.continueStartedTask();
  }

  /** The driver has left the started stop: nothing offers any more to go on with it. */
  clearLastStartedTask() {
    this.#continueBar.hide();
  }

  /** Empty while no stop is started. */
  async getStartedTaskDescription(): Promise<string> {
    const stop = this.Session.ConsolidatedTasks.CurrentStarted;
    return stop ? this.getTaskDescription(stop.FirstTask) : "";
  }

  /** Such as "load 12 Leiden". */
  getTaskDescription(task: EoTask): string {
    const id = task.TaskId > 0 ? `${task.TaskId} ` : "";
    return `${this.getTaskTypeText(task)} ${id}${task.Details.Address.City}`;
  }

  /** Whether the driver may correct the goods of the started stop. */
  get canEditGoods(): boolean {
    const { CompanySettings, ConsolidatedTasks } = this.Session;
    return canEditGoodsOf(ConsolidatedTasks.CurrentStarted, CompanySettings.Item);
  }

  // Functions of the phone

  /** The stop has a consignment note that is signed in another app. */
  get hasFreightNote(): boolean {
    return this.#freightNote.canBeSigned;
  }

  get canScanDocuments(): boolean {
    return canScanDocuments(this);
  }

  /** Leads to the pictures of the stop; there it adds one. */
  #addPicture() {
    if (kvoUILib.CurrentPage !== "photos") {
      this.saveCurrentPageState();
      kvoUILib.PagePictures.ShowingAllPictures = false;
      return this.#goTo("photos");
    }
    const { PagePictures } = kvoUILib;
    if (PagePictures.ShowingAllPictures) return;
    if (hasCameraAvailable()) this.takePicture();
    else if (usePictureUploadUsingFileReader()) PagePictures.openFileChooser();
  }

  /** Asks what the picture shows, and takes it. */
  takePicture(tap?: Event): false {
    void this.#pictures.takePicture();
    return tap ? this.__preventDefault(tap) : false;
  }

  /** Adds the files that the driver chose in a browser. */
  uploadPictures(files: Iterable<File>): Promise<void> {
    return this.#pictures.uploadPictures(files);
  }

  /** For the goods page, which gets the barcode when it still shows. */
  async scanBarcodeWithCamera(): Promise<void> {
    if (!this.Session.ConsolidatedTasks.HaveCurrentTask) return this.#goTo("tasks");
    this.saveCurrentPageState();
    const { Device, PageColli } = kvoUILib;
    if (Device.ScanningBarcodeInProgress) return;
    // A scanner that fails can't be told from one that the driver has closed.
    const barcode = await Device.scanBarcode().catch(() => null);
    if (!barcode?.isValid || kvoUILib.CurrentPage !== "colli") return;
    await PageColli.processPreparedScanAndPrepareNextScan(barcode, true);
  }

  #planRoute() {
    this.saveCurrentPageState();
    const address = this.Session.ConsolidatedTasks.Current?.FirstTask.Details.Address;
    if (address) void this.startNavigation(address);
  }

  /** Starts the driver's navigation app. Always settles: what keeps it from starting he reads. */
  startNavigation(address: EoTaskAddress, forceToUseGpsOfAddress = false): Promise<void> {
    return this.#route.startNavigation(address, forceToUseGpsOfAddress);
  }

  /** To the exact place of the current stop, where the office knows it. */
  startNavigationToGpsLocation() {
    const address = this.Session.ConsolidatedTasks.Current?.FirstTask.Details.Address;
    if (!address?.NavigationGpsLocation) return;
    this.saveCurrentPageState();
    void this.startNavigation(address, true);
  }

  // For callers outside the app; nothing in it needs these.

  /** Set by whoever changes the current stop for the driver: he is not told of his own change. */
  dontNotifyTaskChanged = false;

  /** A button beside the next step was tapped, where a page has one. */
  readonly OnTaskExtraButtonClicked = new NotificationDelegate(this, this);

  readonly __OnTaskExtraButtonClicked = (tap?: Event) => {
    this.saveCurrentPageState();
    this.OnTaskExtraButtonClicked.triggerEvent();
    return this.__preventDefault(tap);
  };

  /** The first good of the current stop to which the barcode belongs, and its task. */
  findGoodForScannedBarcode(barcode: Barcode): [good: EoTaskGood | null, subTask: EoTask | null] {
    const { good = null, subTask = null } = this.Session.Traces.findGoodForScannedBarcode(barcode);
    return [good, subTask];
  }

  get isShowingContinueTaskHeaderBar(): boolean {
    return $("#continueTaskHeaderBar.visible").length > 0;
  }

  showContinueTaskHeaderBar(): Promise<void> {
    return this.#continueBar.show();
  }

  hideTaskHeaderBar() {
    this.#continueBar.hide();
  }
}
