/*
 * Answers the app's messages by pushing records into the session's SendBuffer, each with the Id of
 * the message it belongs to. A message whose Id is missing or 0 gets no entry.
 */
import { EoQVResult } from "../../base/EoQVResult";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { ServerEntity } from "../../library/quorva/QuorvaMessage";
import type { ZQSession } from "./ZQSession";

export function sendSuccessResponse(session: ZQSession, { Id }: ServerEntity) {
  if (Id) session.SendBuffer.push(EoQVResult.new(Id, true));
}

export function sendFailureResponse(session: ZQSession, { Id }: ServerEntity, errorMessage = "") {
  if (Id) session.SendBuffer.push(EoQVResult.new(Id, false, errorMessage));
}

/** The answer to a request for data. Without an id nobody waits for it. */
export function sendAnswer(session: ZQSession, { Id }: ServerEntity, answer: QuorvaMsgEntityBase) {
  // The Id is written into the answer itself, so a caller must not pass an object that others
  // still use.
  if (Id) session.SendBuffer.push(Object.assign(answer, { Id }));
}
