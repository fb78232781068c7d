/*
 * Checks the controllers whose data carries a version number: the driver's settings, the packings
 * and the colour profile. A test puts the server's answer into `session.Quorva.content`, then
 * changes the number in the company settings or lets the connection authenticate, and looks at the
 * requests, the stored rows and the events that follow. `settle` has to come in between, since the
 * controllers work asynchronously. Replacing `session` by one over the same `DataStore` stands for
 * a restart.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dayMs } from "../../helpers/dates";
import { type FakeTablesSession, fakeTablesSession } from "../../testing/fakeTablesSession";
import { ColorProfilesController } from "./ColorProfilesController";
import { EoColorProfile } from "./EoColorProfile";
import { EoOperatorSettings } from "./EoOperatorSettings";
import { OperatorSettingsController } from "./OperatorSettingsController";
import { PackingController } from "./PackingController";

let session: FakeTablesSession;
/**
 * Advancing by 0 ms runs the pending promises and the timers that are due, while the clock stays
 * where it is.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

beforeEach(() => {
  vi.useFakeTimers();
  session = fakeTablesSession();
});
afterEach(() => void vi.useRealTimers());

async function login<T extends { initialize(): Promise<void>; loadSessionData(): Promise<void> }>(
  Controller: new (session: FakeTablesSession) => T,
): Promise<T> {
  const controller = new Controller(session);
  await controller.initialize();
  await controller.loadSessionData();
  return controller;
}

const profile = { Success: "irSuccess", Sequence: 7, Data: "{}" };

test.each<
  [
    string,
    new (session: FakeTablesSession) => { loadSessionData(): Promise<void>; initialize(): Promise<void> },
    "SettingsOperatorSequence" | "PackingListSequence" | "ColorProfileSequence",
    object,
  ]
>([
  ["RequestSettingsOperator", OperatorSettingsController, "SettingsOperatorSequence", { Sequence: 7 }],
  ["RequestPackingList", PackingController, "PackingListSequence", { Sequence: 7 }],
  ["RequestColorProfile", ColorProfilesController, "ColorProfileSequence", profile],
])(
  "%s goes out once for each version, and again when its answer was lost",
  async (type, Controller, key, message) => {
    // The number changes before the connection is there, and `content` holds no answer yet. Number
    // and login together must lead to a single request.
    await login(Controller);
    session.changeSetting(key, 7);
    session.Quorva.authenticate();
    await settle();
    expect(session.Quorva.takeRequests()).toEqual([type]);

    session.Quorva.content = { [type]: message };
    // Announces a new connection. Version 7 is still unanswered, so the login asks for it once
    // more, this time with success.
    session.Quorva.OnConnectionInfo.triggerEvent("Connecting to host");
    session.Quorva.authenticate();
    await settle();
    expect(session.Quorva.takeRequests()).toEqual([type]);

    session.Quorva.content = { [type]: { ...message, Sequence: 8 } };
    session.changeSetting(key, 8);
    await settle();
    expect(session.Quorva.takeRequests()).toEqual([type]);

    const { DataStore, CompanySettings } = session;
    session = fakeTablesSession(DataStore);
    // The new session doesn't have the company's number, so it is copied. It equals the stored
    // version 8, and therefore the login asks for nothing.
    session.CompanySettings.Item[key] = CompanySettings.Item[key];
    await login(Controller);
    session.Quorva.authenticate();
    await settle();
    expect(session.Quorva.takeRequests()).toEqual([]);
  },
);

test("tells each setting of the driver that changed, once all are stored", async () => {
  const operatorSettings = await login(OperatorSettingsController);
  const told: unknown[] = [];
  // Notes at each event what the settings and the store hold at that moment. `ScannerEnabled` is
  // already false in the event for `PackagingEnabled`, which shows that no event comes before
  // everything is taken over and stored.
  operatorSettings.OnOperatorSettingChanged.subscribeToEvent(null, (settings, name, oldValue, newValue) => {
    const stored = session.DataStore.rows(EoOperatorSettings);
    told.push([name, oldValue, newValue, settings.ScannerEnabled, stored[0]?.UserId]);
  });
  // `ScannerEnabled` comes as text and must arrive as the boolean false; the text itself would
  // count as true in a condition.
  session.Quorva.content.RequestSettingsOperator = {
    Sequence: 7,
    ScannerEnabled: "false",
    PackagingEnabled: false,
  };
  session.changeSetting("SettingsOperatorSequence", 7);
  await settle();
  expect(told).toEqual([
    ["PackagingEnabled", true, false, false, 7],
    ["ScannerEnabled", true, false, false, 7],
    ["Sequence", 0, 7, false, 7],
  ]);
});

test("what the office withdrew does not come back", async () => {
  session.Quorva.content = {
    RequestColorProfile: profile,
    RequestSettingsOperator: { Sequence: 7, ActivitiesEnabled: true },
  };
  await login(ColorProfilesController);
  await login(OperatorSettingsController);
  session.changeSetting("ColorProfileSequence", 7);
  session.changeSetting("SettingsOperatorSequence", 7);
  await settle();
  // `content` still holds the old answers, so any further request would bring the withdrawn values
  // back. The number 0 withdraws the colour profile; the settings have to go although their own
  // number stays 7.
  session.CompanySettings.Item.VersionKarvo = "2013.9.9.#0";
  session.changeSetting("ColorProfileSequence", 0);
  session.Quorva.authenticate();
  await settle();

  expect(session.DataStore.rows(EoColorProfile)).toMatchObject([{ Sequence: -1, Data: "" }]);
  expect(session.DataStore.rows(EoOperatorSettings)).toMatchObject([
    { Sequence: 0, ActivitiesEnabled: false },
  ]);
});

test("a refused colour profile is not asked for again on the same connection", async () => {
  const profiles = await login(ColorProfilesController);
  session.Quorva.content.RequestColorProfile = { Success: "irFailure", Data: "?" };
  session.changeSetting("ColorProfileSequence", 7);
  await settle();
  // No "Connecting to host" precedes this login, so it belongs to the same connection, and the
  // refused version 7 stays at one request.
  session.Quorva.authenticate();
  await settle();
  expect(session.Quorva.takeRequests()).toEqual(["RequestColorProfile"]);
  expect(profiles.Item.Data).toBe("");
});

test("packings without a version are fetched after every login, and no more may be added", async () => {
  session.Quorva.content.RequestPackingList = {
    Sequence: -2,
    PackingList: { Items: [{ Id: 1, Name: "Pallet", Amount: 9 }] },
    PackagingForGoodEditing: { Items: [{ Id: 2, Name: "Doos" }] },
  };
  const packing = await login(PackingController);
  // Written straight into the record, without announcing a change, so that each request below is
  // owed to a login.
  session.CompanySettings.Item.PackingListSequence = -2;
  for (let i = 0; i < 2; i++) {
    session.Quorva.authenticate();
    await settle();
  }
  expect(session.Quorva.takeRequests()).toHaveLength(2);
  expect(session.CompanySettings.stored).toMatchObject([{ RegistrationEmballage: false }, {}]);
  // Packing 2 stands only in `PackagingForGoodEditing`: its name can be found, but it is not among
  // the packings to choose from.
  expect([packing.lookupPackaging(2), packing.lookupPackagingForName(2)?.Name]).toEqual([undefined, "Doos"]);
});

test("packings stay until the office has listed none for a day, whatever becomes of the list's number and of the clock", async () => {
  const packing = await login(PackingController);
  // Lets the office publish a list under a number, over a new connection. Without further
  // arguments the list is empty.
  const list = (Sequence: number, ...Items: object[]) => {
    session.Quorva.content.RequestPackingList = { Sequence, PackingList: { Items } };
    session.Quorva.OnConnectionInfo.triggerEvent("Connecting to host");
    session.changeSetting("PackingListSequence", Sequence);
    return settle();
  };
  await list(7, { Id: 1 }, { Id: 2 });
  await list(8);
  expect(packing.PackingList).toHaveLength(2);
  // A list with content counts at once, even under a lower number than the last: packing 2 goes.
  await list(7, { Id: 1 });
  expect(packing.PackingList).toHaveLength(1);

  await list(9);
  // The first empty list under 9 now lies 30 days in the future. Measured from there the wait
  // would be 31 days, yet one day after the clock was set back has to be enough.
  vi.setSystemTime(Date.now() - 30 * dayMs);
  await list(9);
  expect(packing.PackingList).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(dayMs);
  await list(9);
  expect(packing.PackingList).toEqual([]);
});
