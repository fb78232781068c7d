import type { BrowserContextOptions, LaunchOptions, Page } from "playwright-core";
import { afterEach, beforeEach } from "vitest";
import { CompanyServer } from "../../tools/companyServer";
import { useKeptChromium } from "../chromium";
import { connectTo, driverAt } from "./driversApp";
import { appIsKept, trustAll, useWebServer } from "./webServer";

/**
 * A phone with the installed web app, which has kept everything when it is opened after its death, and a company whose
 * server runs. Each test begins with new ones.
 *
 *     const phone = useDriversPhone();
 *
 *     test("...", async () => {
 *       await phone.openApp();
 *       await phone.logIn();
 *       await phone.dies();
 *       await phone.openApp();
 */
export function useDriversPhone({ args = [], ...options }: LaunchOptions & BrowserContextOptions = {}) {
  const web = useWebServer();
  const chromium = useKeptChromium({ args: [...trustAll, ...args], ignoreHTTPSErrors: true, ...options });
  let server: CompanyServer;
  let page: Page;

  beforeEach(async () => {
    server = await new CompanyServer().start();
  });
  afterEach(() => server.stop());

  return {
    ...driverAt(() => page),
    get server() {
      return server;
    },
    get page() {
      return page;
    },

    async openApp() {
      page = await (await chromium.start()).newPage();
      await connectTo(server)(page);
      await page.goto(web.address);
    },

    dies: () => chromium.kill(),

    /** Neither the company nor the app's web server answers. The company's can be started again. */
    async losesNetwork() {
      await appIsKept(page);
      web.lost = "";
      await server.stop();
    },
  };
}
