/*
 * Turns the counters of what still has to go to the server into one line of text. The caption map
 * steers this: its keys give the type of a listed kind and the order, its values name the
 * translated texts. A kind that has counters but no caption is left out of the line.
 */
import type { DirtyObject, DirtyObjectsInfoKey } from "../../../lib/base/Session";
import { uiTxt } from "../../base/Translations";
import type { TextTable } from "../../translations/textTable";

export type Counters = Readonly<Record<DirtyObjectsInfoKey, DirtyObject>>;

/** In the order in which they are listed. Answers to questionnaires are counted with them. */
export const captions = {
  ChatMessageSend: "DirtyObjectsLabelChatMessagesSend",
  ChatMessageRead: "DirtyObjectsLabelChatMessagesRead",
  Tasks: "DirtyObjectsLabelTasks",
  Traces: "DirtyObjectsLabelTraces",
  StorePositions: "DirtyObjectsLabelStorePositions",
  RefuellingStops: "DirtyObjectsLabelRefuellingStops",
  Rides: "DirtyObjectsLabelChangeOfRides",
  ActivityEvents: "DirtyObjectsLabelActivityEvents",
  Pictures: "DirtyObjectsLabelPictures",
  Questionnaire: "DirtyObjectsLabelQuestionnaires",
} as const satisfies Partial<Record<DirtyObjectsInfoKey, keyof TextTable["controllers"]["StateInfoPage"]>>;

export type Kind = keyof typeof captions;

/** Such as "Waiting to be sent: Tasks, Pictures"; empty when nothing waits. */
export function whatIsUnsent(counters: Counters): string {
  const { StateInfoPage: texts } = uiTxt.Current.controllers;
  // One positive counter is enough: a kind with 0 ready and 1 held back is listed as well.
  const isUnsent = (kind: Kind) => Object.values(counters[kind]).some((count) => count > 0);
  // The cast is needed because Object.keys returns plain strings.
  const kinds = (Object.keys(captions) as Kind[]).filter(isUnsent).map((kind) => texts[captions[kind]]);
  return kinds.length ? `${texts.UnsentReady}: ${kinds.join(", ")}` : "";
}
