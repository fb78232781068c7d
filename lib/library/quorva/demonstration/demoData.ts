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
import { EoQVResponseTasks } from "../../tasks/EoQVResponseTasks";
import { makeResponse } from "./defaultAnswers";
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

export function demoData(): AnswerOverride[] {
  const texts = textsIn(driversLanguage());
  const plan = changeDates({ Tasks: { Items: demoTasksIn(texts) }, Rides: { Items: rides(texts) } });
  return [
    { requestKey: "RequestTasks", response: makeResponse(EoQVResponseTasks, plan) },
    {
      requestKey: "RequestSettingsCompany",
      response: makeResponse(EoQVResponseSettingsCompany, defaultSettings),
    },
    { requestKey: "RequestQuestionnaires", response: responseQuestionnaire(questionnaireTesting) },
    {
      requestKey: "RequestPackagesBalance",
      response: makeResponse(EoQVResponsePackagesBalance, { ClientBalancesList: { Items: [balances()] } }),
    },
  ];
}

function balances(): EoPackageBalances {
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
  return EoPackageBalances.new({
    ClientId: 100,
    TaskIdForAddressBalancesLookup: 0,
    TaskIds: [24869],
    Balances: list,
    MomentRefreshed: Date.now(),
  });
}
