/** What the simulated server says to each request: the company is that of the tutorial, and all is well. */
import { EoQVResult } from "../../../base/EoQVResult";
import type { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import type { RecordClass } from "../../../helpers/fieldRegistry";
import { stringifyToJson } from "../../../helpers/serialization";
import { EoQVResponseActivities } from "../../lookupTables/EoActivity";
import { EoQVResponseColorProfile } from "../../lookupTables/EoColorProfile";
import { EoQVResponseDialNumbers } from "../../lookupTables/EoDialNumber";
import { EoQVResponseLogo } from "../../lookupTables/EoLogo";
import { EoQVResponseOperators } from "../../lookupTables/EoOperator";
import { EoQVResponseSettingsOperator } from "../../lookupTables/EoOperatorSettings";
import { EoQVResponsePackagesBalance } from "../../lookupTables/EoPackageBalances";
import { EoQVResponsePackingList } from "../../lookupTables/EoPacking";
import { EoQVResponseProblemstatusList } from "../../lookupTables/EoProblemState";
import { EoQVResponseTaskTypeExList } from "../../lookupTables/EoTaskTypeEx";
import { EoQVResponseTraceTypes } from "../../lookupTables/EoTraceType";
import { EoQVResponseVehicles } from "../../lookupTables/EoVehicle";
import { EoQVResponseSettingsCompany } from "../../session/companySettings/EoQVResponseSettingsCompany";
import { driversLanguage } from "../../session/tutorialData/loadTutorialRecords";
import {
  getBalancesResponse,
  type TutorialData,
  tutorialData,
} from "../../session/tutorialData/tutorialData";
import { EoQVResponseTasks } from "../../tasks/records/EoQVResponseTasks";
import logo from "./logo.png?inline";

type Answer = Readonly<Record<string, unknown>>;

const colors = {
  "rgb-light-main-bg": "rgb(241,225,225)",
  "rgb-light-main-txt": "rgb(26,0,0)",
  "rgb-light-header-footer-bg": "rgb(226,241,241)",
  "rgb-light-header-footer-txt": "rgb(0,102,87)",
  "rgb-light-accent": "rgb(0,200,164)",
  "rgb-dark-main-bg": "rgb(26,0,0)",
  "rgb-dark-main-txt": "rgb(255,225,225)",
  "rgb-dark-header-footer-bg": "rgb(0,81,69)",
  "rgb-dark-header-footer-txt": "rgb(226,241,241)",
  "rgb-dark-accent": "rgb(0,200,164)",
};

/** The sequence of the last result, counted as long as the app runs. */
let lastResult = 1;

/**
 * A message of the class as it travels. Fields that it doesn't have are left out, those that are missing get their
 * defaults.
 */
export function makeResponse(type: RecordClass<QuorvaMsgEntityBase>, content: object): Answer {
  // Id and Sequence stand after the spread, so they win over whatever the content brings. The 0 is
  // a placeholder: getResponse of MockWebsocket takes Id out again and puts in that of the
  // request, if it has one.
  const message = new type();
  message.assign({ ...content, Id: 0, Sequence: 2 });
  // The round trip through JSON turns the instance into a plain record that shares no object with
  // the tutorial data, so a change to an answer can't reach those data.
  return JSON.parse(stringifyToJson(message));
}

export function makeResponseResult(Success = "irSuccess", ErrorMessage = ""): Answer {
  // Raised before use: from 1, the first result carries 2 and the second 3. The new number has to
  // follow the spread below, or the fixed 2 of makeResponse would win.
  lastResult += 1;
  return { ...makeResponse(EoQVResult, { Success, ErrorMessage }), Sequence: lastResult };
}

/**
 * The inlined picture is a data URL, and only what follows its comma is sent:
 * "data:image/png;base64,AAAA" becomes "AAAA". Without a comma indexOf gives -1, so the slice
 * begins at 0 and the text stays whole.
 */
const mockLogo = logo.slice(logo.indexOf(",") + 1);

export const makeResponseLogo = () => makeResponse(EoQVResponseLogo, { LogoId: 1, Data: mockLogo });

/**
 * Data is a text in itself: the colours are encoded as JSON here and once more with the whole
 * message, so a reader has to parse twice.
 */
export const makeResponseColorProfile = (Success = "irSuccess") =>
  makeResponse(EoQVResponseColorProfile, { Success, Data: JSON.stringify(colors) });

/**
 * The table below calls its functions with the tutorial data. Entered there directly,
 * makeResponseResult would get those data as its Success.
 */
const confirmed = () => makeResponseResult();

/**
 * Keyed by the type of the request. The values are functions, so an answer is built when it is
 * asked for, from the data handed in. A key added here also enters requestTypes, and MockWebsocket
 * then stores an answer for it at each reset.
 */
const answers: Readonly<Record<string, (data: TutorialData) => Answer>> = {
  // The same for every login: it keeps nobody out.
  Login: () => ({ type: "Challenge", Challenge: "0123456789abcdef" }),
  Response: confirmed,
  RequestSettingsCompany: ({ companySettings }) => makeResponse(EoQVResponseSettingsCompany, companySettings),
  RequestTasks: ({ rides, taskDetails }) =>
    makeResponse(EoQVResponseTasks, { Tasks: { Items: taskDetails }, Rides: { Items: rides } }),
  // Nobody's hours are registered.
  RequestSettingsOperator: ({ operatorSettings }) =>
    makeResponse(EoQVResponseSettingsOperator, { ...operatorSettings, ActivitiesEnabled: false }),
  // The list travels one level down, as Items of a named record, and so do the other lists below.
  RequestOperators: ({ operators }) =>
    makeResponse(EoQVResponseOperators, { Operators: { Items: operators } }),
  RequestVehicles: ({ vehicles }) => makeResponse(EoQVResponseVehicles, { Vehicles: { Items: vehicles } }),
  RequestActivities: ({ activities }) =>
    makeResponse(EoQVResponseActivities, { Activities: { Items: activities } }),
  RequestPackingList: ({ responsePackingList }) => makeResponse(EoQVResponsePackingList, responsePackingList),
  RequestProblemstatusList: ({ problemStates }) =>
    makeResponse(EoQVResponseProblemstatusList, { ProblemstatusList: { Items: problemStates } }),
  RequestDialNumbers: ({ dialNumbers }) =>
    makeResponse(EoQVResponseDialNumbers, { DialNumbers: { Items: dialNumbers } }),
  RequestTraceTypes: ({ traceTypes }) =>
    makeResponse(EoQVResponseTraceTypes, { TraceTypes: { Items: traceTypes } }),
  RequestPackagesBalance: (data) => makeResponse(EoQVResponsePackagesBalance, getBalancesResponse(data)),
  RequestLogo: makeResponseLogo,
  RequestColorProfile: () => makeResponseColorProfile(),
  Pos: confirmed,
  ChatMessageSend: confirmed,
  ChatMessageRead: confirmed,
  ActivityChanged: confirmed,
  HardwareCode: confirmed,
  RefuellingStop: confirmed,
  Traces: confirmed,
  ChangeOfRide: confirmed,
  RequestTaskTypeExList: ({ taskTypes }) =>
    makeResponse(EoQVResponseTaskTypeExList, { TaskTypeExList: { Items: taskTypes } }),
  StorePod: confirmed,
  // Written out without makeResponse, so it has no Id or Sequence of its own. Questionnaires is a
  // list as JSON text, here an empty one. askQuestions and demoData put other answers in its
  // place.
  RequestQuestionnaires: () => ({
    type: "ResponseQuestionnaires",
    QuestionnaireId: 489,
    Questionnaires: "[]",
  }),
  StoreQuestionnaireAnswer: confirmed,
};

export const requestTypes: readonly string[] = Object.keys(answers);

/** Nothing for a request that the simulated server doesn't know. */
export function createDefaultResponse(request: string | { readonly type?: string }): Answer | undefined {
  const type = typeof request === "string" ? request : (request.type ?? "");
  // Object.hasOwn keeps inherited names out: for "toString" a plain lookup would find a function
  // of Object.prototype and call it. The tutorial data are fetched only for a known type, in the
  // language that applies at the call.
  return Object.hasOwn(answers, type) ? answers[type]?.(tutorialData(driversLanguage())) : undefined;
}
