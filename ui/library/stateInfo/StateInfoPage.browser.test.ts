/*
 * Checks the state page at two levels: as a page in an opened shell, where the session is changed
 * and the text on the screen is read back, and through the helper functions that work out its
 * lines and reasons. Every test starts with a fresh shell and a faked clock. The page paints
 * itself on a timer, so a change in the session shows only after `pass` has moved the clock far
 * enough.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { KVOPosition } from "../../../lib/base/KVOPosition";
import { markDirty } from "../../../lib/base/sendQueue/messages";
import { make } from "../../../lib/helpers/make";
import { EoStorePosition } from "../../../lib/library/location/EoStorePosition";
import { EoPicture } from "../../../lib/library/pictures/EoPicture";
import { EoDirtyObject, EoDirtyObjectInfo } from "../../../lib/library/session/EoDirtyObjectInfo";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import { logIn, openAtWork, openShell, useFakeTime } from "../../testing/openShell";
import { lastPing } from "./connectionLines";
import { coordinatesOf, speedOf } from "./factLines";
import { reasonFor } from "./unsentView";

let shell: Shell;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
});

const pass = (milliseconds = 500) => vi.advanceTimersByTimeAsync(milliseconds);
/**
 * White space from the templates is folded, but neighbouring elements join without a space: the
 * paragraphs "Username: anna" and "Company:" read "Username: annaCompany:". Gives undefined when
 * nothing matches.
 */
const text = (selector: string) => $(selector).all[0]?.textContent.replace(/\s+/g, " ").trim();

async function openState() {
  shell.CurrentPage = "stateinfo";
  await pass();
}

test("it follows what happens for as long as it shows", async () => {
  logIn(shell, { UserName: "anna" });
  const { Tasks } = shell.Session.DirtyObjectInfo;
  const tasks = () => text("#lbDirtyObjects tr:nth-of-type(4)");
  await openState();
  expect([text("#lbAuthenticationStateIdentity"), tasks()]).toEqual(["Username: annaCompany:", "Tasks 000"]);
  Tasks.CountSendReady = 7;
  // Longer than the slowest refresh of 5200 ms, so at least one round falls within it on any
  // platform.
  await pass(6000);
  expect([$("#lbDirtyObjects .row").length, tasks()]).toEqual([10, "Tasks 700"]);
  shell.CurrentPage = "tasks";
  Tasks.CountSendReady = 8;
  await pass(6000);
  // The old text stays in the document after the page is left; had the refresh gone on, it would
  // read 800.
  expect(tasks()).toBe("Tasks 700");
});

test("of the positions that wait for a line the first are counted, and it shows that there are more", async () => {
  const work = await openAtWork();
  shell = work.shell;
  const { CompanySettings, Location, User } = work.session;
  CompanySettings.Item.VersionKarvo = "2026.1.0.#0";
  for (let i = 0; i < 25; i++) {
    const position = make(EoStorePosition, { CompanyId: CompanySettings.Item.Id, UserId: User.Item.Id });
    markDirty(position.RM_Position, 0);
    await Location.sendInTurn(position);
  }
  await openState();
  // Of 25 positions the first column counts 20 and adds the plus; the two zeros belong to the
  // other columns.
  expect(text("#lbDirtyObjects tr:nth-of-type(6)")).toBe("GPS positions 20+00");
});

test("the last ping never lies ahead, whatever the clock says", () => {
  const { Quorva } = shell.Session;
  vi.spyOn(Quorva, "IsAuthenticated", "get").mockReturnValue(true);
  // Ten seconds ahead would give -10 s, which `lastPing` raises to 0.
  vi.spyOn(Quorva, "LastServerRXTimestamp", "get").mockReturnValue(Date.now() + 10_000);
  expect(lastPing({ Quorva, Started: true })).toMatch(/ 0s/);
});

test("without a driver it tells only of the app and the phone", async () => {
  await openState();
  expect($("#lbVersion, #lbUserAgent").all.every(({ textContent }) => textContent.trim())).toBe(true);
  expect(
    $(":is(#lbUnsent, #lbPhotos, #lbAuthenticationState, #lbDirtyObjects, #lbNotifications).visible").length,
  ).toBe(0);
});

test("after a failed start it says so", async () => {
  shell.Session.Initialized = false;
  await openState();
  expect([text("#lbAuthenticationStateIdentity"), text("#lbHardwareId")]).toEqual([
    "Initialization failure",
    "Hardware code: N/A",
  ]);
});

test("the office gets the hardware code in the chat when the driver agrees", async () => {
  logIn(shell, { UserName: "anna" });
  shell.Session.GlobalSettings.Item.HardwareCode = "4711";
  const send = vi.spyOn(shell.Session.Chat, "sendNewChatMessage").mockReturnValue();
  await openState();
  $(".infoHardwareId").all[0]?.click();
  await pass();
  // The tap alone only opens the question; the message waits for the driver's consent.
  expect(send).not.toHaveBeenCalled();
  $("#btnNotification2").all[0]?.click();
  await pass();
  expect([shell.CurrentPage, send.mock.lastCall]).toEqual([
    "chat",
    [`User "anna" now has 4711 as it's Karvo Derado IMEI`],
  ]);
});

/**
 * Only the counters of the tasks are changed; the other kinds keep what `make` gives them.
 */
const counters = (change: object) => make(EoDirtyObjectInfo, { Tasks: make(EoDirtyObject, change) });
// Where several reasons hold at once, the rows fix which one wins: being offline goes before work
// held back, held back before unacknowledged, and unacknowledged before ready. In the last row
// `since` is overwritten with undefined, so there is no reason at all, even offline.
test.each([
  ["UnsentOffline", { isConnected: false, counters: counters({ CountHeldBack: 1 }) }],
  ["UnsentHeldBack", { counters: counters({ CountHeldBack: 1, CountUnacknowledged: 1 }) }],
  ["UnsentSending", { counters: counters({ CountSendReady: 1, CountUnacknowledged: 1 }) }],
  ["UnsentReady", { counters: counters({ CountSendReady: 1 }) }],
  ["UnsentPicturesWait", { picturesWait: true }],
  [undefined, { since: undefined, isConnected: false }],
])("the reason why the office lacks something: %s", (reason, facts) => {
  expect(
    reasonFor({ since: 1, isConnected: true, counters: counters({}), picturesWait: false, ...facts }),
  ).toBe(reason);
});

test("unsent work is as old as its oldest part, of whatever kind", async () => {
  const { Session } = shell;
  const picture = (FileName: string, State: EoPicture["State"]) => make(EoPicture, { FileName, State });
  Session.Pictures.Items.push(picture("ZQT7-20260101101112-1.jpg", "Send"));
  // A picture already sent doesn't count as unsent work.
  expect(Session.UnsentSince).toBeUndefined();
  Session.Pictures.Items.push(picture("ZQT8-20270101101112-1.jpg", "Waiting"));
  // The age of a picture comes from its file name: 20270101101112 is read as 1 January 2027,
  // 10:11:12 UTC.
  expect(Session.UnsentSince).toBe(Date.UTC(2027, 0, 1, 10, 11, 12));
  logIn(shell);
  vi.setSystemTime(Date.UTC(2026, 5, 1));
  Session.Chat.sendNewChatMessage("a");
  vi.setSystemTime(Date.UTC(2026, 6, 1));
  Session.Chat.sendNewChatMessage("b");
  // Months count from 0, so 5 is June. The first message, of June 2026, is older than both the
  // second and the waiting picture of 2027.
  expect(Session.UnsentSince).toBe(Date.UTC(2026, 5, 1));
});

const at = (latitude: number, longitude: number, speed: number | null) =>
  make(KVOPosition, { latitude, longitude, speed });
// A speed of 30 m/s is 108 km/h; 300 m/s would be 1080 and is cut to 999. After a timeout the
// speed is 0 although the position still holds 30, while its coordinates stay on show.
test.each([
  [at(52.1, 5.123456789, 30), "OK", "52.1, 5.1234568", "108"],
  [at(0, -5, 300), "OK", "0, -5", "999"],
  [at(1, 1, 30), "TIMEOUT", "1, 1", "0"],
  [null, "OK", "0.000000, 0.000000", "0"],
] as const)("where the vehicle is, and how fast: %#", (LastPosition, State, place, speed) => {
  expect([coordinatesOf(LastPosition), speedOf({ LastPosition, State })]).toEqual([place, speed]);
});
