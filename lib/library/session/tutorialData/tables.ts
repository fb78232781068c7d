/** The practice company's tables, as a server would send them. */
import { unsetDate } from "../../../helpers/unsetDate";
import { depot, phoneOf } from "./places";
import type { TutorialTexts } from "./texts";

/**
 * Object.entries gives the ids as text, so the lists compare with text and only Id becomes a
 * number. Whole numbers as keys come out in ascending order, however the texts are written.
 */
export const activities = ({ activities: names }: TutorialTexts) =>
  Object.entries(names).map(([id, Name]) => ({
    Id: Number(id),
    Name,
    Driving: ["2", "100"].includes(id),
    Profit: !["8", "11"].includes(id),
  }));

export const dialNumbers = ({ emergencyNumber }: TutorialTexts) => [
  { Name: emergencyNumber, Number: "112" },
  { Name: `${depot.Name} ${depot.City}`, Number: phoneOf(depot) },
];

/**
 * OperatorId 10 is the operator below who logs in as "t".
 */
export const operatorSettings = {
  Id: 4,
  UserId: 4,
  OperatorId: 10,
  ActivitiesEnabled: true,
  ScannerEnabled: true,
  CameraEnabled: true,
  PackagingEnabled: true,
  VehicleId: 5,
  DepotId: 0,
  MobileAccessRights: 1,
};

/** Each one's password is his login name, as its MD5. */
export const operators = [
  { Id: 0, OperatorId: 10, LoginName: "t", Name: "Tom Toeter", Cypher: "e358efa489f58062f10dd7316b65649e" },
  {
    Id: 0,
    OperatorId: 122,
    LoginName: "kim",
    Name: "Kim Kilometer",
    Cypher: "fb1eaf2bd9f2a7013602be235c305e7a",
  },
  { Id: 0, OperatorId: 123, LoginName: "b", Name: "Bert Bumper", Cypher: "92eb5ffee6ae2fec3ad71c777531578f" },
];

/**
 * The plan's packages and the package balances use these ids, but a good in the plan has the name
 * itself as its packing. A new packing needs the same spelling in both.
 */
const packingNames = { 1: "XL", 2: "FK", 3: "DS", 4: "BP", 5: "EP", 6: "CC", 7: "KR", 100: "RC" };
/**
 * The numbers themselves, so a row with an id that has no name doesn't compile.
 */
type PackingId = keyof typeof packingNames;

const packings = (...rows: [id: PackingId, amount: number][]) => ({
  Items: rows.map(([Id, Amount]) => ({ Id, Name: packingNames[Id], Amount })),
});

/**
 * The rows stay in the order given here, which isn't that of the ids. The second list has no
 * amounts and leaves out packing 100.
 */
export const responsePackingList = {
  PackingList: packings([4, 1], [3, 0], [100, 0], [7, 0], [2, 1], [6, 12], [5, 20], [1, 0]),
  PackagingForGoodEditing: packings([4, 0], [3, 0], [7, 0], [2, 0], [6, 0], [5, 0], [1, 0]),
};

export const problemStates = ({ problemStates: names }: TutorialTexts) =>
  Object.entries(names).map(([id, Name]) => ({ Id: Number(id), Name }));

/**
 * The ride ids 100, 101 and 102 and their days have to match what tasksIn gives its tasks, or
 * these would belong to no ride. Vehicle 12 is fourth in the list, so its plate is XX-00-04.
 */
export const rides = ({ ride }: TutorialTexts) =>
  ["2021-10-03", "2021-10-04", "2021-10-05"].map((day, i) => ({
    Id: 0,
    RideId: 100 + i,
    StartMomentPta: `${day}T09:13:27+02:00`,
    EndMomentPta: `${day}T16:00:00+02:00`,
    StartMomentAta: unsetDate,
    EndMomentAtd: unsetDate,
    VehicleName: licenceNumber(vehicleIds.indexOf(12)),
    MaterialName: "",
    MaterialName2: "",
    MaterialName3: "",
    NameManual: `${ride} ${depot.City} 1`,
    Notes: "",
    ...officeAs("AddressStart"),
    ...officeAs("AddressEnd"),
  }));

/**
 * Spread into a ride once for each prefix, since every ride starts and ends at the depot.
 */
const officeAs = (prefix: "AddressStart" | "AddressEnd") => ({
  [`${prefix}StreetOnly`]: depot.StreetOnly,
  [`${prefix}Number`]: depot.HouseNumber,
  [`${prefix}Zip`]: depot.PostalCode,
  [`${prefix}City`]: depot.City,
  [`${prefix}Country`]: depot.Country,
});

/**
 * The columns are Id, TaskTypeId, ActivityId and Code. Several types share a TaskTypeId: 1, 5, 7
 * and 1001 all have 1. Activities 9 and 10, for types 1 and 2, are the ActivitiesLoadId and
 * ActivitiesUnloadId of the company settings.
 */
export const taskTypes = ({ taskTypes: names }: TutorialTexts) =>
  (
    [
      [0, 0, 1, "?"],
      [1, 1, 9, "LA"],
      [2, 2, 10, "LO"],
      [3, 3, 1, "WS"],
      [4, 3, 2, "RT"],
      [5, 1, 1, "OP"],
      [6, 2, 1, "AF"],
      [7, 1, 1, "K"],
      [8, 2, 1, "O"],
      [1000, 3, 1, "TV"],
      [1001, 1, 1, "OB"],
      [1002, 2, 1, "AB"],
      [1003, 0, 1, "..."],
    ] as const
  ).map(([Id, TaskTypeId, ActivityId, Code]) => ({ Id, TaskTypeId, ActivityId, Name: names[Id], Code }));

/**
 * The percentage doesn't simply rise with the id: 10 stands at 60, just like 6. The company
 * settings refer to these ids, for instance 3 in TraceTypeIdGet and 9 in TraceTypeIdBring.
 */
export const traceTypes = ({ traceTypes: names }: TutorialTexts) =>
  (
    [
      [1, 0, 0xcccccc],
      [2, 20, 0x6060ff],
      [3, 30, 0x48c8ff],
      [4, 40, 0x48c8ff],
      [5, 50, 0x48c8ff],
      [6, 60, 0x48c8ff],
      [7, 70, 0x48c8ff],
      [8, 80, 0x48c8ff],
      [9, 100, 0x80ff80],
      [10, 60, 0x48c8ff],
    ] as const
  ).map(([TraceTypeId, Percentage, Color]) => ({
    TraceTypeId,
    Description: names[TraceTypeId],
    Percentage,
    Color,
  }));

/** In the order of their plates. Two of them share a number. */
const vehicleIds = [
  29, 31, 7, 12, 30, 6, 36, 23, 20, 4, 21, 3, 18, 27, 10, 16, 24, 17, 25, 35, 26, 33, 9, 15, 11, 14, 22, 22,
  34, 32, 28, 8, 1, 19, 2,
];
/**
 * Counts from the place in the list, not from the vehicle's id: index 0 is XX-00-01. Inserting a
 * vehicle shifts the plates of all that follow.
 */
const licenceNumber = (index: number) => `XX-00-${String(index + 1).padStart(2, "0")}`;

/**
 * Number 22 occurs twice, with the plates XX-00-27 and XX-00-28. So only the plate tells all
 * vehicles apart, and a lookup by Id can find two.
 */
export const vehicles = vehicleIds.map((Id, i) => ({
  Id,
  Number: String(Id),
  LicenceNumber: licenceNumber(i),
  Brand: "Wielewaal",
  Model: "Bestel 3",
}));
