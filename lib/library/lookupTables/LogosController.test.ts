/*
 * Tests how logos are fetched, stored, shown and removed, with a simulated phone and a fake
 * session in place of device and server. `restart` stands for a new start of the app: the
 * controller and session are new, while the data store and the files stay. What a test then finds
 * without a request must have come from the device. Requests are counted in `session.Quorva.sent`,
 * events in `told`.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { RefusedError } from "../../base/KVOError";
import { DeleteFile, ReadFileContent, WriteFileContent } from "../../helpers/files";
import { make } from "../../helpers/make";
import type { FileEntry } from "../../platform/files";
import { FakeDataStore } from "../../testing/fakeDataStore";
import { type FakeTablesSession, fakeTablesSession } from "../../testing/fakeTablesSession";
import { simulatedFiles } from "../../testing/simulatedFiles";
import { SimulatedPhone } from "../../testing/simulatedPhone";
import { EoTask } from "../tasks/records/EoTask";
import { EoLogo } from "./EoLogo";
import { LogosController } from "./LogosController";
import { logoFolder } from "./logoFiles";

/**
 * The line break within the base64 text is deliberate: the tests expect bytes 65 and 66, and a
 * data URL without the break.
 */
const logo7 = { LogoId: 7, Sequence: 3, Data: "QU\r\nI=" };
const path = "/Karvo_Mobile/logos/1001/7.PNG";
const url = `file://${path}`;
let phone: SimulatedPhone;
let session: FakeTablesSession;
let logos: LogosController;
let told: string[];

/**
 * The default store is read from the old session before that is replaced, so the first call has to
 * pass one. `sent` starts empty as well, because it belongs to the new session.
 */
async function restart(store = session.DataStore) {
  session = fakeTablesSession(store);
  session.Quorva.content.RequestLogo = logo7;
  logos = new LogosController(session);
  await logos.initialize();
  told = [];
  logos.OnLogoChanged.subscribeToEvent(null, ({ LogoId }) => void told.push(`logo ${LogoId}`));
  logos.OnDefaultLogoChanged.subscribeToEvent(null, () => void told.push("company's logo"));
}

beforeEach(async () => {
  vi.useFakeTimers();
  phone = new SimulatedPhone({ files: simulatedFiles() });
  await restart(new FakeDataStore());
});
afterEach(() => {
  phone.remove();
  vi.useRealTimers();
});

// Two tasks and a direct lookup want logo 7 at once and share one pending fetch. The direct one
// skips events, but the tasks want them, so the event is still raised, once.
test("a logo is fetched once for all who want it, and comes from the device afterwards", async () => {
  const wanted = Object.assign(new EoTask().Details, { LogoId: 7, LogoSeq: 3 });
  const tasks = [1, 2].map(() => make(EoTask, { Details: wanted }));
  session.Tasks.OnTasksChanged.triggerEvent([...tasks, new EoTask()], true);
  expect(await logos.lookupOrFetchLogo(7, 3, true)).toMatchObject({ Sequence: 3, Url: url });
  expect(session.Quorva.sent).toMatchObject([{ message: { type: "RequestLogo", LogoId: 7 } }]);
  expect(told).toEqual(["logo 7"]);
  expect(new Uint8Array(await ReadFileContent(path))).toEqual(new Uint8Array([65, 66]));

  await restart();
  expect(await logos.lookupOrFetchLogo(7, 3, true)).toMatchObject({ Url: url });
  expect([session.Quorva.sent, told]).toEqual([[], []]);
  await restart();
  // Version 3 is stored and 4 is wanted, so the server is asked. Its answer replaces the record
  // instead of adding a second.
  await logos.lookupOrFetchLogo(7, 4);
  expect(session.Quorva.sent).toHaveLength(1);
  expect(session.DataStore.rows(EoLogo)).toHaveLength(1);
});

// The setting names version 1 but the server answers with 3, which is written back to the
// settings.
test("the company's own logo is looked up after the login and shown until the company has another or none", async () => {
  Object.assign(session.CompanySettings.Item, { LogoId: 7, LogoSequence: 1 });
  void logos.loadSessionData();
  // The lookup starts after 2000 ms; the other 10 leave time for the fetch.
  await vi.advanceTimersByTimeAsync(2010);
  expect(told).toEqual(["logo 7", "company's logo"]);
  expect(logos.DefaultLogo?.Url).toBe(url);
  expect(session.CompanySettings.Item.LogoSequence).toBe(3);
  session.Quorva.content.RequestLogo = { ...logo7, LogoId: 8 };
  session.changeSetting("LogoId", 8);
  await vi.advanceTimersByTimeAsync(10);
  expect([told.at(-1), logos.DefaultLogo?.LogoId]).toEqual(["company's logo", 8]);
  // Without a company logo the collection is emptied at once, so no time has to pass before the
  // check.
  session.changeSetting("LogoId", 0);
  expect([logos.DefaultLogo, logos.Count]).toEqual([undefined, 0]);
});

// The number is that of the requests. A failed read leads to one more request, whose file can't be
// read either; a failed write ends with the data in memory straight away.
test.each<[string, Partial<FileEntry>, number]>([
  ["can't be read back is asked for once more", { address: () => Promise.reject(new Error("gone")) }, 2],
  ["can't be written is not", { write: () => Promise.reject(new Error("full")) }, 1],
])("a logo whose file %s; then the data in memory do", async (_, broken, requests) => {
  // The file has to exist first, so that its entry can be given the failing method.
  const file = await WriteFileContent(path, "");
  Object.assign(file, broken);
  expect((await logos.lookupOrFetchLogo(7, 3)).Url).toBe("data:image/png;base64,QUI=");
  expect(session.Quorva.sent).toHaveLength(requests);
  expect(told).toEqual(["logo 7"]);
});

// When the record can't be stored, the logo keeps its data URL. When it was stored earlier, only
// the update of its last use fails, and that runs in the background.
test("a full device shows a logo all the same, whether it has it or not", async () => {
  session.DataStore.isFull = true;
  expect((await logos.lookupOrFetchLogo(7, 3)).Url).toBe("data:image/png;base64,QUI=");
  session.DataStore.isFull = false;
  await restart();
  await logos.lookupOrFetchLogo(7, 3);
  session.DataStore.isFull = true;
  await restart();
  expect((await logos.lookupOrFetchLogo(7, 3)).Url).toBe(url);
  expect(session.Quorva.sent).toEqual([]);
});

// The failed fetch leaves a record without `Url` in `Items`. Such a record must not count as
// known, or the second lookup would return it without a picture.
test("a logo whose file is gone and that could not be fetched is looked up again", async () => {
  await logos.lookupOrFetchLogo(7, 3);
  await restart();
  await DeleteFile(path);
  const { answer } = session.Quorva;
  session.Quorva.answer = () => Promise.reject(new Error("No active session"));
  await expect(logos.lookupOrFetchLogo(7, 3)).rejects.toThrow("No active session");
  session.Quorva.answer = answer;
  expect((await logos.lookupOrFetchLogo(7, 3)).Url).toBe(url);
});

test("a logo that the server refuses is asked for once, however many task lists name it", async () => {
  session.Quorva.answer = () => Promise.reject(new RefusedError("the logo"));
  const task = new EoTask();
  Object.assign(task.Details, { LogoId: 7, LogoSeq: 3 });
  for (let list = 0; list < 3; list++) {
    session.Tasks.OnTasksChanged.triggerEvent([task], true);
    // Lets each fetch settle before the next list. Otherwise the lists could share a pending
    // fetch, and the test would prove nothing about the remembered refusal.
    await vi.advanceTimersByTimeAsync(10);
  }
  expect(session.Quorva.sent).toHaveLength(1);
});

test("a logo waits for the connection, but not beyond the logoff", async () => {
  session.Quorva.IsAuthenticated = false;
  // Not awaited, since it can't finish while the link is not authenticated.
  logos.lookupOrFetchLogo(7, 3);
  await vi.advanceTimersByTimeAsync(5000);
  session.OnStopped.triggerEvent();
  session.Quorva.IsAuthenticated = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(session.Quorva.sent).toEqual([]);
  // The logoff also cleared the pending fetch, so this lookup starts a new one rather than joining
  // the old.
  await logos.lookupOrFetchLogo(7, 3);
  expect(session.Quorva.sent).toHaveLength(1);
});

test("a logo that nobody used for a month is deleted with its file", async () => {
  await logos.lookupOrFetchLogo(7, 3);
  await restart();
  // Logo 8 makes 7 no longer the company's own, and a sequence of 0 lets the cleanup run without a
  // fetch after it.
  Object.assign(session.CompanySettings.Item, { LogoId: 8, LogoSequence: 0 });
  vi.setSystemTime(Date.now() + 32 * 24 * 3600 * 1000);
  const load = logos.loadSessionData();
  await vi.advanceTimersByTimeAsync(2000);
  await load;
  expect(session.DataStore.rows(EoLogo)).toEqual([]);
  await expect(ReadFileContent(path)).rejects.toThrow();
});

// Characters that would split or upset a path become bracketed names. Dots are replaced when the
// name consists of nothing else, as `..` would point to the parent folder; in the last row they
// stay.
test.each([
  ["a/b?c", "/Karvo_Mobile/logos/a[fs]b[q]c"],
  ["..", "/Karvo_Mobile/logos/[dot][dot]"],
  ["..\\*", "/Karvo_Mobile/logos/..[bs][as]"],
])("company %s keeps its logos in %s", (companyId, folder) => expect(logoFolder(companyId)).toBe(folder));
