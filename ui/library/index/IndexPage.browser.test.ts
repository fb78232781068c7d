import { beforeEach, expect, test, vi } from "vitest";
import { DeviceFullError } from "../../../lib/base/KVOError";
import { EoActivity } from "../../../lib/library/lookupTables/EoActivity";
import { eventually } from "../../../lib/testing/eventually";
import { answers, fails, silence } from "../../../lib/testing/simulatedPhone";
import { uiTxt } from "../../base/Translations";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import { logIn, logOut, openOnPhone, openShell, useFakeTime } from "../../testing/openShell";

useFakeTime();
beforeEach(() => {
  localStorage.clear();
  uiTxt.ChosenLanguageKey = "en";
});

const pass = (milliseconds = 500) => vi.advanceTimersByTimeAsync(milliseconds);
async function tap(selector: string) {
  $(selector).all[0]?.click();
  await pass();
}
const text = (selector: string) => $(selector).all[0]?.textContent.trim();
const describes = (entry: string) => text(`#index .${entry} .menuItemDescription`);
const question = () => text("#notification.visible #notificationHeaderTitle");

async function openMenu(shell: Shell) {
  shell.CurrentPage = "index";
  await pass();
}

async function choose(row: number) {
  await tap(`[data-rowentry="${row}"]`);
  await tap("#btnNotification2");
}

test("its button opens the settings, closes them again and leaves the way back as it was", async () => {
  const shell = await openShell();
  logIn(shell);
  for (const page of ["tasks", "contacts"] as const) shell.CurrentPage = page;
  await tap(".btnSettings");
  expect(shell.CurrentPage).toBe("index");
  await tap(".btnSettings");
  expect([shell.CurrentPage, shell.PreviousPage]).toEqual(["contacts", "tasks"]);
});

test("without a driver they offer the login, and keep the colours that are chosen", async () => {
  const shell = await openShell();
  await openMenu(shell);
  expect([text(".btnLogin .menuItemTitle"), describes("btnDarkMode")]).toEqual([
    "Login",
    "Determined by system",
  ]);
  expect($(".navigationApp.visible").length).toBe(0);
  await tap(".btnDarkMode");
  await choose(0);
  expect([describes("btnDarkMode"), localStorage.getItem("darkMode")]).toEqual(["On", "On"]);
  expect(document.body.className).toContain("ui-dark-mode");
});

test("a question opens once, and again after a logoff has taken it away", async () => {
  const shell = await openShell();
  logIn(shell);
  await openMenu(shell);
  for (const entry of $(".btnLanguage, .btnDarkMode")) entry.click();
  await pass();
  expect(question()).toBe("Dark mode");
  await tap("#btnNotification1");
  expect(question()).toBeUndefined();
  await tap(".btnLanguage");
  logOut(shell);
  await pass();
  await openMenu(shell);
  await tap(".btnLanguage");
  expect(question()).toBe("Language");
});

test("on a phone that never tells whether it is dark the settings go on after the choice of colours", async () => {
  const { shell } = await openOnPhone({ systemTheme: { canBeRead: silence, isDark: silence } });
  await openMenu(shell);
  await tap(".btnDarkMode");
  await choose(2);
  await tap(".btnLanguage");
  expect([describes("btnDarkMode"), question()]).toEqual(["Determined by system", "Language"]);
});

test("what holds now is marked in the choice, and another language is there at once", async () => {
  await openMenu(await openShell());
  const marked = () => text(".entryRow.ui-btn-active:has(:checked)");
  await tap(".btnDarkMode");
  expect(marked()).toBe("Determined by system");
  await tap("#btnNotification1");
  await tap(".btnLanguage");
  expect(marked()).toBe("English");
  const isThere = new Promise<void>((resolve) => uiTxt.OnLanguageChanged.once(null, resolve));
  await choose(3);
  await isThere;
  const shown = () => [describes("btnLanguage"), text(".btnLanguage .menuItemTitle")];
  await eventually(() => expect(shown()).toEqual(["Deutsch", "Sprache"]));
});

test.each([
  [
    "is chosen",
    answers({ waze: true }),
    "Navigation app to use",
    ["PreferedNavigationApp", "waze"],
    "Currently Waze",
  ],
  [
    "is chosen on a full phone",
    answers({ waze: true }),
    "Navigation app to use",
    ["PreferedNavigationApp", "waze"],
    "Currently Waze",
    new DeviceFullError(),
  ],
  [
    "can't be chosen, and the driver reads why",
    fails("no answer"),
    "Navigation apps",
    undefined,
    "None selected yet",
  ],
])("a navigation app %s", async (_, findInstalled, asked, stored, shown, failure?: Error) => {
  const apps = [{ id: "waze", name: "Waze", takesStart: false }];
  const { shell } = await openOnPhone({
    navigationLauncher: { apps, findInstalled, navigate: answers(undefined) },
  });
  logIn(shell);
  await openMenu(shell);
  const store = vi.mocked(shell.Session.User.setUserSetting).mockClear();
  if (failure) store.mockRejectedValue(failure);
  await tap(".btnNavigationApp");
  expect(question()).toBe(asked);
  await choose(0);
  expect(store.mock.lastCall).toEqual(stored);
  expect(describes("btnNavigationApp")).toBe(shown);
  // After a restart he still reads a name, not the app's key.
  shell.Session.User.Item.PreferedNavigationApp = "waze";
  shell.CurrentPage = "tasks";
  await openMenu(shell);
  expect(describes("btnNavigationApp")).toBe("Currently Waze");
});

test("in a browser no navigation app can be started, and the driver reads which ones a phone can", async () => {
  const shell = await openShell();
  logIn(shell);
  await openMenu(shell);
  await tap(".btnNavigationApp");
  expect(text("#notificationMessage")).toBe("De web version does not support starting navigation apps.");
  await tap("#btnNotification2");
  await tap(".btnNavigationAppInfo");
  expect($("#notificationMessage li").all.map(({ textContent }) => textContent)).toContain("HERE WeGo");
});

test("an activity that goes on keeps its beginning, until the next driver logs in", async () => {
  const shell = await openShell();
  const { Activities, ActivityEngine } = shell.Session;
  Activities.Items.push(EoActivity.new({ Id: 40, Name: "Washing", Driving: false, Profit: false }));
  const at = (hour: number) => new Date().setHours(hour, 0);
  logIn(shell);
  ActivityEngine.OnCurrentActivityChanged.triggerEvent(40, true, at(8), -1, false, at(7));
  ActivityEngine.OnCurrentActivityChanged.triggerEvent(40, false, at(9), 40, true, at(8));
  expect(describes("btnSelectActivity")).toBe("Since Today, 08:00 AM -> Washing*");
  logIn(shell);
  ActivityEngine.OnCurrentActivityChanged.triggerEvent(40, true, at(10), 40, true, at(10));
  expect(describes("btnSelectActivity")).toBe("Since Today, 10:00 AM -> Washing");
});
