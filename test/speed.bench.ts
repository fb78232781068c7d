/** How long a driver waits for what he looks at, with a company that answers at once. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, bench, describe, inject } from "vitest";
import { CompanyServer } from "../tools/companyServer";
import { useChromium } from "./chromium";
import { connectTo, driverAt } from "./company/driversApp";

const browser = useChromium();
let server: CompanyServer;

beforeAll(async () => {
  server = await new CompanyServer().start();
  const { CompanySettings, Operators, Questionnaires } = server.data;
  for (const operator of Operators) operator.ActivitiesEnabled = false;
  CompanySettings.assign({ VersionKarvo: "2020.2.27.#0", QuestionnaireId: 28 });
  Questionnaires.assign({ QuestionnaireId: 28, Questionnaires: JSON.stringify([questionAboutVehicles]) });
});
afterAll(() => server.stop());

/** Before a ride starts; the server has to be asked first. */
const questionAboutVehicles = {
  QuestionType: "QuorvaRequest",
  RequestType: "RequestVehicles",
  TriggeredBy: [[{ Content: ["Tasks", "StartRide"] }]],
  Triggers: [{ TriggerType: "Always", Questions: [{ QuestionType: "Alert", Title: "Is it your vehicle?" }] }],
};

/** On a new device, where the login page shows and all scripts are there. */
async function openApp(slowerBy: number) {
  const options = { ignoreHTTPSErrors: true, baseURL: inject("address") };
  const { page } = await browser.open("uiFF", connectTo(server), options);
  await page.locator("#pnLogin").waitFor();
  await page.evaluate(() => m.openPages());
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: slowerBy });
  return page;
}

const stopsShow = (page: Page) => page.locator("#tasks.visible .taskContent").first().waitFor();

async function openAtWork(slowerBy: number) {
  const page = await openApp(slowerBy);
  await driverAt(() => page).logIn();
  await stopsShow(page);
  // From here on the app knows its servers, and no request has to pass through this process.
  await page.unrouteAll();
  // The app has fetched and stored all that comes behind the list.
  await page.waitForTimeout(8000);
  return page;
}

/** Each of them had a hundred stops today. */
const addColleagues = (page: Page, count: number) =>
  page.evaluate(async (length) => {
    const { DataStore, Tasks, User } = m.Session;
    const hundred = Array.from({ length: 100 }, (_, i) => Tasks.Items.at(i % Tasks.Count)?.clone());
    for (let colleague = 0; colleague < length; colleague++) {
      const user = Object.assign(User.Item.clone(), { Id: 0, Username: `colleague${colleague}` });
      await DataStore.persistObject(user);
      const his = { Id: 0, UserId: user.Id };
      await DataStore.persistCollection(hundred.flatMap((stop) => (stop ? Object.assign(stop, his) : [])));
    }
  }, count);

const iterations = 5;
const options = { iterations, warmupIterations: 0, warmupTime: 0, time: 0 };

/** Each run has a phone of its own. */
const phonesFor = (open: () => Promise<Page>) => Promise.all(Array.from({ length: iterations }, open));

describe.each([
  ["a fast machine", 1],
  ["a phone four times slower", 4],
])("until the stops show, on %s", (_, slowerBy) => {
  let atWork: Page;
  const reopen = (colleagues: number): [() => Promise<void>, object] => [
    async () => {
      await atWork.reload({ waitUntil: "commit" });
      // The app asks who of them it is.
      if (colleagues) await atWork.locator("#notification.visible").getByText("OK").tap();
      await stopsShow(atWork);
    },
    {
      ...options,
      setup: async () => {
        atWork = await openAtWork(slowerBy);
        await addColleagues(atWork, colleagues);
      },
      teardown: () => atWork.context().close(),
    },
  ];
  bench("opened again in the middle of the day", ...reopen(0));
  bench("opened again on a phone that 29 colleagues use too", ...reopen(29));

  let phones: Page[] = [];
  const nextPhone = async () => {
    await phones.shift()?.context().close();
    return phones[0] as Page;
  };
  const setUp = (open: () => Promise<Page>) => ({
    ...options,
    setup: async () => {
      // The first one is only closed.
      phones = [await browser.open("uiFF").then(({ page }) => page), ...(await phonesFor(open))];
    },
    teardown: async () => {
      await nextPhone();
    },
  });

  bench(
    "the first login",
    async () => {
      const page = await nextPhone();
      await driverAt(() => page).logIn();
      await stopsShow(page);
    },
    setUp(() => openApp(slowerBy)),
  );

  bench(
    "a question that asks the server",
    async () => {
      const page = await nextPhone();
      await page.locator(".startRideButton").first().tap();
      await page.locator("#notification.visible", { hasText: "Is it your vehicle?" }).waitFor();
    },
    setUp(() => openAtWork(slowerBy)),
  );
});
