import { html, nothing } from "lit-html";
import { errorNotice } from "../../helpers/controls";
import { dialogTexts } from "./dialogScreen";

/** What the driver sees of the picture that he is asked for. */
export interface PictureView {
  /** Of the file that he chose. */
  readonly fileName?: string;
  /** Where the page finds the picture. */
  readonly address?: string;
  /** There is none, and the driver is not to blame. */
  readonly hasFailed?: boolean;
}

interface Reactions {
  /** The driver wants to take or choose a picture. */
  pick(): void;
  choose(file: File | undefined): void;
}

export function pictureMarkup({ fileName, address, hasFailed }: PictureView, { pick, choose }: Reactions) {
  const { PickImage, PictureFailed } = dialogTexts();
  const onChange = ({ target }: Event) => choose((target as HTMLInputElement).files?.[0]);
  return html`
    <input
      type="file"
      id="notificationPhotoUploadInput"
      accept="image/jpeg"
      capture="environment"
      hidden
      @change=${onChange}
      @cancel=${offerFiles}
    />
    <label id="notificationPhotoUploadInputLabel" for="notificationPhotoUploadInput" hidden>${PickImage}</label>
    <button type="button" id="notificationImagePickerCameraButton" class="button second-button" @vtap=${pick}>
      <i class="fas fa-camera"></i
      ><span id="notificationImagePickerPickButtonText">${fileName || PickImage}</span>
    </button>
    ${errorNotice("notificationPictureFailed", hasFailed ? PictureFailed : "")}
    <img id="notificationImagePickerPreview" alt="" src=${address ?? nothing} />
  `;
}

/** A phone's browser opens the camera. Who leaves it without a picture may have one already. */
const offerFiles = ({ target }: Event) => (target as HTMLInputElement).removeAttribute("capture");
