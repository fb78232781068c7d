/*
 * Rewrites the data of a simulated company in place, so that its plan becomes one ride made of the
 * tasks in the table stops. The table chooses the tasks and gives each its kind, settings and
 * details. Trace types, a questionnaire and the company settings follow, and refer to each other
 * by the same ids, so a changed id has to change on both sides.
 */
import { make } from "../../lib/helpers/make";
import { EoTraceType } from "../../lib/library/lookupTables/EoTraceType";
import { TaskTypesIdEx as Kind } from "../../lib/library/lookupTables/TaskTypesIdEx";
import { RidesAskForMileageModeOption } from "../../lib/library/session/companySettings/options";
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import {
  EoTaskSettings,
  MandatoryFillOption,
  MandatoryPhotoForTaskOption,
  ScanContinueWhileIncompleteOption,
} from "../../lib/library/tasks/records/EoTaskSettings";
import { tableSequence } from "../../lib/selftest/backEnd/defaultCompanySettings";
import type { ZQDataSet } from "../../lib/selftest/backEnd/ZQDataSet";

/** What a scan says of a good. */
export const [pickedUp, delivered] = [1, 2];
export const paidInCash = "In cash";

const isLoaded = { ScanContinueWhileIncomplete: ScanContinueWhileIncompleteOption.Disallow };
const isSigned = { MandatoryFillPopOrPod: MandatoryFillOption.NameAndSignatureRequired };
const isShown = { PhotoMandatoryForTaskCompletion: MandatoryPhotoForTaskOption.Mandatory };

/** By task: what is to be done, what the driver can't leave out there, and what else is special. */
const stops: Record<number, [Kind, Partial<EoTaskSettings>?, Partial<EoTaskDetails>?]> = {
  1: [Kind.pickup, isLoaded],
  2: [Kind.coupleTrailer],
  3: [Kind.deliver, isSigned],
  4: [Kind.swap],
  5: [Kind.deliver, {}, { CashOnDelivery: 1250 }],
  6: [Kind.rest],
  7: [Kind.attachContainer, isShown],
  8: [Kind.return],
  9: [Kind.detachContainer],
  10: [Kind.pickup],
  11: [Kind.pickup],
};

/** One ride with a stop of each kind, and a company that wants to know everything that it can. */
export function planDay(data: ZQDataSet) {
  const { Tasks } = data.Tasks;
  // Tasks that the table doesn't list leave the plan. This comes before the loop, which therefore
  // finds an entry for each task that is left.
  Tasks.Items = Tasks.Items.filter(({ TaskId }) => stops[TaskId]);
  for (const task of Tasks.Items) {
    // Task 5, for example, becomes a delivery with empty settings and a CashOnDelivery of 1250.
    // The details are spread last, so they would win over the ride and the kind.
    const [kind, settings = {}, details] = stops[task.TaskId] ?? [Kind.unknown];
    Object.assign(task, { RideId: 1, TaskTypeIdEx: kind, ...details });
    // The settings are replaced, not merged with what the task had before.
    task.Settings = make(EoTaskSettings, settings);
  }
  // Two orders at one address are one stop.
  const { Address, TaskTypeId } = data.lookupTask(10) as EoTaskDetails;
  // The data must hold both tasks, 10 and 11.
  Object.assign(data.lookupTask(11) as EoTaskDetails, { Address, TaskTypeId });
  data.TraceTypes = [
    EoTraceType.new({ TraceTypeId: pickedUp, Description: "Picked up", Percentage: 50, Color: 0x2266cc }),
    EoTraceType.new({ TraceTypeId: delivered, Description: "Delivered", Percentage: 100, Color: 0x117733 }),
  ];
  // The option's value equals its title, so one constant serves to tap the answer and to recognise
  // it in what the company receives.
  const paid = {
    TriggeredBy: [[{ Content: ["Task", "FinishCashOnDelivery"] }]],
    Key: "paid",
    QuestionType: "Select",
    Title: "Paid?",
    Options: [{ Title: paidInCash, Value: paidInCash }],
  };
  // The questions travel as JSON text inside the record, not as an array.
  data.Questionnaires.assign({ QuestionnaireId: 28, Questionnaires: JSON.stringify([paid]) });
  data.CompanySettings.assign({
    QuestionnaireId: 28,
    RidesAskForMileageMode: RidesAskForMileageModeOption.Always,
    TraceTypeIdBring: delivered,
    TraceTypeIdGet: pickedUp,
    TraceTypesSequence: tableSequence,
    VersionKarvo: "2020.2.27.#0",
  });
}
