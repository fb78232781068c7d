/** What the server doesn't have yet: since when, why, and how much of each kind. */
import { html, nothing } from "lit-html";
import type { DirtyObject } from "../../../lib/base/Session";
import { uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";
import type { TextTable } from "../../translations/textTable";
import { type Counters, captions, type Kind } from "./unsentKinds";

type Texts = TextTable["controllers"]["StateInfoPage"];

/**
 * Each entry ties a style class to a counter and a text key, and "as const" keeps them literal so
 * that they can index the counts and the texts. The row template compares with "in-queue", and the
 * colspan of 4 below is the title plus these three columns.
 */
const columns = [
  { name: "in-queue", counter: "CountSendReady", icon: "fa-hourglass-half", meaning: "UnsentReady" },
  { name: "sending", counter: "CountUnacknowledged", icon: "fa-paper-plane", meaning: "UnsentSending" },
  { name: "held-back", counter: "CountHeldBack", icon: "fa-rotate-left", meaning: "UnsentHeldBack" },
] as const;

export interface Unsent {
  /** When the oldest change was made that the server lacks. */
  readonly since: number | undefined;
  readonly isConnected: boolean;
  readonly counters: Counters;
  /** Pictures that go out once their stop is completed. */
  readonly picturesWait: boolean;
}

/** Why the server lacks something. */
export function reasonFor({ since, isConnected, counters, picturesWait }: Unsent): keyof Texts | undefined {
  // Looks through every group of counters, also a kind without a caption, so the reason can stem
  // from something that the table doesn't list.
  const has = (counter: keyof DirtyObject) => Object.values(counters).some((group) => group[counter] > 0);
  // The first match wins, so the order is the ranking: offline with 2 held back gives
  // "UnsentOffline", not "UnsentHeldBack".
  if (since === undefined) return undefined;
  if (!isConnected) return "UnsentOffline";
  if (has("CountHeldBack")) return "UnsentHeldBack";
  if (has("CountUnacknowledged")) return "UnsentSending";
  // Waiting pictures are the reason just when nothing is ready: with 3 ready, the answer is
  // "UnsentReady".
  return picturesWait && !has("CountSendReady") ? "UnsentPicturesWait" : "UnsentReady";
}

export function unsentSummary(unsent: Unsent) {
  const { StateInfoPage: texts } = uiTxt.Current.controllers;
  const { since } = unsent;
  // Undefined exactly when since is, so the paragraph below stays empty when the title says that
  // nothing is unsent.
  const reason = reasonFor(unsent);
  const title =
    since === undefined
      ? texts.UnsentNothing
      : fillText(texts.UnsentSince, { since: uiTxt.formatDate(since) });
  return html`
    <i class="fas ${since === undefined ? "fa-circle-check ok" : "fa-hourglass-half warning"}"></i>
    <div class="grow selectable-text">
      <strong>${title}</strong>
      <p class="quiet">${reason && texts[reason]}</p>
    </div>`;
}

export interface UnsentPositions {
  /** The phone's own service sends them, and nobody here can count them. */
  readonly areInBackground: boolean;
  /** More may wait in the store than are counted. */
  readonly areCountedInPart: boolean;
}

export function unsentTable(counters: Counters, positions: UnsentPositions) {
  const { StateInfoPage: texts } = uiTxt.Current.controllers;
  const { areInBackground, areCountedInPart } = positions;
  // Positions that the phone's service sends lose their row of numbers here and get a sentence at
  // the end of the table instead.
  const kinds = (Object.keys(captions) as Kind[]).filter(
    (kind) => !(areInBackground && kind === "StorePositions"),
  );
  const hasMore = (kind: Kind) => areCountedInPart && kind === "StorePositions";
  return html`
    <tr class="header">
      <td class="title"></td>
      ${columns.map(
        ({ name, icon, meaning }) =>
          html`<th class=${name} scope="col" aria-label=${texts[meaning]}><i class="fas ${icon}"></i></th>`,
      )}
    </tr>
    ${kinds.map((kind) => row(texts[captions[kind]], counters[kind], hasMore(kind)))}
    ${areInBackground ? backgroundRow(texts) : nothing}`;
}

/**
 * A zero is still printed, but with the class "none". An incomplete count of 12 reads "12+" in the
 * first column alone. The tag's bracket stands on the next line to keep white space out of the
 * cell.
 */
const row = (caption: string, counts: DirtyObject, hasMore: boolean) => html`
  <tr class="row selectable-text">
    <th class="title" scope="row">${caption}</th>
    ${columns.map(
      ({ name, counter }) =>
        html`<td class="${name} ${counts[counter] ? "" : "none"}"
          >${counts[counter]}${hasMore && name === "in-queue" ? "+" : nothing}</td>`,
    )}
  </tr>`;

const backgroundRow = (texts: Texts) => html`
  <tr class="row selectable-text">
    <td class="title" colspan="4"
      >${texts.DirtyObjectsLabelStorePositions} ${texts.DirtyObjectsPositionsSendInBackground}</td>
  </tr>`;
