/*
 * Runs the settings controller inside a logged-in test session and checks what its subscribers are
 * told, what the record holds and what reaches the store. `sessionWith` sets the server's answer
 * and starts recording changes; `ask` then plays one login of the link, from the request through
 * the merge to the store. Tests that need an earlier value put it straight into the record before
 * they call `ask`. Two tests work on a bare `EoCompanySettings`, since what they check lies in its
 * getters.
 */
import { expect, test } from "vitest";
import { parseJson } from "../../../helpers/serialization";
import { DeviceSession } from "../../../testing/deviceSession";
import { eventually } from "../../../testing/eventually";
import { EoCompanySettings } from "./EoCompanySettings";
import { EoQVResponseSettingsCompany } from "./EoQVResponseSettingsCompany";

/**
 * Goes through JSON text so that fields are converted and left-out ones get their defaults, which
 * `mergeSettings` relies on.
 */
const answerOf = (settings: object) =>
  parseJson(JSON.stringify(settings), EoQVResponseSettingsCompany) as EoQVResponseSettingsCompany;

/** A logged-in session whose server has these settings, and the names of the changes as they are announced. */
async function sessionWith(sent: object) {
  const session = await new DeviceSession().login();
  session.Quorva.answer = () => answerOf(sent);
  const changes: unknown[][] = [];
  // Subscribed after the login, so that changes announced during it aren't counted.
  session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(null, (_record, ...change) => {
    changes.push(change);
  });
  const ask = async () => {
    // Emptied in place, because the tests hold this same array.
    changes.length = 0;
    session.Quorva.authenticate();
    // A timer fires only after the pending promise callbacks, so request, merge and store are
    // through by then.
    await new Promise((resolve) => setTimeout(resolve));
  };
  const stored = () => session.DataStore.rows(EoCompanySettings);
  return { session, changes, ask, stored };
}

test("after each login of the link the changed settings are announced by name, all of them in place, and stored", async () => {
  const { session, changes, ask, stored } = await sessionWith({
    VersionKarvo: "2022.1.52.#0",
    ChatEnabled: false,
  });
  let versionAtFirstChange = "";
  // The first change told is that of `ChatEnabled`, yet the record must already hold the new
  // version: everything is merged before anyone is told.
  session.CompanySettings.OnCompanySettingChanged.once(null, (record) => {
    versionAtFirstChange = record.VersionKarvo;
  });
  await ask();
  expect(changes).toEqual([
    ["ChatEnabled", true, false],
    ["VersionKarvo", "0.0.0.0", "2022.1.52.#0"],
  ]);
  expect(versionAtFirstChange).toBe("2022.1.52.#0");
  expect(stored()).toMatchObject([{ CompanyLoginId: "1001", ChatEnabled: false }]);

  await ask();
  expect(changes).toEqual([]);
});

// A value that counts as not sent falls back to its default. Here the record still holds the
// defaults, so null for `ChatEnabled` leaves true and nothing is announced.
test.each([
  ["a number sent as text is that number", { HideTasksInMinutes: "30" }, [["HideTasksInMinutes", 0, 30]]],
  ["null counts as not sent", { ChatEnabled: null, TasklistFormat: null, GoodEditingEnabledMode: null }, []],
  ["what is no number counts as not sent", { HideTasksInMinutes: "soon" }, []],
  ["what the device decides stays", { RegistrationEmballage: false, CompanyLoginId: "x", Id: 99 }, []],
  ["a choice without a default", { GoodEditingEnabledMode: 3 }, [["GoodEditingEnabledMode", undefined, 3]]],
])("%s", async (_, sent, expected) => {
  const { changes, ask } = await sessionWith(sent);
  await ask();
  expect(changes).toEqual(expected);
});

test("a server that doesn't name its version keeps the one that is known", async () => {
  const { session, changes, ask } = await sessionWith({ ChatEnabled: false });
  session.CompanySettings.Item.VersionKarvo = "2022.1.52.#0";
  await ask();
  expect(changes).toEqual([["ChatEnabled", true, false]]);
});

test("a setting that a store of earlier days holds as null is repaired", async () => {
  const { session, changes, ask } = await sessionWith({});
  Reflect.set(session.CompanySettings.Item, "HideTasksInMinutes", null);
  await ask();
  expect(changes).toEqual([["HideTasksInMinutes", null, 0]]);
});

test("what a subscriber puts back is what is stored", async () => {
  const { session, ask, stored } = await sessionWith({ OperatorsSequence: 5 });
  session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(null, (record) => {
    record.OperatorsSequence = 0;
  });
  await ask();
  expect(stored()).toMatchObject([{ OperatorsSequence: 0 }]);
});

test("operator settings of another driver are asked for anew, also when nothing changed", async () => {
  const { session, changes, ask } = await sessionWith({});
  // No setting differs, so the controller itself announces the sequence, with 0 as the old value:
  // old and new may be equal here.
  session.OperatorSettings.Item.UserId = 99;
  await ask();
  expect(changes).toEqual([["SettingsOperatorSequence", 0, 0]]);
});

test("an answer that comes after the logoff changes nothing", async () => {
  const { session, changes, stored } = await sessionWith({});
  let answer!: (settings: EoQVResponseSettingsCompany) => void;
  session.Quorva.answer = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  session.Quorva.authenticate();
  // The request must be under way, holding its state, before the session ends; until then `answer`
  // has no value.
  await eventually(() => expect(answer).toBeDefined());
  session.State.IsOver = true;
  answer(answerOf({ ChatEnabled: false }));
  await new Promise((resolve) => setTimeout(resolve));
  expect(changes).toEqual([]);
  expect(stored()).toMatchObject([{ ChatEnabled: true }]);
});

test("the drivers of a company share its record, which serves until the server answers", async () => {
  const { session, ask } = await sessionWith({ ChatEnabled: false });
  await ask();
  // A second session on the same store: its false comes from the record that the first one stored.
  const colleague = new DeviceSession(session.DataStore);
  colleague.UserName = "ben";
  await colleague.login();
  expect(colleague.CompanySettings.Item).toMatchObject({
    Id: session.CompanySettings.Item.Id,
    ChatEnabled: false,
  });
});

test("scanning settings count only while goods are traced by scanning", () => {
  const settings = new EoCompanySettings();
  // Tracking is on by default. The setters keep 2 and true even while the getters answer 0 and
  // false, so switching it on again brings them back.
  settings.assign({ ScanContinueWhileIncompleteLoad: 2, EnableTraceTypeDepotLoad: true });
  settings.RegistrationModuleTrackingEnabled = false;
  expect(settings.clone()).toMatchObject({
    ScanContinueWhileIncompleteLoad: 0,
    EnableTraceTypeDepotLoad: false,
  });
  settings.RegistrationModuleTrackingEnabled = true;
  expect(settings).toMatchObject({ ScanContinueWhileIncompleteLoad: 2, EnableTraceTypeDepotLoad: true });
});

test.each([
  ["2022.1.51.#9", [1, 3]],
  ["2022.1.52.#0", [2, 4]],
])("a server of version %s gives unknown barcodes the trace types %j", (VersionKarvo, expected) => {
  const settings = new EoCompanySettings();
  const ids = {
    TraceTypeIdGet: 1,
    TraceTypeIdUnknownGet: 2,
    TraceTypeIdBring: 3,
    TraceTypeIdUnknownBring: 4,
  };
  settings.assign({ VersionKarvo, ...ids });
  const { TraceTypeIdUnknownGetVersionChecked: get, TraceTypeIdUnknownBringVersionChecked: bring } = settings;
  expect([get, bring]).toEqual(expected);
});

test("what counts only beside another setting is told as it counts from now on", async () => {
  const { session, changes, ask } = await sessionWith({});
  // Depot loading reads as true, then as false because tracking is off, though true was sent
  // again. In the third answer tracking is back but false is sent: false before and after, so
  // nothing is told.
  const answers = [
    [true, true],
    [false, true],
    [true, false],
  ].map(([RegistrationModuleTrackingEnabled, EnableTraceTypeDepotLoad]) => ({
    VersionKarvo: "2022.1.52.#0",
    RegistrationModuleTrackingEnabled,
    EnableTraceTypeDepotLoad,
  }));
  const told: unknown[] = [];
  for (const sent of answers) {
    session.Quorva.answer = () => answerOf(sent);
    await ask();
    told.push(changes.find(([name]) => name === "EnableTraceTypeDepotLoad")?.slice(1));
  }
  expect(told).toEqual([[false, true], [true, false], undefined]);
  expect(session.CompanySettings.Item.EnableTraceTypeDepotLoad).toBe(false);
});
