/*
 * Logs a driver in by challenge and response. The first handler stores the name and a new
 * challenge in the session, the second compares the app's response with the one computed from the
 * password and that challenge, so they have to come in this order. After success the notice about
 * tasks and the waiting chat messages follow.
 */
import { currentISODate } from "../../helpers/dates";
import { make } from "../../helpers/make";
import { md5 } from "../../helpers/md5";
import { loginResponse } from "../../library/quorva/login";
import { EoQVChallenge } from "../../library/quorva/loginMessages";
import { sendChatMessages } from "./chat";
import type { Handler } from "./requestHandlers";
import { sendFailureResponse, sendSuccessResponse } from "./responses";
import { scheduleNotifiyTasksChangedEvent } from "./taskNotice";

export const processLogin: Handler = (_server, session, { Username }) => {
  // A new attempt ends the earlier login at once, also if the response never comes.
  session.IsAuthenticated = false;
  session.UserId = String(Username);
  session.LoginChallenge = md5(currentISODate());
  session.QuorvaProtocolId += 1;
  const { QuorvaProtocolId: Id, LoginChallenge: Challenge } = session;
  session.SendBuffer.push(make(EoQVChallenge, { Id, Challenge }));
};

export const processResponse: Handler = (server, session, frame) => {
  if (!frame.Id) return;
  const operator = server.Data.lookupOperator(session.UserId);
  // An unknown name and a wrong password get the same failure.
  if (!operator || frame.Response !== loginResponse(operator.Password, session.LoginChallenge)) {
    return sendFailureResponse(session, frame);
  }
  session.IsAuthenticated = true;
  session.Operator = operator;
  sendSuccessResponse(session, frame);
  scheduleNotifiyTasksChangedEvent(session);
  // Needs session.Operator, by which the messages for this driver are picked out, so it can't come
  // before that is set.
  sendChatMessages(server, session);
};
