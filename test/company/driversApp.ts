import type { Page } from "playwright-core";
import { afterEach, beforeEach, inject } from "vitest";
import { settings } from "../../lib/settings";
import { CompanyServer } from "../../tools/companyServer";
import { useChromium } from "../chromium";
import { type DeviceRoom, limitRoom } from "./deviceRoom";
import { trustAll, type WebServer } from "./webServer";

const { companyId, userName, password } = settings.testDriver;

/**
 * Each test begins with the app on a new device, where the login page shows, and a company whose server runs. The
 * company doesn't want to know the driver's hours.
 *
 *     const device = useDriversApp();
 *
 *     test("...", async () => {
 *       await device.logIn();
 *       await device.tasksShow();
 *       await device.page.tap(".btnChat");
 */
export function useDriversApp(web?: WebServer) {
  const browser = useChromium(web && trustAll);
  let server: CompanyServer;
  let page: Page;
  let room: DeviceRoom;

  beforeEach(async () => {
    server = await new CompanyServer().start();
    // Otherwise each day would begin with questions about them.
    for (const operator of server.data.Operators) operator.ActivitiesEnabled = false;
    const options = { ignoreHTTPSErrors: true, ...(web && { baseURL: web.address }) };
    const prepare = async (newPage: Page) => {
      await connectTo(server)(newPage);
      room = await limitRoom(newPage, web?.address ?? inject("address"));
    };
    ({ page } = await browser.open(web ? "index" : "uiFF", prepare, options));
    await driver.formShows();
  });
  afterEach(async () => {
    await page.context().close();
    await server.stop();
  });

  const driver = driverAt(() => page);

  return {
    ...driver,
    get server() {
      return server;
    },
    get page() {
      return page;
    },
    get room() {
      return room;
    },

    /** Opens the app once more in the same browser; from now on the driver looks there. Answers the first window. */
    async openOtherWindow() {
      const first = page;
      page = await first.context().newPage();
      await connectTo(server)(page);
      await page.goto(first.url());
      return first;
    },
  };
}

/** What a driver does and sees on the page that is open now. */
export function driverAt(getPage: () => Page) {
  const tap = (id: string) => getPage().locator(`#${id}`).tap();
  const fill = (id: string, text: string) => getPage().locator(`#${id}`).fill(text);

  return {
    tap,
    fill,
    formShows: () => getPage().locator("#pnLogin").waitFor(),
    tasksShow: () => getPage().locator("#tasks").waitFor(),
    reads: (text: string) => getPage().getByText(text).waitFor(),

    async logIn(typed = password, user = userName, company = companyId) {
      await fill("edCompanyId", company);
      await fill("edUsername", user);
      await fill("edPassword", typed);
      await tap("btnPerformLogin");
    },

    /** What the menu's entry does. */
    askForLogoff: () =>
      getPage().evaluate(() => {
        m.CurrentPage = "index";
        m.CurrentPage = "login";
      }),
  };
}

/** Leads the app's company lookup to this server, at whatever port it listens. */
export const connectTo = (server: CompanyServer) => (page: Page) =>
  page.route(/\/ruz\/json\//, (route) => {
    const url = route.request().url();
    return route.continue({ url: url.replace(/\/\/[^/]+/, `//localhost:${server.port}`) });
  });
