/*
 * Takes the messages in a request body and lets each act on the virtual back-end's data.
 * processRequest parses the body and passes its frames on one by one; processSingleRequest then
 * finds the handler by the frame's type. One table serves sessions that haven't logged in yet, the
 * other is used only once the session is authenticated. Handlers return nothing to the caller:
 * they change the shared data set and leave their answers in the session's SendBuffer.
 */
import type { EntityBase } from "../../base/EntityBase";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { EoQVActivityChanged } from "../../library/activityEngine/EoQVActivityChanged";
import { EoQVPos } from "../../library/location/EoQVPos";
import { EoQVStoreQuestionnaireAnswer } from "../../library/questionnaires/EoQVStoreQuestionnaireAnswer";
import type { ServerEntity } from "../../library/quorva/QuorvaMessage";
import { EoQVRefuellingStop } from "../../library/refuellingStop/EoQVRefuellingStop";
import { EoQVChangeOfRide } from "../../library/rides/EoQVChangeOfRide";
import { EoQVStorePod } from "../../library/tasks/records/EoQVStorePod";
import { EoQVTraces } from "../../library/traces/EoQVTraces";
import { processChatMessageRead, processChatMessageSend, processResult } from "./chat";
import { dataRequests } from "./dataRequests";
import { processLogin, processResponse } from "./login";
import { sendFailureResponse, sendSuccessResponse } from "./responses";
import { expectSessionToBeAuthenticated } from "./sessions";
import { storePod } from "./storePod";
import { scheduleNotifiyTasksChangedEvent } from "./taskNotice";
import type { ZQDataSet } from "./ZQDataSet";
import type { ZQSession } from "./ZQSession";
import type { ZQStateController } from "./ZQStateController";

/** Takes in one message of the app; the answer goes into the session's buffer. */
export type Handler = (server: ZQStateController, session: ZQSession, frame: ServerEntity) => void;

const confirm: Handler = (_server, session, frame) => sendSuccessResponse(session, frame);

/**
 * A refusal ends the handling before any data changes. A task that the data set doesn't know
 * changes nothing either, but its message is still confirmed.
 */
const processStorePod: Handler = ({ Data, Settings }, session, frame) => {
  const message = new EoQVStorePod();
  message.assign(frame);
  // RefusesPod is optional; without it no message is refused.
  if (Settings.RefusesPod?.(message)) return sendFailureResponse(session, frame);
  const task = Data.lookupTask(message.TaskId);
  if (task) storePod(Data, task, message);
  // Only the operator who holds the task gets the notice. Its timer starts anew with each message,
  // so several in quick succession lead to one notice.
  if (task && task.OperatorId === session.Operator?.OperatorId) scheduleNotifiyTasksChangedEvent(session);
  sendSuccessResponse(session, frame);
};

/** Confirms the message and keeps it as it came. */
const keep =
  <T extends EntityBase>(type: RecordClass<T>, listIn: (data: ZQDataSet) => T[]): Handler =>
  ({ Data }, session, frame) => {
    const message = new type();
    message.assign(frame);
    // Nothing is compared with earlier entries, so a message that comes twice is listed twice.
    listIn(Data).push(message);
    sendSuccessResponse(session, frame);
  };

const beforeLogin: Record<string, Handler> = {
  HardwareCode: confirm,
  Login: processLogin,
  Response: processResponse,
};

/**
 * The spread stands first, so an entry named below wins over one of the same name in dataRequests.
 */
const afterLogin: Record<string, Handler> = {
  ...dataRequests,
  ActivityChanged: keep(EoQVActivityChanged, (data) => data.ActivityChanges),
  ChangeOfRide: keep(EoQVChangeOfRide, (data) => data.ChangeOfRides),
  ChatMessageRead: processChatMessageRead,
  ChatMessageSend: processChatMessageSend,
  Pos: keep(EoQVPos, (data) => data.Positions),
  RefuellingStop: keep(EoQVRefuellingStop, (data) => data.RefuellingStops),
  Result: processResult,
  StorePod: processStorePod,
  StoreQuestionnaireAnswer: keep(EoQVStoreQuestionnaireAnswer, (data) => data.QuestionnaireAnswers),
  Traces: keep(EoQVTraces, (data) => data.Traces),
};

/** A body holds one message or a list of them. What the server doesn't know gets no answer. */
export function processRequest(server: ZQStateController, session: ZQSession, request: string) {
  // Text that isn't valid JSON, an empty one included, throws here, before any frame has had an
  // effect.
  const content: unknown = JSON.parse(request);
  for (const frame of Array.isArray(content) ? content : [content]) {
    // The question mark lets a null in the list pass as a frame without a type, and the loop goes
    // on with the next.
    const type: unknown = frame?.type;
    if (typeof type === "string") processSingleRequest(server, session, frame);
  }
}

function processSingleRequest(server: ZQStateController, session: ZQSession, frame: ServerEntity) {
  // hasOwn keeps a type such as "constructor" from finding what objects inherit.
  if (Object.hasOwn(beforeLogin, frame.type)) return beforeLogin[frame.type]?.(server, session, frame);
  if (!Object.hasOwn(afterLogin, frame.type)) return;
  // The throw also ends the loop in processRequest: frames before this one have taken effect,
  // those after it are not handled.
  expectSessionToBeAuthenticated(session);
  afterLogin[frame.type]?.(server, session, frame);
}
