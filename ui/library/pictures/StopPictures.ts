import { LogLevel } from "../../../lib/base/ILogging";
import { DeviceFullError, KVOError, messageOf } from "../../../lib/base/KVOError";
import { quorvaSupportsUploadTypes } from "../../../lib/helpers/serverCapabilities";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { whileFree } from "../../helpers/whileFree";
import { kvoUILib } from "../../kvoUILib";
import { fitPhoto } from "../device/camera";
import { tellDeviceFull } from "../interface/failures";
import type { INotificationOptionsBase } from "../notification/NotificationDef";
import type { TaskController } from "../task/TaskController";
import type { StopQuestions } from "../task/workflow/StopQuestions";

type Workflow = Pick<
  TaskController,
  "Session" | "Txt" | "TxtAll" | "canScanDocuments" | "runAsyncPromiseInSession" | "saveCurrentPageState"
>;

/** What a picture can show. */
interface PictureKind {
  readonly Name: string;
  readonly Id: UploadType;
  readonly usesOldScanner?: boolean;
}

/** By then a camera has opened. */
const waitForCameraMs = 1000;

/** Adds pictures to the current stop: from the camera or the document scanner, in a browser from files. */
export class StopPictures {
  readonly #once = whileFree();

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
  ) {}

  /** Asks what the picture shows, and takes it; one at a time, however often he taps. */
  takePicture(): Promise<void> {
    return this.#once(async () => {
      this.task.saveCurrentPageState();
      kvoUILib.Device.lookUpPlace();
      const stop = this.task.Session.ConsolidatedTasks.Current;
      const kind = stop && (await this.#chooseKind(this.#takenKinds, this.#takingTexts));
      if (!kind) return;
      void this.#take(stop, kind, this.#hasKinds && this.task.canScanDocuments);
      // Until the camera lies over the button; it may never answer.
      await this.#showThatItGoesOn();
    });
  }

  /** The driver finds them on the page; those that aren't photos are passed over, and he reads so when none is left. */
  async uploadPictures(files: Iterable<File>): Promise<void> {
    const photos = [...files].reverse().filter(({ type }) => /^image\/jpe?g$/.test(type));
    const { Session } = this.task;
    const stop = Session.ConsolidatedTasks.Current;
    if (!photos.length) return this.#tellNoPhotos();
    this.task.saveCurrentPageState();
    const contents = readInTurn(photos, Session.CompanySettings.Item);
    const kind = await this.#chooseKind(this.#chosenKinds, this.#choosingTexts);
    if (!kind || !stop) return;
    const { State } = Session;
    Session.startLongRunningTask();
    try {
      for (const content of contents) {
        const photo = new Blob([await content], { type: "image/jpeg" });
        if (State.IsOver) return;
        // Each is stored, whatever becomes of the stop: they find their way to where its tasks have gone.
        await Session.Pictures.addPicture(kind.Id, photo, undefined, stop);
      }
    } catch (error) {
      this.#tellFailure(error);
    } finally {
      Session.stopLongRunningTask();
    }
  }

  async #take(stop: EoConsolidatedTask, kind: PictureKind, mayRepeat: boolean): Promise<void> {
    const { Device } = kvoUILib;
    try {
      await Device.acquireCameraPermissions();
      // The driver may have taken his time to answer.
      this.questions.currentOf(stop);
      await Device.takePicture(kind.Id, undefined, kind.usesOldScanner);
    } catch (error) {
      if (mayRepeat && !isExpected(error)) await this.#take(stop, { ...kind, usesOldScanner: false }, false);
      else this.#tellFailure(error);
    }
  }

  #tellFailure(error: unknown) {
    const { Txt } = this.task;
    if (error instanceof DeviceFullError) return tellDeviceFull(kvoUILib, Txt.PictureDeviceFullContent);
    if (isExpected(error)) return;
    kvoUILib.Notifications.showNotification({
      headerTitle: Txt.TakePictureErrorCaption,
      title: Txt.TakePictureErrorTitle,
      content: messageOf(error),
    });
  }

  #tellNoPhotos() {
    const { PicturesPage } = this.task.TxtAll.controllers;
    kvoUILib.Notifications.showNotification({
      headerTitle: PicturesPage.upload_Notification_HeaderTitle,
      title: PicturesPage.upload_Notification_Title,
      content: PicturesPage.upload_Notification_OnlyPhotos,
    });
  }

  async #showThatItGoesOn() {
    const { Session } = this.task;
    Session.startLongRunningTask();
    try {
      await this.task.runAsyncPromiseInSession("Camera", "CodeFramework", LogLevel.Normal, waitForCameraMs);
    } finally {
      Session.stopLongRunningTask();
    }
  }

  /** Older servers know no kinds. */
  get #hasKinds(): boolean {
    return quorvaSupportsUploadTypes(this.task.Session.CompanySettings.Item.VersionKarvo);
  }

  async #chooseKind(
    collection: readonly PictureKind[],
    texts: INotificationOptionsBase,
  ): Promise<PictureKind | undefined> {
    if (!this.#hasKinds) return { Name: "", Id: UploadType.MISC };
    return kvoUILib.Notifications.showSelectList({
      ...texts,
      containerCssId: "photoUploadType",
      collection,
      columnPropertyNames: ["Name"],
    }).answer();
  }

  get #takenKinds(): PictureKind[] {
    const { Txt, canScanDocuments, Session } = this.task;
    const document = canScanDocuments
      ? Txt.TakePictureUploadTypeScanFreightDocument
      : Txt.TakePictureUploadTypeFreightDocument;
    // For testers, so in no other language.
    const oldScanner = {
      Name: "Scan documents with old scanner",
      Id: UploadType.DOCUMENT,
      usesOldScanner: true,
    };
    return [
      { Name: document, Id: UploadType.DOCUMENT },
      ...(Session.FeatureFlags.showOldDocumentScannerOption ? [oldScanner] : []),
      { Name: Txt.TakePictureUploadTypeDamage, Id: UploadType.DAMAGE },
      { Name: Txt.TakePictureUploadTypeMisc, Id: UploadType.MISC },
    ];
  }

  get #takingTexts(): INotificationOptionsBase {
    const { Txt, canScanDocuments } = this.task;
    return {
      headerTitle: canScanDocuments
        ? Txt.TakePictureCanScanUploadTypeCaption
        : Txt.TakePictureCanNotScanUploadTypeCaption,
      title: canScanDocuments
        ? Txt.TakePictureCanScanUploadTypeTitle
        : Txt.TakePictureCanNotScanUploadTypeTitle,
      cancelCaption: Txt.TakePictureUploadTypeCancel,
    };
  }

  get #chosenKinds(): PictureKind[] {
    const { Txt } = this.task;
    return [
      { Name: Txt.ChoosePictureUploadTypeFreightDocument, Id: UploadType.DOCUMENT },
      { Name: Txt.ChoosePictureUploadTypeDamage, Id: UploadType.DAMAGE },
      { Name: Txt.ChoosePictureUploadTypeMisc, Id: UploadType.MISC },
    ];
  }

  get #choosingTexts(): INotificationOptionsBase {
    const { Txt } = this.task;
    return {
      headerTitle: Txt.ChoosePictureUploadTypeCaption,
      title: Txt.ChoosePictureUploadTypeTitle,
      cancelCaption: Txt.ChoosePictureUploadTypeCancel,
    };
  }
}

/**
 * What the photos contain, as the company wants them. The page itself keeps it while the driver says what they show: iOS may
 * end the browser's process that has the files. Many large ones at once would fill a phone's memory.
 */
function readInTurn(photos: readonly File[], settings: EoCompanySettings): Promise<ArrayBuffer>[] {
  let before: Promise<unknown> = Promise.resolve();
  return photos.map((photo) => {
    const content = before.then(async () => (await fitPhoto(photo, settings)).arrayBuffer());
    // He may cancel. Otherwise he hears of it when its turn comes.
    before = content.catch(() => {});
    return content;
  });
}

/** Such as when the driver leaves the scanner, or logs off. */
const isExpected = (error: unknown) => error instanceof KVOError && error.skipLogging;
