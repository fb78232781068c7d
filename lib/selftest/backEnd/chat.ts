/*
 * Carries chat messages both ways between the data set and a session. An office message goes into
 * SendBuffer, and an action under the same Id goes into ResponseActions; when the app's result
 * arrives with that Id, the action marks the message as sent. What the driver writes is stored as
 * an inbound message, and a read report sets a flag on the stored one.
 */
import { isoDateToUnixTimestamp, unixTimestampToISODate } from "../../helpers/dates";
import { make } from "../../helpers/make";
import { EoChatMessage } from "../../library/chat/EoChatMessage";
import { EoQVChatMessageSend } from "../../library/chat/EoQVChatMessageSend";
import type { Handler } from "./requestHandlers";
import { sendSuccessResponse } from "./responses";
import type { ZQSession } from "./ZQSession";
import type { ZQStateController } from "./ZQStateController";

/** What the office wrote and the driver doesn't have yet. */
export function sendChatMessages({ Data }: ZQStateController, session: ZQSession) {
  for (const message of Data.ChatMessages) {
    const isForDriver = !message.Inbound && message.OperatorId === session.Operator?.OperatorId;
    if (isForDriver && !message.IsSent) sendChatMessageToSession(session, message);
  }
}

export function sendChatMessageToSession(session: ZQSession, message: EoChatMessage) {
  // Raised before use, because the frame and its action must carry the same number for
  // processResult to bring them together.
  session.CurrentId += 1;
  const { MomentSent, ChatMessage, OperatorId, MessageId } = message;
  const moment = unixTimestampToISODate(MomentSent);
  session.SendBuffer.push(
    make(EoQVChatMessageSend, {
      MomentSent: moment,
      ChatMessage,
      OperatorId,
      MessageId,
      Id: session.CurrentId,
    }),
  );
  session.ResponseActions.push({
    Id: session.CurrentId,
    Action: () => {
      message.IsSent = true;
    },
  });
}

/** The app confirms a message of the server, or says that it could not take it. */
export const processResult: Handler = (_server, session, { Id, Success }) => {
  const index = session.ResponseActions.findIndex((action) => action.Id === Id);
  // A result without an Id, or a second one for the same message, finds no action and is ignored.
  if (!Id || index < 0) return;
  const [confirmed] = session.ResponseActions.splice(index, 1);
  // The action has been taken out of the list either way. After a failure IsSent stays false, so
  // the next sendChatMessages offers the message again under a new Id.
  if (Success === "irSuccess") confirmed?.Action();
};

export const processChatMessageSend: Handler = ({ Data }, session, frame) => {
  // A message that the app sends twice is stored once, yet confirmed both times.
  if (!Data.lookupChatMessage(frame.MessageId)) {
    const { MessageId, ChatMessage, OperatorId, MomentSent } = frame;
    const message = new EoChatMessage();
    message.assign({ MessageId, ChatMessage, OperatorId, Inbound: true });
    // If the date yields 0 or NaN, the moment that the new record already has is kept.
    message.MomentSent = isoDateToUnixTimestamp(String(MomentSent)) || message.MomentSent;
    Data.ChatMessages.push(message);
  }
  sendSuccessResponse(session, frame);
};

export const processChatMessageRead: Handler = ({ Data }, session, frame) => {
  const message = Data.lookupChatMessage(frame.MessageId);
  if (message && !message.Inbound) message.IsRead = true;
  sendSuccessResponse(session, frame);
};
