/*
 * Checks how records are read from the server's JSON: the defaults of absent fields, values
 * derived from other fields, and raw data kept beside the typed fields. The last test guards which
 * answers can be found by name in referenceAnswers.
 */
import { expect, test } from "vitest";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { parseJson } from "../../helpers/serialization";
import { readMessage } from "../quorva/receivedMessages";
import { EoPackingList } from "./EoPacking";
import { EoQVResponseCheckBarcodeExist } from "./EoQVResponseCheckBarcodeExist";
import { EoQVResponseQuestionnairesProfile } from "./EoQVResponseQuestionnairesProfile";
import { EoRide } from "./EoRide";
import { EoTaskTypeEx } from "./EoTaskTypeEx";
import { EoVehicle } from "./EoVehicle";
import { referenceAnswers } from "./referenceAnswers";

// Only the fields named in a row are compared. The NaN matters to PackingController: it equals no
// sequence of the settings, so a packing list that was never fetched does not pass for up to date.
test.each<[RecordClass, object]>([
  [EoTaskTypeEx, { Name: "onbekend", Code: "?" }],
  [EoVehicle, { Number: "0" }],
  [EoRide, { RideId: -1, Notes: "" }],
  [EoPackingList, { PackingList: [], Sequence: Number.NaN }],
])("%o reads what the server left out as its default", (type, expected) => {
  expect(parseJson("{}", type)).toMatchObject(expected);
});

test("a ride's addresses carry its name and are new records each time", () => {
  const ride = make(EoRide, {
    NameManual: "Noord",
    AddressEndStreetOnly: "Dam",
    AddressEndNumber: "1",
    AddressEndCity: "Tiel",
  });
  // Street joins the street and the number, while HouseNumber holds the number once more by
  // itself.
  expect(ride.AddressEnd).toMatchObject({ Name: "Noord", Street: "Dam 1", HouseNumber: "1", City: "Tiel" });
  // The change lands on a record that nobody keeps. The next read builds another from the ride's
  // own fields, so the city is Tiel again.
  ride.AddressEnd.City = "Ede";
  expect(ride.AddressEnd.City).toBe("Tiel");
});

test("only the server's verdict tells that a barcode exists", () => {
  const read = (message: object) => parseJson(JSON.stringify(message), EoQVResponseCheckBarcodeExist);
  expect(read({ BarcodeResult: "bcrExist", GoodId: 5 })).toMatchObject({ Found: true, GoodId: 5 });
  // The message claims Found itself, and the verdict in BarcodeResult must overrule that.
  expect(read({ BarcodeResult: "bcrUnknown", Found: true })).toMatchObject({ Found: false });
});

test("a questionnaire can read whatever the server tells", () => {
  const message = { Id: 4, type: "ResponseQuestionnairesProfile", Good: { Width: 80 }, Success: "irSuccess" };
  const answer = readMessage(EoQVResponseQuestionnairesProfile, message);
  expect(answer).toMatchObject({ Good: { Width: 80 }, _QVRaw: { Success: "irSuccess" } });
  // The raw part must survive being written out again, or a stored answer would lose what the
  // questionnaire reads from it.
  expect(answer.toJSON()).toContain('"_QVRaw":{"Good":{"Width":80}');
});

test("answers are found by name, and only those of the reference data", () => {
  expect(referenceAnswers.get("EoQVResponseVehicles")?.name).toBe("EoQVResponseVehicles");
  // Both facts stand in one array, so a failure shows them together. The 13 has to change along
  // with the number of entries in referenceAnswers.
  expect([referenceAnswers.size, referenceAnswers.has("EoQVResponseTasks")]).toEqual([13, false]);
});
