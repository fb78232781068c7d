import { messageOf } from "../../../lib/base/KVOError";
import { debugLog } from "../../../lib/helpers/debugLog";
import { hasCameraAvailable } from "../../../lib/helpers/platform";
import type { IEoPicture, IPictureMeta } from "../../../lib/library/pictures/HasPictures";
import { UploadType } from "../../../lib/library/pictures/UploadType";
import { splitUploadFileName } from "../../../lib/library/quorva/pictureAddress";
import { $ } from "../../helpers/elements";
import { ignoreTouches } from "../../helpers/gestures";
import { photoAddress } from "../../helpers/photoAddress";
import { kvoUILib } from "../../kvoUILib";
import { fitPhoto } from "../device/camera";
import { cancelCaptionFor, okCaptionFor, setOkButton, showScreen } from "./dialogScreen";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";
import { type PictureView, pictureMarkup } from "./pictureMarkup";

export interface INotificationImagePickerOptions extends INotificationOptionsBase {
  /** Called with the name under which the picture reaches the server. */
  onSuccess?: DialogCallback<[fileName?: string]>;
}

const cameraOpensMs = 2000;

/**
 * Asks the driver for a picture, and opens the camera by itself or, in a browser, the chooser for files. The picture is
 * stored as soon as there is one; the driver's OK lets it be sent, his cancel deletes it.
 */
export class NotificationImagePickerDefinition extends NotificationDef<
  INotificationImagePickerOptions,
  string
> {
  #picture: IEoPicture | undefined;
  #view: PictureView = {};
  #hasOpened = false;
  #waitsForCamera = false;

  success(onSuccess: DialogCallback<[fileName?: string]>): this {
    this.options.onSuccess = onSuccess;
    return this;
  }

  protected override answered(callback: (fileName?: string) => void) {
    return this.success(callback);
  }

  override setUp(moreWait: boolean) {
    showScreen({
      cancelCaption: cancelCaptionFor(this.options),
      okCaption: okCaptionFor(this.options, moreWait),
    });
    this.#show(this.#view);
    // Only once: it is set up again whenever the caller changes a text.
    if (!this.#hasOpened) this.#begin();
    this.#hasOpened = true;
    return () => this.#picture && splitUploadFileName(this.#picture.FileName).fn;
  }

  override callbackFor(fileName?: string) {
    const { onSuccess, WaitsWith } = this.options;
    return () => {
      // Closed with its cross, the dialog leaves the picture as it is.
      if (fileName && !WaitsWith) this.dialogs.Session.Pictures.sendAnswers([fileName]);
      return onSuccess?.(fileName);
    };
  }

  override readonly tellCancelled = async () => {
    if (this.#picture) this.#delete(this.#picture);
    await this.options.onCancel?.();
  };

  get #isShown(): boolean {
    return this.dialogs.Current === this;
  }

  #show(view: PictureView) {
    this.#view = view;
    if (!this.#isShown) return;
    const markup = pictureMarkup(view, {
      pick: () => this.#pick(),
      choose: (file) => void this.#takeFile(file),
    });
    $("#notificationImagePicker").render(markup).show();
    const { canClose, canCancel } = this.options;
    // Nobody can be held to a picture that he can't take.
    const needsWayOut = view.hasFailed === true && canCancel === false;
    $("#notificationClose").setShown(canClose === true || needsWayOut);
    setOkButton(this.#picture !== undefined);
  }

  /** What he has taken for this question before is here already when he is asked again. */
  #begin() {
    const left = this.dialogs.Session.Pictures.getLeftAnswer(this.#meta, this.options.WaitsWith);
    if (left) void this.#takeOver(Promise.resolve(left));
    else this.#pick();
  }

  #pick() {
    debugLog("PICTURE", "A dialog asks for a picture");
    if (hasCameraAvailable()) void this.#takePicture();
    else chooseFile();
  }

  async #takePicture() {
    // The camera covers the dialog: if the driver can tap there again, it didn't open or has lost its answer.
    if (this.#waitsForCamera) this.#tellFailure("The camera gives no answer");
    this.#waitsForCamera = true;
    for (const button of $("#notificationImagePickerCameraButton")) ignoreTouches(button, cameraOpensMs);
    const { Device } = kvoUILib;
    Device.lookUpPlace();
    await Device.acquireCameraPermissions();
    if (this.#isShown) await this.#takeOver(Device.takePicture(UploadType.QUESTIONNAIRE, this.#meta));
    this.#waitsForCamera = false;
  }

  async #takeFile(file: File | undefined) {
    if (!file) this.dialogs.debugLogException("CodeFramework", "failed to pick image", "choosing a picture");
    if (!file || !/^image\/jpe?g$/.test(file.type) || !this.#isShown) return;
    const { Session } = this.dialogs;
    Session.startLongRunningTask();
    const answer = fitPhoto(file, Session.CompanySettings.Item).then((photo) =>
      Session.Pictures.addPicture(UploadType.QUESTIONNAIRE, photo, this.#meta),
    );
    await this.#takeOver(answer, file.name);
    Session.stopLongRunningTask();
  }

  get #meta(): IPictureMeta {
    const { QuestionnaireKey, QuestionnaireHook, RideId } = this.options;
    return { questionnaireKey: QuestionnaireKey, questionnaireHook: QuestionnaireHook, rideId: RideId };
  }

  /** Shows the new picture in place of an earlier one, once it is stored. After a cancel nothing changes. */
  async #takeOver(answer: Promise<IEoPicture | undefined>, fileName?: string) {
    try {
      const picture = await answer;
      // A late one stays as it is: another dialog may show by now.
      if (!picture || !this.#isShown) return;
      debugLog("PICTURE", `The dialog has ${picture.FullPath}`);
      const earlier = this.#picture;
      this.#picture = picture;
      this.#show({ fileName });
      if (earlier) this.#delete(earlier);
      const address = await photoAddress(picture.FullPath);
      if (this.#picture === picture) this.#show({ fileName, address });
    } catch (error) {
      this.#tellFailure(messageOf(error));
    }
  }

  #tellFailure(reason: string) {
    debugLog("PICTURE", reason);
    this.dialogs.log(`No picture for the dialog: ${reason}`);
    if (!this.#picture) this.#show({ hasFailed: true });
  }

  #delete(picture: IEoPicture) {
    this.dialogs.inBackground(this.dialogs.Session.Pictures.deletePicture(picture), "deleting a picture");
  }
}

function chooseFile() {
  for (const input of $("#notificationPhotoUploadInput")) {
    // Otherwise the same file, chosen again, would be no change.
    (input as HTMLInputElement).value = "";
    input.click();
  }
}
