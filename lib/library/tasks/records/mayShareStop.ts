/** Whether two tasks may belong to one stop. */
import { isNullEmptyOrWhiteSpace, trim } from "../../../helpers/strings";
import type { EoTask } from "./EoTask";
import type { EoTaskAddress } from "./EoTaskAddress";
import type { EoTaskDetails } from "./EoTaskDetails";
import type { EoTaskSettings } from "./EoTaskSettings";

type Reader = (details: EoTaskDetails) => unknown;

/**
 * Turns field names of the address into readers that fetch the value only when two tasks are
 * compared.
 */
const ofAddress = (...names: (keyof EoTaskAddress)[]): Reader[] =>
  names.map((name) => (details) => details.Address[name]);

/** What the words of the company setting make tasks of one stop agree in. */
const comparedByWord = new Map<string, Reader[]>([
  ["address", ofAddress("Street", "PostalCode", "City", "Country", "CountryCodeCompact")],
  ["companyname", ofAddress("Name")],
  ["contactname", ofAddress("Contact")],
  ["premise", ofAddress("Premise")],
  ["referenceyour", [(details) => details.ReferenceYour]],
  ["referenceour", [(details) => details.ReferenceOur]],
  ["instructions", [(details) => details.Instructions]],
  ["informationfromtemplate", [(details) => details.InformationFromTemplate]],
  ["clientname", [(details) => details.Client.Name]],
]);

/**
 * Wider than the word "address" in the map: name, care-of, premise and region count as well. The
 * contact doesn't.
 */
const recipient = ofAddress(
  "Name",
  "CareOf",
  "Premise",
  "Street",
  "PostalCode",
  "Region",
  "City",
  "Country",
  "CountryCodeCompact",
);

const comparedSettings: (keyof EoTaskSettings)[] = [
  "MandatoryFillPopOrPod",
  "PhotoMandatoryForTaskCompletion",
  "ScanContinueWhileIncomplete",
];

/**
 * Values are compared strictly, so null and an empty string differ, as do "Main St" and "main st".
 * An empty list of readers means agreement.
 */
const agreeIn = (readers: Reader[], first: EoTaskDetails, second: EoTaskDetails) =>
  readers.every((read) => read(first) === read(second));

export function hasSameRecipient(first: EoTask, second: EoTask): boolean {
  return agreeIn(recipient, first.Details, second.Details);
}

export function hasSameSettings(first: EoTask, second: EoTask): boolean {
  const [one, other] = [first.Details.Settings, second.Details.Settings];
  // Two tasks without settings agree; one with and one without don't, even where the values would
  // be the defaults.
  if (!one || !other) return !one && !other;
  return comparedSettings.every((name) => one[name] === other[name]);
}

/** `fieldList` is the company's choice of what has to agree; without one it is the whole recipient. */
export function canConsolidateWithTask(first: EoTask, second: EoTask, fieldList: unknown): boolean {
  // The company's choice comes on top of these conditions and can't loosen them: another user,
  // type, ride, completion state or differing settings keep two tasks apart whatever `fieldList`
  // says.
  return (
    first.UserId === second.UserId &&
    first.Details.TaskTypeIdEx === second.Details.TaskTypeIdEx &&
    !first.isSimpleTask() &&
    !second.isSimpleTask() &&
    first.IsCompleted === second.IsCompleted &&
    !first.IsDeleted &&
    !second.IsDeleted &&
    first.isSameTaskType(second) &&
    first.isSameRide(second) &&
    hasSameSettings(first, second) &&
    agreeInFieldList(first, second, fieldList)
  );
}

function agreeInFieldList(first: EoTask, second: EoTask, fieldList: unknown): boolean {
  if (isNullEmptyOrWhiteSpace(fieldList)) return hasSameRecipient(first, second);
  // " Address,ClientName" gives "address" and "clientname", so capitals and spaces around the
  // words don't matter.
  const words = String(fieldList)
    .split(",")
    .map((word) => trim(word).toLowerCase());
  // A word that the map doesn't know has no readers and so rules nothing out: "address,foo"
  // compares just the address.
  return words.every((word) => agreeIn(comparedByWord.get(word) ?? [], first.Details, second.Details));
}
