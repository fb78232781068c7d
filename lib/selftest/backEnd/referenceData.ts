/** A transport company that doesn't exist, with one driver. */
import { make } from "../../helpers/make";
import { EoActivity } from "../../library/lookupTables/EoActivity";
import { EoQVResponseColorProfile } from "../../library/lookupTables/EoColorProfile";
import { EoDialNumber } from "../../library/lookupTables/EoDialNumber";
import { EoQVResponseLogo } from "../../library/lookupTables/EoLogo";
import { EoPacking } from "../../library/lookupTables/EoPacking";
import { EoProblemState } from "../../library/lookupTables/EoProblemState";
import { EoTaskTypeEx } from "../../library/lookupTables/EoTaskTypeEx";
import { EoVehicle } from "../../library/lookupTables/EoVehicle";
import { EoQuorvaHost } from "../../library/ruz/EoQuorvaHost";
import { settings } from "../../settings";
import { tableSequence } from "./defaultCompanySettings";
import bikes from "./logos/bikes.png?inline";
import company from "./logos/company.gif?inline";
import freight from "./logos/freight.png?inline";
import ideas from "./logos/ideas.png?inline";
import type { ZQOperatorRecord } from "./ZQDataSet";
import type { EndPoint } from "./ZQSimulationSettings";

/**
 * Name and password come from the settings of the test driver, so a test logs in with those same
 * values. OperatorId 1 must stay equal to the one that newTask writes into each task.
 */
export function defaultOperators(): ZQOperatorRecord[] {
  return [
    {
      LoginName: settings.testDriver.userName,
      Password: settings.testDriver.password,
      Name: "Wiel Rijgraag",
      OperatorId: 1,
      UserId: 1,
      VehicleId: 1,
      ActivitiesEnabled: true,
      CameraEnabled: true,
      PackagingEnabled: true,
      ScannerEnabled: true,
    },
  ];
}

/**
 * The first number points into the list of activities below, counted from 1: 9 is Load, 10 is
 * Unload, 8 is Pause and 1 is Miscellaneous. The second is what a task names in TaskTypeIdEx, so
 * 1, 2, 12 and 13 have to stay for defaultTasks.
 */
const taskTypes: [activityId: number, taskTypeId: number, name: string, code: string][] = [
  [9, 1, "Load", "L"],
  [10, 2, "Unload", "U"],
  [10, 33, "Change", "CH"],
  [1, 4, "Return", "RT"],
  [9, 5, "Attach", "AT"],
  [10, 6, "Detach", "DT"],
  [9, 7, "Couple", "C"],
  [10, 8, "Decouple", "DC"],
  [1, 9, "Unknown", "?"],
  [8, 10, "Pause", "PS"],
  [8, 11, "Rest", "ZZ"],
  [9, 12, "Load at depot", "LD"],
  [10, 13, "Unload at depot", "UD"],
];

/**
 * Id is the place in the list and may differ from TaskTypeId: the third line has Id 3 and
 * TaskTypeId 33.
 */
export const defaultTaskTypes = () =>
  taskTypes.map(([ActivityId, TaskTypeId, Name, Code], i) =>
    EoTaskTypeEx.new({ Id: i + 1, ActivityId, TaskTypeId, Name, Code }),
  );

/**
 * The order determines the ids. The company settings name 2, 9 and 10 for driving, loading and
 * unloading, and the task types above use them as well, so a new activity belongs at the end.
 */
const activities = [
  "Miscellaneous",
  "Driving",
  "To Fuel",
  "Waiting",
  "Business affairs",
  "Office / Shed work",
  "Washing vehicle",
  "Pause",
  "Load",
  "Unload",
  "Private",
  "Traffic jam",
];
/**
 * Names in these two lists must be spelled as in activities; one that differs simply matches
 * nothing.
 */
const onTheRoad = ["Driving", "Traffic jam"];
const ownTime = ["Pause", "Private"];

/**
 * Driving holds for ids 2 and 12. Profit holds for all but 8 and 11, the driver's own time.
 */
export const defaultActivities = () =>
  activities.map((name, i) =>
    EoActivity.new({
      Id: i + 1,
      Name: name,
      Driving: onTheRoad.includes(name),
      Profit: !ownTime.includes(name),
    }),
  );

/** The company keeps the app's own colours. */
export const defaultColorProfile = () => make(EoQVResponseColorProfile, { Sequence: tableSequence });

/**
 * A function and not a constant, like the other tables here, so that each data set gets records of
 * its own.
 */
export const defaultDialNumbers = () => [
  EoDialNumber.new({ Name: "Emergency services", Number: "112" }),
  EoDialNumber.new({ Name: "Pechhulp Stilgevallen", Number: "+31 00 000 0001" }),
  EoDialNumber.new({ Name: "Torenvalk Truckhulp", Number: "+31 00 000 0002" }),
];

/** Logo 1 is the company's own; the customers of the tasks have the others. */
export const defaultLogos = () =>
  [company, ideas, freight, bikes].map((dataUrl, i) =>
    EoQVResponseLogo.new({
      LogoId: i + 1,
      Sequence: tableSequence,
      Data: dataUrl.slice(dataUrl.indexOf(",") + 1),
    }),
  );

/**
 * Tasks refer to these by place, counted from 1: the stops use 2, 3 and 4, so a new packing
 * belongs at the end.
 */
const packings = [
  "Unpacked",
  "Euro-pallet",
  "Karton box",
  "Proefrit-pallet",
  "RolContainer",
  "Bag",
  "Enveloppe",
];

/**
 * The amounts start at 0; how many units change hands stands in the package transactions of a
 * task.
 */
export const defaultPackingList = () =>
  packings.map((name, i) => EoPacking.new({ Id: i + 1, Amount: 0, Name: name }));

const problems = ["Absent", "Refused", "Wronge address", "Incomplete", "Manco"];

/**
 * The ids go up by hundreds, from 5100 for the first to 5500 for the fifth.
 */
export const defaultProblemStates = () =>
  problems.map((name, i) => EoProblemState.new({ Id: 5100 + i * 100, Name: name }));

/**
 * The first one gives its name to both rides in defaultTasks. Brand and model may occur twice; the
 * licence number tells the vehicles apart.
 */
const vehicles: [brand: string, model: string, licenceNumber: string][] = [
  ["Wielewaal", "Bestel 3", "XX-00-01"],
  ["Torenvalk", "T 1200", "XX-00-02"],
  ["Wielewaal", "Bestel 3", "XX-00-03"],
  ["Krekel", "Mini", "XX-00-04"],
  ["Krekel", "Mini", "XX-00-05"],
];

/**
 * Number is the id written as text, so the first vehicle has Id 1 and Number "1".
 */
export const defaultVehicles = () =>
  vehicles.map(([Brand, Model, LicenceNumber], i) =>
    EoVehicle.new({ Id: i + 1, Brand, Model, LicenceNumber, Number: `${i + 1}` }),
  );

/**
 * One host, for the company of the test driver, at the end point that the caller passes in.
 * serveRuzRequest hands out this list when the app asks for the servers of the company.
 */
export const defaultRuzEntries = ([host, port]: EndPoint) => [
  EoQuorvaHost.new({ CompanyId: settings.testDriver.companyId, Host: host, HttpPort: port, Order: 1 }),
];
