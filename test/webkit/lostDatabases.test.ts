/*
 * Breaks the databases under the app while a driver is halfway through a stop, and checks that his
 * name, typed before, and his comment and picture, added after, all reach the company. Both cases
 * share one company and one address of the app, started before them; so each works on a stop of
 * its own, 6 or 11.
 */
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { settings } from "../../lib/settings";
import { type CompanyServer, startForApp } from "../../tools/companyServer";
import { serveApp } from "../../tools/serve.js";
import { type System, WebKitWindow } from "./WebKitWindow";

let company: CompanyServer;
let app: Awaited<ReturnType<typeof serveApp>>;

beforeAll(async () => {
  company = await startForApp();
  // Otherwise the day would begin with questions about their hours.
  for (const operator of company.data.Operators) operator.ActivitiesEnabled = false;
  app = await serveApp(4573);
});
afterAll(async () => {
  // If the start failed halfway, one of the two is still undefined here.
  await app?.close();
  await company?.stop();
});

async function logIn(system: System) {
  const phone = await WebKitWindow.open(`${app.address}index.html`, system);
  // Registered before the first step of the login, so that the window also closes when that fails.
  onTestFinished(phone.close);
  const { companyId, userName, password } = settings.testDriver;
  await phone.until(() => m.Session.Initialized);
  await phone.type("#edCompanyId", companyId);
  await phone.type("#edUsername", userName);
  await phone.type("#edPassword", password);
  await phone.tap("#btnPerformLogin");
  return phone;
}

/** What he would choose among his photos. */
function choosePhoto() {
  const canvas = Object.assign(document.createElement("canvas"), { width: 480, height: 360 });
  // The data URL has its base64 after the comma; `atob` turns that into one character for each
  // byte.
  const content = atob(canvas.toDataURL("image/jpeg").split(",")[1] ?? "");
  const bytes = Uint8Array.from(content, (character) => character.charCodeAt(0));
  // A script can't build a FileList itself; a DataTransfer yields one that an input accepts.
  const chosen = new DataTransfer();
  chosen.items.add(new File([bytes], "a.jpg", { type: "image/jpeg" }));
  const input = document.querySelector<HTMLInputElement>("#photoUploadInput");
  if (!input) return;
  input.files = chosen.files;
  // Setting `files` by script raises no event, so the page has to be told.
  input.dispatchEvent(new Event("change", { bubbles: true }));
}

test.each<[System, number]>([
  ["iOS 18", 6],
  ["iOS 26", 11],
])(
  "on %s all that a driver enters at his stop arrives, though iOS ends the databases in the middle",
  async (system, taskId) => {
    const phone = await logIn(system);
    await phone.tap(`.taskContent[data-task-id="${taskId}"] .tapbutton`);
    await phone.tap(".btnTaskNext", "Accept");
    await phone.tap(".btnTaskNext", "Arrival");
    await phone.type("#taskFormName", "Noor");
    // A button that isn't there yet gives undefined, which `until` takes as a reason to go on
    // waiting.
    await phone.until(() => document.querySelector("#taskForm .btnTakePicture")?.checkVisibility());
    phone.endDatabaseProcess();

    await phone.type("#taskFormComment", "At the back");
    await phone.run(choosePhoto);
    await phone.tap(".entryRow", "Damage picture");
    await phone.tap("#btnNotification2");
    await phone.until(() => m.Session.Pictures.Items.length);
    await phone.tap(".btnTaskNext", "Finish");
    await phone.tap(".entryRow", "Successful");
    await phone.tap("#btnNotification2");
    // Work may be waiting to be sent or still to be stored; only when neither is left can the
    // company's data be compared.
    await phone.until(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true) && !m.Session.hasUnstoredWork);
    const completion = { Name: "Noor", Comment: "At the back" };
    expect(company.data.lookupTask(taskId)).toMatchObject({ Completion: completion });
    // The last upload, as the list may still hold that of the case before.
    expect(company.data._PhotoUploads.at(-1)?.Filename).toContain(`ZQT${taskId}-`);
  },
);
