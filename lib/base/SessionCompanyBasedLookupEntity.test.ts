import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { field } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { FakeSession } from "../testing/fakeSession";
import { CompanyBasedLookupEntity } from "./CompanyBasedLookupEntity";
import { EntityBase } from "./EntityBase";
import { ItemCollectionEntityBase, itemsOf } from "./ItemCollectionEntityBase";
import { PersistedEntityBase } from "./PersistedEntityBase";
import { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import { SessionCompanyBasedLookupEntity } from "./SessionCompanyBasedLookupEntity";

class EoState extends PersistedEntityBase {}
class EoVehicle extends EntityBase {
  @field("string") Name = "";
}
@itemsOf(EoVehicle)
class EoVehicleList extends CompanyBasedLookupEntity<EoVehicle> {}
@itemsOf(EoVehicle)
class EoVehicles extends ItemCollectionEntityBase<EoVehicle> {}
class EoQVResponseVehicles extends QuorvaMsgEntityBase {
  @field(EoVehicles) Vehicles = new EoVehicles();
  @field(EoVehicles) Archive = new EoVehicles();
}

function answerWith(...names: string[]) {
  const answer = new EoQVResponseVehicles();
  answer.Vehicles.Items = names.map((Name) => make(EoVehicle, { Name }));
  return answer;
}

let session: FakeSession;
let vehicles: SessionCompanyBasedLookupEntity<EoVehicle, EoVehicleList>;
const names = () => vehicles.Items.map(({ Name }) => Name);
const storedNames = () =>
  session.DataStore.rows(EoVehicleList).map((list) => list.Items.map(({ Name }) => Name));

beforeEach(async () => {
  vi.useFakeTimers();
  session = new FakeSession();
  vehicles = new SessionCompanyBasedLookupEntity(
    EoState,
    session,
    EoVehicleList,
    "VehicleListSequence",
    "RequestVehicles",
    EoQVResponseVehicles,
  );
  await vehicles.initialize();
  await vehicles.loadSessionData();
  session.Quorva.answer = () => answerWith("DAF", "MAN");
});
afterEach(() => void vi.useRealTimers());

/** As the company settings controller does it: the new value is in the record before the event. */
function reportSequence(newValue: number) {
  const settings = session.CompanySettings.Item;
  settings.VehicleListSequence = newValue;
  session.CompanySettings.OnCompanySettingChanged.triggerEvent(settings, "VehicleListSequence", 5, newValue);
}

test("a new sequence number is accepted once its list is stored", async () => {
  const held = vehicles.Items;
  const changed = vehicles.OnChanged.next();
  reportSequence(6);
  expect(session.CompanySettings.Item.VehicleListSequence).toBe(5);
  expect(await changed).toEqual([held]);
  expect(names()).toEqual(["DAF", "MAN"]);
  expect(storedNames()).toEqual([["DAF", "MAN"]]);
  await vi.runAllTimersAsync();
  expect(session.CompanySettings.stored).toMatchObject([{ VehicleListSequence: 6 }]);
});

test.each<[string, number, () => void]>([
  ["the request fails", 6, () => (session.Quorva.answer = () => Promise.reject(new Error("refused")))],
  ["a logoff begins before the list is here", 6, () => (session.LogoffPending = true)],
  ["the table has no number any more", 0, () => {}],
])("the old number and list stay when %s", async (_, newValue, prepare) => {
  prepare();
  reportSequence(newValue);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(session.CompanySettings.Item.VehicleListSequence).toBe(5);
  expect(session.CompanySettings.stored).toEqual([]);
  expect(storedNames()).toEqual([]);
});

test("a list without a number is asked for once the settings name the server's version", async () => {
  const settings = session.CompanySettings.Item;
  const gate = vi.spyOn(vehicles, "shouldRequestEntities").mockReturnValue(false);
  session.Quorva.authenticate();
  await vi.advanceTimersByTimeAsync(5000);
  gate.mockRestore();
  for (let answer = 1; answer <= 2; answer++) {
    session.CompanySettings.OnCompanySettingChanged.triggerEvent(settings, "VersionKarvo", "0.0.0.0", "2.0");
    await vi.advanceTimersByTimeAsync(5000);
    expect(names()).toEqual(["DAF", "MAN"]);
  }
  expect(session.Quorva.sent).toHaveLength(1);
});

test("logins of the link in quick succession give one request, unless the list is up to date", async () => {
  for (let i = 0; i < 2; i++) {
    session.Quorva.authenticate();
    await vi.advanceTimersByTimeAsync(4000);
  }
  expect(session.Quorva.sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(session.Quorva.sent).toMatchObject([{ message: { type: "RequestVehicles" } }]);

  vehicles.Item.Sequence = 9;
  session.CompanySettings.Item.VehicleListSequence = 9;
  session.Quorva.authenticate();
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.Quorva.sent).toHaveLength(1);
});

test("the company's list is there after a restart, and an empty answer empties it", async () => {
  await vehicles.handleNewQuorvaResponse(answerWith("DAF"));
  await vehicles.clearSession();
  expect(names()).toEqual([]);
  await vehicles.loadSessionData();
  expect(names()).toEqual(["DAF"]);
  await vehicles.handleNewQuorvaResponse(answerWith());
  expect(storedNames()).toEqual([[]]);
});

test("a list that cannot be loaded says which, and gives way to the next one", async () => {
  await vehicles.handleNewQuorvaResponse(answerWith("DAF"));
  await vehicles.clearSession();
  session.DataStore.failure = new Error("disk");
  await expect(vehicles.loadSessionData()).rejects.toThrow(
    "EoVehicleList object can not be loaded, message: disk",
  );
  session.DataStore.failure = undefined;
  await vehicles.handleNewQuorvaResponse(answerWith("MAN"));
  expect(storedNames()).toEqual([["MAN"]]);
});
