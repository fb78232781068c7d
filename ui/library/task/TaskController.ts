import { isMobile, isNativeShell } from "../../../lib/helpers/platform";
import { quorvaSupportsCustomTaskTypes } from "../../../lib/helpers/serverCapabilities";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import type { EoTask } from "../../../lib/library/tasks/EoTask";
import type { EoTaskAddress } from "../../../lib/library/tasks/EoTaskAddress";
import type { EoTaskGood } from "../../../lib/library/tasks/EoTaskGood";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import { UIControllerBase } from "../../base/UIControllerBase";
import { UITaskPageBase } from "../../base/UITaskPageBase";
import { kvoUILib } from "../../kvoUILib";
import type { PageName } from "../../pages";
import { insertTaskMenus } from "./workflow/taskMenus";
import type { ITaskStateInfo } from "./workflow/taskStateInfo";
import { stopIconClasses, taskTypeText } from "./workflow/taskTypes";

/** What the button for the next step says and does. */
export interface TaskHeaderActions {
  NextCaption: string;
  /** Null while the driver has to do something else first. */
  NextHandler: ((tap?: Event) => unknown) | null;
}

/** NOT BUILT YET, but for texts and signs: the others have their signatures and do nothing. */
export class TaskController extends UIControllerBase<"TaskController"> {
  /** Set by whoever changes the current stop for the driver: he is not told of his own change. */
  dontNotifyTaskChanged = false;

  override async initialize(): Promise<void> {
    insertTaskMenus();
    await super.initialize();
  }

  // What shows

  /** Decides anew what the next step is, and shows it. */
  setupTaskHeaderButtonCaptions(): TaskHeaderActions | null {
    return null;
  }

  /** Shows the buttons that the page and the stop need. */
  setupMainTaskHeaderButtons() {}

  collectTaskStateInfo(): ITaskStateInfo | null {
    return null;
  }

  /** All goods of the stop are scanned. */
  AfterLastBarcodeScan() {}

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

  getConsolidatedTaskImageClass(stop: EoConsolidatedTask, _size?: string): string {
    return stopIconClasses(stop);
  }

  /** Whether the driver pays or is paid something there. */
  calculateHasMoneyTransactionInvolved({ Details, PackageTransactions }: EoTask): boolean {
    const { Packing } = this.Session;
    return (
      Details.CashOnDelivery !== 0 ||
      PackageTransactions.Items.some(
        ({ TransferIn, TransferOut, PackingId }) =>
          (TransferIn !== 0 || TransferOut !== 0) && Boolean(Packing.lookupPackaging(PackingId)?.Amount),
      )
    );
  }

  // Pages

  /** The page that shows, when it is one on which the driver handles his stop. */
  get CurrentTaskPageController(): UITaskPageBase | null {
    const page = kvoUILib.AllPages.find(({ Showing }) => Showing);
    return page instanceof UITaskPageBase ? page : null;
  }

  /** The way back from the page leads past the present one, unless the driver works on the stop. */
  gotoPageWithoutHistoryIfTaskNotStarted(page: PageName) {
    if (this.Session.ConsolidatedTasks.CurrentTaskIsCurrentStartedTask) kvoUILib.CurrentPage = page;
    else kvoUILib.SetCurrentPageWithoutHistory(page);
  }

  /** To be called before anything happens to the stop: the page takes over and stores what was typed. */
  saveCurrentPageState() {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    this.CurrentTaskPageController?.persistData();
  }

  // The started stop

  async continueStartedTask(): Promise<void> {}

  /** Empty while none is started. */
  async getStartedTaskDescription(): Promise<string> {
    return "";
  }

  /** The started stop was left: nothing offers any more to go on with it. */
  clearLastStartedTask() {}

  /** Settles when the current stop is started; rejects when a questionnaire or the library says no. */
  async startCurrentConsolidatedTaskCore(_resetStartTime: boolean): Promise<EoConsolidatedTask | undefined> {
    return undefined;
  }

  /** Finishes the current stop; settles also when the driver thinks better of it. */
  async completeCurrentTask(_resetEndDate: boolean, _cancelClicked = false): Promise<void> {}

  /** For the stops at the ends of a ride. Always settles. */
  async startAndCompleteTaskNow(_stop: EoConsolidatedTask): Promise<void> {}

  async startTaskScanningNow(_stop: EoConsolidatedTask): Promise<void> {}

  checkForUncompletedTasksAndEndShift() {}

  /** Whether the driver may correct the goods of the started stop. */
  get canEditGoods(): boolean {
    return false;
  }

  // Phone functions

  get canScanDocuments(): boolean {
    return isNativeShell() && isMobile() && this.Session.CompanySettings.Item.DocumentScanningEnabled;
  }

  /** Asks what the picture shows, and takes it. */
  takePicture(_tap?: Event): false {
    return false;
  }

  /** Adds the files that the driver chose in a browser. */
  uploadPictures(_files: Iterable<File>) {}

  /** For the goods page, which gets the barcode. */
  scanBarcodeWithCamera() {}

  /** The first good of the current stop to which the barcode belongs, and its task. */
  findGoodForScannedBarcode(barcode: Barcode): [good: EoTaskGood | null, subTask: EoTask | null] {
    const { good = null, subTask = null } = this.Session.Traces.findGoodForScannedBarcode(barcode);
    return [good, subTask];
  }

  /** Starts the driver's navigation app. Always settles: the driver is told what keeps it from starting. */
  async startNavigation(_address: EoTaskAddress, _forceToUseGpsOfAddress = false): Promise<void> {}

  /** To the exact place of the current stop, where the office knows it. */
  startNavigationToGpsLocation() {}
}
