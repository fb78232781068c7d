/** What the simulated company shows at a demonstration, in place of its plain sample data. */
import {
  EoPackageBalance,
  EoPackageBalanceList,
  EoPackageBalances,
  EoQVResponsePackagesBalance,
} from "../../lookupTables/EoPackageBalances";
import { EoQVResponseSettingsCompany } from "../../session/companySettings/EoQVResponseSettingsCompany";
import * as options from "../../session/companySettings/options";
import { changeDates } from "../../session/tutorialData/changeDates";
import { companySettings } from "../../session/tutorialData/companySettings";
import { driversLanguage } from "../../session/tutorialData/loadTutorialRecords";
import { rides } from "../../session/tutorialData/tables";
import { textsIn } from "../../session/tutorialData/texts";
import { EoQVResponseTasks } from "../../tasks/records/EoQVResponseTasks";
import { createDefaultResponse, makeResponse } from "./defaultAnswers";
import { demoTasksIn } from "./demoTasks";
import type { AnswerOverride } from "./MockWebsocket";
import { questionnaireTesting, responseQuestionnaire } from "./questionnaires";

/** Less is asked of the driver than in the tutorial. */
const defaultSettings = {
  ...companySettings,
  AskForProblemstatus: options.AskForProblemStatusOption.DontAsk,
  MandatoryFillPod: options.MandatoryFillOption.NoRequirements,
  PositionOfCompletion: options.PositionAtCompletionOption.DontAddPositionToPOD,
  DontEditReferenceOur: true,
  DocumentScanningEnabled: false,
  ScanWithoutCamera: true,
  EnableTraceTypeDepotLoad: false,
  ScanContinueWhileIncompleteDepotLoad: options.ScanContinueWhileIncompleteOption.DoNothing,
  TraceTypeIdUnknownGet: 0,
  TraceTypeIdUnknownBring: 0,
};

/** The plan that the demonstration's driver gets. */
export function responseTasks(isWanted: (task: { TaskId: number; RideId: number }) => boolean = () => true) {
  const texts = textsIn(driversLanguage());
  // isWanted is called once for each task, in the order of the list. responseTasksSmallRide
  // depends on that, as its filter counts.
  const tasks = demoTasksIn(texts).filter(isWanted);
  // A ride stays only if at least one of its tasks was kept, so a filtered plan has no ride
  // without stops.
  const ridesOfTasks = rides(texts).filter(({ RideId }) => tasks.some((task) => task.RideId === RideId));
  const plan = changeDates({ Tasks: { Items: tasks }, Rides: { Items: ridesOfTasks } });
  return makeResponse(EoQVResponseTasks, plan);
}

/** A short one: the first stops of today's ride. */
export function responseTasksSmallRide() {
  // The count lives inside the call. Outside, it would go on from the previous plan, and a second
  // call would find no stops at all.
  let stops = 0;
  // The ride is compared first, so only stops of ride 101 raise the count. It goes up before it is
  // compared: the first three stops give 1, 2 and 3 and stay, the fourth gives 4 and drops out.
  return responseTasks(({ RideId }) => RideId === 101 && ++stops <= 3);
}

/** An answer of its own to one request, as who prepares the simulated server writes it. */
export const demo = (): AnswerOverride => ({
  requestKey: "RequestTasks",
  response: createDefaultResponse("RequestTasks") ?? {},
});

/**
 * Built anew at each call, so the language and the moment of the balances are those of the call.
 * Requests that aren't named here keep their usual answer. MockWebsocket takes such a list in its
 * constructor, where stored answers go before it, and in replaceUsualResponses.
 */
export function demoData(): AnswerOverride[] {
  return [
    { requestKey: "RequestTasks", response: responseTasks() },
    {
      requestKey: "RequestSettingsCompany",
      response: makeResponse(EoQVResponseSettingsCompany, defaultSettings),
    },
    { requestKey: "RequestQuestionnaires", response: responseQuestionnaire(questionnaireTesting) },
    {
      requestKey: "RequestPackagesBalance",
      response: makeResponse(EoQVResponsePackagesBalance, responsePackagesBalance()),
    },
  ];
}

/** Of one client. */
function responsePackagesBalance() {
  // There are balances above, at and below zero. The pair [6, -12] becomes a record with PackageId
  // 6 and Balance -12.
  const amounts: [packingId: number, balance: number][] = [
    [4, 8],
    [5, 70],
    [6, -12],
    [2, 0],
    [3, -1],
  ];
  const list = new EoPackageBalanceList(
    ...amounts.map(([PackageId, Balance]) => EoPackageBalance.new({ PackageId, Balance })),
  );
  // Date.now() makes the balances as fresh as the call that builds them.
  const client = EoPackageBalances.new({
    ClientId: 100,
    TaskIdForAddressBalancesLookup: 0,
    TaskIds: [24869],
    Balances: list,
    MomentRefreshed: Date.now(),
  });
  return { ClientBalancesList: { Items: [client] } };
}
