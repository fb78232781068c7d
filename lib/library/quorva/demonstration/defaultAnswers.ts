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
import { EoQVResponseTasks } from "../../tasks/EoQVResponseTasks";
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
  const message = new type();
  message.assign({ ...content, Id: 0, Sequence: 2 });
  return JSON.parse(stringifyToJson(message));
}

function makeResponseResult(): Answer {
  lastResult += 1;
  const answer = makeResponse(EoQVResult, { Success: "irSuccess", ErrorMessage: "" });
  return { ...answer, Sequence: lastResult };
}

const answers: Readonly<Record<string, (data: TutorialData) => Answer>> = {
  // The same for every login: it keeps nobody out.
  Login: () => ({ type: "Challenge", Challenge: "0123456789abcdef" }),
  Response: makeResponseResult,
  RequestSettingsCompany: ({ companySettings }) => makeResponse(EoQVResponseSettingsCompany, companySettings),
  RequestTasks: ({ rides, taskDetails }) =>
    makeResponse(EoQVResponseTasks, { Tasks: { Items: taskDetails }, Rides: { Items: rides } }),
  // Nobody's hours are registered.
  RequestSettingsOperator: ({ operatorSettings }) =>
    makeResponse(EoQVResponseSettingsOperator, { ...operatorSettings, ActivitiesEnabled: false }),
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
  RequestLogo: () => makeResponse(EoQVResponseLogo, { LogoId: 1, Data: logo.slice(logo.indexOf(",") + 1) }),
  RequestColorProfile: () =>
    makeResponse(EoQVResponseColorProfile, { Success: "irSuccess", Data: JSON.stringify(colors) }),
  Pos: makeResponseResult,
  ChatMessageSend: makeResponseResult,
  ChatMessageRead: makeResponseResult,
  ActivityChanged: makeResponseResult,
  HardwareCode: makeResponseResult,
  RefuellingStop: makeResponseResult,
  Traces: makeResponseResult,
  ChangeOfRide: makeResponseResult,
  RequestTaskTypeExList: ({ taskTypes }) =>
    makeResponse(EoQVResponseTaskTypeExList, { TaskTypeExList: { Items: taskTypes } }),
  StorePod: makeResponseResult,
  RequestQuestionnaires: () => ({
    type: "ResponseQuestionnaires",
    QuestionnaireId: 489,
    Questionnaires: "[]",
  }),
  StoreQuestionnaireAnswer: makeResponseResult,
};

export const requestTypes: readonly string[] = Object.keys(answers);

/** Nothing for a request that the simulated server doesn't know. */
export function createDefaultResponse(request: string | { readonly type?: string }): Answer | undefined {
  const type = typeof request === "string" ? request : (request.type ?? "");
  return Object.hasOwn(answers, type) ? answers[type]?.(tutorialData(driversLanguage())) : undefined;
}
