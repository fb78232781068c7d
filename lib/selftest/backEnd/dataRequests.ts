/** The app asks for the company's tables and the driver's tasks. Each answer is a copy of the data as they are now. */
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { md5 } from "../../helpers/md5";
import { EoQVResponseActivities } from "../../library/lookupTables/EoActivity";
import { EoQVResponseDialNumbers } from "../../library/lookupTables/EoDialNumber";
import { EoOperator, EoQVResponseOperators } from "../../library/lookupTables/EoOperator";
import { EoQVResponseSettingsOperator } from "../../library/lookupTables/EoOperatorSettings";
import { EoQVResponsePackingList } from "../../library/lookupTables/EoPacking";
import { EoQVResponseProblemstatusList } from "../../library/lookupTables/EoProblemState";
import { EoQVResponseTaskTypeExList } from "../../library/lookupTables/EoTaskTypeEx";
import { EoQVResponseTraceTypes } from "../../library/lookupTables/EoTraceType";
import { EoQVResponseVehicles } from "../../library/lookupTables/EoVehicle";
import type { Handler } from "./requestHandlers";
import { sendAnswer, sendFailureResponse } from "./responses";
import { cancelNotifiyTasksChangedEvent } from "./taskNotice";
import type { ZQDataSet, ZQOperatorRecord } from "./ZQDataSet";

/**
 * Makes the handler for one table. The content function runs at each request and not when
 * dataRequests is built, so a change in the data set shows in the next answer.
 */
function answerWith(type: RecordClass<QuorvaMsgEntityBase>, content: (data: ZQDataSet) => object): Handler {
  return ({ Data }, session, frame) => {
    const answer = new type();
    answer.assign(content(Data));
    sendAnswer(session, frame, answer);
  };
}

/** The password itself never leaves the company. */
const operatorForApp = ({ Password, LoginName, OperatorId, Name }: ZQOperatorRecord) =>
  EoOperator.new({ Cypher: md5(Password), LoginName, OperatorId, Name });

const requestTasks: Handler = ({ Data }, session, frame) => {
  // Without an Id there is no answer, and a notice that is still scheduled stays so.
  if (!frame.Id) return;
  // This answer brings the tasks themselves, so the notice that processResponse scheduled at login
  // has nothing left to tell.
  cancelNotifiyTasksChangedEvent(session);
  // The filters below replace the Items of the clone. Done on Data.Tasks itself, they would drop
  // the tasks of other operators from the data set for good.
  const answer = Data.Tasks.clone();
  const { Tasks, Rides } = answer;
  Tasks.Items = Tasks.Items.filter(
    (task) => task.OperatorId === session.Operator?.OperatorId && !Data.taskIsToOldToSendToClient(task),
  );
  // Has to come after the filter on tasks, because a ride stays only while one of the remaining
  // tasks names it. If the tasks of ride 2 are all too old or meant for someone else, ride 2 goes
  // too.
  Rides.Items = Rides.Items.filter(({ RideId }) => Tasks.Items.some((task) => task.RideId === RideId));
  sendAnswer(session, frame, answer);
};

/**
 * An unknown id gets a failure that names it, so the request doesn't stay without a reply.
 */
const requestLogo: Handler = ({ Data }, session, frame) => {
  const logo = Data.lookupLogo(frame.LogoId);
  if (logo) sendAnswer(session, frame, logo.clone());
  else sendFailureResponse(session, frame, `Logo not found: ${frame.LogoId}`);
};

/**
 * Takes its values from the operator that processResponse has put in the session at login, not
 * from the data set.
 */
const requestSettingsOperator: Handler = (_server, session, frame) => {
  const answer = new EoQVResponseSettingsOperator();
  answer.assign(session.Operator);
  sendAnswer(session, frame, answer);
};

/**
 * Pushes straight into SendBuffer, where the other handlers here go through sendAnswer with the
 * frame they reply to.
 */
const requestDialNumbers: Handler = ({ Data }, session) => {
  const answer = new EoQVResponseDialNumbers();
  answer.DialNumbers.assign({ Items: Data.DialNumbers });
  // The app asks without an id and knows the answer by its type.
  session.SendBuffer.push(answer);
};

/**
 * The handlers by the name of the request. Plain lists go through answerWith, wrapped as Items;
 * data that are kept as a complete answer record are cloned and sent; a request that must choose
 * or check something has a function of its own.
 */
export const dataRequests: Record<string, Handler> = {
  RequestActivities: answerWith(EoQVResponseActivities, ({ Activities }) => ({
    Activities: { Items: Activities },
  })),
  // Success is set on the clone, so the stored profile is not touched by it.
  RequestColorProfile: ({ Data }, session, frame) =>
    sendAnswer(session, frame, Object.assign(Data.ColorProfile.clone(), { Success: "irSuccess" })),
  RequestDialNumbers: requestDialNumbers,
  RequestLogo: requestLogo,
  RequestOperators: answerWith(EoQVResponseOperators, ({ Operators }) => ({
    Operators: { Items: Operators.map(operatorForApp) },
  })),
  RequestPackingList: answerWith(EoQVResponsePackingList, ({ PackingList }) => ({
    PackingList: { Items: PackingList },
  })),
  RequestProblemstatusList: answerWith(EoQVResponseProblemstatusList, ({ ProblemStates }) => ({
    ProblemstatusList: { Items: ProblemStates },
  })),
  // The stored record already has the form of an answer. sendAnswer gets a clone, so whatever it
  // does to the answer leaves the stored record's own fields alone.
  RequestQuestionnaires: ({ Data }, session, frame) =>
    sendAnswer(session, frame, Data.Questionnaires.clone()),
  // Reads the settings at the moment of asking, so a setting that a test has changed since the
  // start goes along.
  RequestSettingsCompany: ({ Data }, session, frame) =>
    sendAnswer(session, frame, Data.CompanySettings.clone()),
  RequestSettingsOperator: requestSettingsOperator,
  RequestTaskTypeExList: answerWith(EoQVResponseTaskTypeExList, ({ TaskTypes }) => ({
    TaskTypeExList: { Items: TaskTypes },
  })),
  RequestTasks: requestTasks,
  RequestTraceTypes: answerWith(EoQVResponseTraceTypes, ({ TraceTypes }) => ({
    TraceTypes: { Items: TraceTypes },
  })),
  RequestVehicles: answerWith(EoQVResponseVehicles, ({ Vehicles }) => ({ Vehicles: { Items: Vehicles } })),
};
