import { LogLevel } from "../../../lib/base/ILogging";
import { oneAtATime } from "../../../lib/helpers/oneAtATime";
import { hasCameraAvailable, usePictureUploadUsingFileReader } from "../../../lib/helpers/platform";
import { within } from "../../../lib/helpers/timers";
import type { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { UIPageBase } from "../../base/UIPageBase";
import { $ } from "../../helpers/elements";
import { photoAddress } from "../../helpers/photoAddress";
import { kvoUILib } from "../../kvoUILib";
import { noPictures, type Progress, pictureView, progressOf } from "./picturesView";

/** In place of a picture that can't be shown. */
const errorPicture = "content/styles/kvoui/imageloaderror.png";
/** Others wait behind a file that the phone doesn't hand over. */
const patienceMs = 10_000;
/** So long a driver who logs off sees his pictures leave. */
const logoffPatienceMs = 30_000;

interface Image {
  readonly picture: EoPicture;
  readonly address?: string;
  readonly isLoaded: boolean;
}

/**
 * The driver's pictures, one at a time: those of his current stop, to which he adds here, or all that are still to be
 * sent. While pictures are sent, the page shows the one that is on its way.
 */
export class PicturesPage extends UIPageBase<"PicturesPage"> {
  /** As it was when the page was set up: what has been sent since stays in it, and is shown as sent. */
  #pictures: readonly EoPicture[] = [];
  #showsAll = false;
  #shown?: EoPicture;
  #image?: Image;
  #progress?: Progress;
  /** Once in a session: the driver may leave it again. */
  #hasComeAtLogoff = false;

  /** Not only those of the current stop. Whoever opens the page says so, and a return to it changes nothing. */
  get ShowingAllPictures(): boolean {
    const { LogoffPending, ConsolidatedTasks } = this.Session;
    return this.#showsAll || LogoffPending || !ConsolidatedTasks.HaveCurrentTask;
  }

  set ShowingAllPictures(showsAll: boolean) {
    this.#showsAll = showsAll;
  }

  override get AllowsLongRunningTasks(): boolean {
    return this.ShowingAllPictures;
  }

  override get ShowPrimaryButtons(): boolean {
    return this.ShowingAllPictures;
  }

  override get ShowContextHeader(): boolean {
    return !this.ShowingAllPictures;
  }

  override async initialize(): Promise<void> {
    this.#followPictures();
    this.#followUpload();
    $("#photos")
      .on("swipeleft", () => this.#turn(1))
      .on("swiperight", () => this.#turn(-1));
    $("#photos .takePictureButton").on("vtap", (tap) => kvoUILib.Task.takePicture(tap));
    $("#uploadImageButton").on("vtap", () => this.openFileChooser());
    for (const type of ["change", "cancel"] as const) {
      $("#photoUploadInput").on(type, () => this.#takeFiles());
    }
    await super.initialize();
  }

  #followPictures() {
    const { ConsolidatedTasks, Pictures } = this.Session;
    const { OnCurrentTaskAssignmentChanged, OnCurrentTaskChanged } = ConsolidatedTasks;
    const { OnPictureDeleted, OnAllPicturesSent } = Pictures;
    const changes = [
      OnCurrentTaskAssignmentChanged,
      OnCurrentTaskChanged,
      OnPictureDeleted,
      OnAllPicturesSent,
    ];
    this.onAny(changes, () => this.redraw());
    Pictures.OnPictureAdded.subscribeToEvent(this, (picture) => {
      if (this.setupPage(false)) this.#show(picture);
    });
    Pictures.OnPictureList.subscribeToEvent(this, () => {
      if (this.#pictures.length) this.#draw();
      else this.redraw();
    });
  }

  #followUpload() {
    const { OnStarted, Pictures, Quorva } = this.Session;
    OnStarted.subscribeToEvent(this, () => {
      this.#hasComeAtLogoff = false;
    });
    Pictures.OnStartingPictureSendProcess.subscribeToEvent(this, ({ name }) => this.#follow(name));
    Pictures.OnPictureSendStart.subscribeToEvent(this, ({ name }) => this.#follow(name));
    Pictures.OnPictureSendProgress.subscribeToEvent(this, (...sent) =>
      this.#showProgress(progressOf(...sent)),
    );
    Pictures.OnAllPicturesSent.subscribeToEvent(this, () => this.#leaveLogoff());
    const ends = [Pictures.OnPictureSent, Pictures.OnPictureSendError, Quorva.OnConnectionFailure];
    this.onAny(ends, () => this.#showProgress(undefined));
  }

  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.#showTools();
    this.#pictures = this.#listed;
    this.#show(this.#shown);
    if (onPageChange) this.#begin();
    return true;
  }

  override cleanupPage() {
    this.#pictures = [];
    this.#shown = undefined;
    this.#image = undefined;
    $("#photos > .scrollRegion > section").render(undefined);
  }

  get #listed(): EoPicture[] {
    const { Pictures, ConsolidatedTasks } = this.Session;
    const stop = this.ShowingAllPictures ? null : ConsolidatedTasks.Current;
    if (stop) return Pictures.getTaskPictures(stop).filter(({ State }) => State !== "Deleted");
    return Pictures.Items.filter(({ State }) => State !== "Deleted" && State !== "Send");
  }

  #showTools() {
    const { TakePictureCanScanUploadTypeTitle, TakePictureCanNotScanUploadTypeTitle } =
      this.TxtAll.controllers.TaskController;
    const isOfStop = !this.ShowingAllPictures;
    $("#photos .takePictureButton").setShown(isOfStop && hasCameraAvailable());
    $("#photos .takePictureButton .label").text(
      kvoUILib.Task.canScanDocuments
        ? TakePictureCanScanUploadTypeTitle
        : TakePictureCanNotScanUploadTypeTitle,
    );
    $("#uploadImageButton").setShown(isOfStop && usePictureUploadUsingFileReader());
  }

  #begin() {
    const later = (what: string, timeout: number, action: () => void) =>
      this.runAsyncInSession(what, "FlowLogic", LogLevel.Normal, action, timeout);
    if (this.ShowingAllPictures) {
      later("Sending pictures", 2000, () => this.Session.Pictures.startSendingPictures());
    } else if (!this.#pictures.length) {
      later("Taking the first picture", 200, () => this.#addFirst());
    }
  }

  /** Unless the driver has left, or one that he took before a restart has arrived. */
  #addFirst() {
    if (!this.Showing || this.ShowingAllPictures || this.#pictures.length) return;
    if (hasCameraAvailable()) kvoUILib.Task.takePicture();
    else if (usePictureUploadUsingFileReader()) this.openFileChooser();
  }

  // The picture that shows

  /** The last one, when there is no such picture. */
  #show(picture: EoPicture | undefined) {
    this.#shown = picture && this.#pictures.includes(picture) ? picture : this.#pictures.at(-1);
    if (this.#shown && this.#image?.picture !== this.#shown) {
      this.#image = { picture: this.#shown, isLoaded: false };
      void this.#load();
    }
    this.#draw();
  }

  #draw() {
    if (!this.Showing) return;
    const picture = this.#shown;
    $("#photos > .scrollRegion > section").render(
      picture ? this.#viewOf(picture) : noPictures(this.ShowingAllPictures),
    );
  }

  #viewOf(picture: EoPicture) {
    const view = {
      isLoaded: false,
      ...this.#image,
      picture,
      place: this.#pictures.indexOf(picture) + 1,
      total: this.#pictures.length,
      progress: this.#progress?.fileName === picture.FileName ? this.#progress : undefined,
      canTurn: !this.Session.LogoffPending,
      canDelete: !this.Session.LogoffPending && this.#isOwn(picture),
    };
    return pictureView(view, {
      next: () => this.#turn(1),
      previous: () => this.#turn(-1),
      remove: () => this.#askToDelete(picture),
      loaded: () => this.#setImage({ picture, isLoaded: true }),
      failed: () => this.#onImageError(picture),
    });
  }

  /** A colleague's, whose session has ended on this phone, is not his to throw away. */
  #isOwn({ TakenBy, TaskId = 0 }: EoPicture): boolean {
    const { ConsolidatedTasks, User } = this.Session;
    return TakenBy === User.Item.Id || ConsolidatedTasks.byTaskId(TaskId) !== null;
  }

  /** While many are added or sent, those that nobody could see are passed over. */
  readonly #load = oneAtATime(async () => {
    if (!this.#image || this.#image.address) return;
    const { picture } = this.#image;
    try {
      const address = await within(patienceMs, "Showing the picture", photoAddress(picture.FullPath));
      this.#setImage({ picture, address });
    } catch (error) {
      // The server was faster, and the device no longer has it.
      if (picture.State === "Send") return;
      this.debugLogException("CodeFramework", error, `showing ${picture.FullPath}`);
      this.#setImage({ picture, address: errorPicture });
    }
  });

  #onImageError(picture: EoPicture) {
    const isFinal = this.#image?.address === errorPicture;
    this.#setImage(isFinal ? { picture, isLoaded: true } : { picture, address: errorPicture });
  }

  /** What comes late is of a picture that the driver has left. */
  #setImage(change: Partial<Image>) {
    if (!this.#image || this.#image.picture !== change.picture) return;
    this.#image = { ...this.#image, ...change };
    this.#draw();
  }

  /** To the next picture or the one before; after the last comes the first. */
  #turn(step: 1 | -1) {
    if (this.Session.LogoffPending || !this.#shown) return;
    // What the server has is no longer here to be looked at.
    const others = this.#pictures.filter(({ State }) => State !== "Send");
    const pictures = others.includes(this.#shown) ? others : [...others, this.#shown];
    const place = pictures.indexOf(this.#shown) + step;
    this.#show(pictures.at(place % pictures.length));
  }

  /** Meanwhile the page may go on to another picture. */
  #askToDelete(picture: EoPicture) {
    kvoUILib.Notifications.askForConfirmation({
      headerTitle: this.Txt.delete_Notification_HeaderTitle,
      title: this.Txt.delete_Notification_Title,
      content: this.Txt.delete_Notification_Content,
    }).confirmed(() => this.inBackground(this.Session.Pictures.deletePicture(picture), "deleting a picture"));
  }

  // Files of a browser

  openFileChooser() {
    // Otherwise the same file, chosen again, would be no change.
    this.#fileInput.value = "";
    this.#fileInput.click();
  }

  get #fileInput(): HTMLInputElement {
    return $("#photoUploadInput").all[0] as HTMLInputElement;
  }

  #takeFiles() {
    const files = [...(this.#fileInput.files ?? [])];
    if (files.length) return void kvoUILib.Task.uploadPictures(files);
    kvoUILib.Notifications.showNotification({
      headerTitle: this.Txt.upload_Notification_HeaderTitle,
      title: this.Txt.upload_Notification_Title,
      content: this.Txt.upload_Notification_Content,
    });
  }

  // Their way to the server

  /** Shows the picture that is sent now. A driver who logs off sees here for what he waits. */
  #follow(fileName: string) {
    const picture = this.#pictures.find(({ FileName }) => FileName === fileName);
    if (picture) this.#show(picture);
    else if (!this.Showing && this.Session.LogoffPending && !this.#hasComeAtLogoff) this.#comeAtLogoff();
  }

  #comeAtLogoff() {
    this.#hasComeAtLogoff = true;
    const come = () => {
      if (this.Session.Started) kvoUILib.CurrentPage = this.PageName;
      this.rescheduleTimerInSession("leaveLogoff", logoffPatienceMs, () => this.#leaveLogoff());
    };
    this.runAsync("Showing the pictures that are sent", "FlowLogic", LogLevel.Normal, come, 500);
  }

  /** Where the driver sees what else he waits for, and can end it. */
  #leaveLogoff() {
    if (this.Showing && this.Session.LogoffPending) kvoUILib.CurrentPage = "login";
  }

  #showProgress(progress: Progress | undefined) {
    this.#progress = progress;
    this.#draw();
  }
}
