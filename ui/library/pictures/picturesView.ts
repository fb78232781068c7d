/** What the pictures page shows: one picture, or that there is none. */
import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import type { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";

/** How much of a file the server has. */
export interface Progress {
  readonly fileName: string;
  readonly percent: number;
  readonly bytesLeft: number;
}

interface ShownPicture {
  readonly picture: EoPicture;
  /** From 1. */
  readonly place: number;
  readonly total: number;
  /** Where the page finds it, once that is known. */
  readonly address?: string;
  readonly isLoaded: boolean;
  readonly progress?: Progress;
  /** Whether the driver may look at others. */
  readonly canTurn: boolean;
  readonly canDelete: boolean;
}

interface Reactions {
  next(): void;
  previous(): void;
  remove(): void;
  loaded(): void;
  failed(): void;
}

const texts = () => uiTxt.Current.controllers.PicturesPage;

/** Sizes and offsets are in bytes; an upload goes on where an earlier one has ended. */
export function progressOf(fileName: string, size: number, resume: number, bytesSent: number): Progress {
  const done = resume + bytesSent;
  return { fileName, percent: Math.ceil((done * 100) / size), bytesLeft: Math.ceil(size - done) };
}

export const noPictures = (ofAllStops: boolean) => html`
  <p class="noimages"><i class="fas fa-image"></i><span>${ofAllStops ? texts().noPicturesInQueue : texts().noPicturesInTask}</span></p>`;

export function pictureView(shown: ShownPicture, reactions: Reactions) {
  const { picture, address, progress, canTurn, canDelete, total } = shown;
  const kind = texts()[`uploadTypeName_${picture.UploadTypeName}`];
  // Each has an element of its own, so that none ever shows beside the words of another.
  const photo = keyed(
    picture,
    html`<img
      class="photo"
      draggable="false"
      alt=${kind}
      src=${address ?? nothing}
      @load=${reactions.loaded}
      @error=${reactions.failed}
    >`,
  );
  return html`
    <div class="container">
      <div class="box">${photo}</div>
      ${progress ? progressLine(progress) : nothing}
      ${canDelete ? deleteButton(reactions.remove) : nothing}
      <h2 class="type"><span>${kind}</span></h2>
      <p class="state"><span>${stateText(shown)}</span></p>
      <p class="pageno quiet"><span>${label(shown)}</span></p>
      ${canTurn && total > 1 ? pagingButtons(shown, reactions) : nothing}
    </div>`;
}

function stateText({ picture, progress }: ShownPicture): string {
  if (!progress) return texts()[`pictureState_${picture.State}`];
  const { percent, bytesLeft } = progress;
  return bytesLeft > 0 ? fillText(texts().transferStatus, [percent, bytesLeft]) : texts().transferCompleted;
}

/** Such as "17, Task #812, picture 2 / 5". An answer to a question may belong to no task. */
function label({ picture: { CompanyId, TaskId }, place, total }: ShownPicture): string {
  const task = TaskId === undefined ? [] : [`${uiTxt.Current.constants.global.task} #${TaskId}`];
  return [CompanyId, ...task, `${texts().photo.toLowerCase()} ${place} / ${total}`].join(", ");
}

const progressLine = ({ percent }: Progress) => html`
  <div
    class="progress"
    role="progressbar"
    aria-label=${texts().pictureState_Uploading}
    aria-valuenow=${percent}
    style="--progress-value: ${percent}; --progress-max: 100"
  ><b></b></div>`;

const deleteButton = (onTap: () => void) => html`
  <button
    type="button"
    class="deleteButton button icon-button ring"
    aria-label=${texts().delete_Notification_HeaderTitle}
    @vtap=${onTap}
  ><i class="fas fa-trash-can"></i></button>`;

function pagingButtons({ isLoaded }: ShownPicture, { previous, next }: Reactions) {
  const { TaskHeaderCaptionPrevious, TaskHeaderCaptionNext } = uiTxt.Current.controllers.TaskController;
  // Dimmed until the picture is there, but whoever looks for another one need not wait for it.
  const look = `button second-button ${isLoaded ? "" : "disabled"}`;
  return html`
    <button type="button" class="previous ${look}" aria-label=${TaskHeaderCaptionPrevious} @vtap=${previous}>
      <i class="fas fa-chevron-left"></i>
    </button>
    <button type="button" class="next ${look}" aria-label=${TaskHeaderCaptionNext} @vtap=${next}>
      <i class="fas fa-chevron-right"></i>
    </button>`;
}
