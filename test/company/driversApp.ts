import type { Page } from "playwright-core";
import { afterEach, beforeEach } from "vitest";
import { settings } from "../../lib/settings";
import { CompanyServer } from "../../tools/companyServer";
import { useChromium } from "../chromium";

const { companyId, userName, password } = settings.testDriver;

/**
 * Each test begins with the app on a new device, where the login page shows, and a company whose server runs:
 *
 *     const device = useDriversApp();
 *
 *     test("...", async () => {
 *       await device.logIn();
 *       await device.tasksShow();
 *       await device.page.tap(".btnChat");
 */
export function useDriversApp(host = "uiFF", web?: { readonly address: string }) {
  // The installed web app needs a certificate that the browser trusts.
  const browser = useChromium(web && ["--ignore-certificate-errors"]);
  let server: CompanyServer;
  let page: Page;

  beforeEach(async () => {
    server = await new CompanyServer().start();
    const options = { ignoreHTTPSErrors: true, ...(web && { baseURL: web.address }) };
    ({ page } = await browser.open(host, connectTo(server), options));
    await formShows();
  });
  afterEach(async () => {
    await page.context().close();
    await server.stop();
  });

  const tap = (id: string) => page.locator(`#${id}`).tap();
  const fill = (id: string, text: string) => page.locator(`#${id}`).fill(text);
  const formShows = () => page.locator("#pnLogin").waitFor();

  return {
    get server() {
      return server;
    },
    get page() {
      return page;
    },
    tap,
    fill,
    formShows,
    tasksShow: () => page.locator("#tasks").waitFor(),
    reads: (text: string) => page.getByText(text).waitFor(),

    async logIn(typed = password, user = userName, company = companyId) {
      await fill("edCompanyId", company);
      await fill("edUsername", user);
      await fill("edPassword", typed);
      await tap("btnPerformLogin");
    },

    /** Opens the app once more in the same browser; from now on the driver looks there. Answers the first window. */
    async openOtherWindow() {
      const first = page;
      page = await first.context().newPage();
      await connectTo(server)(page);
      await page.goto(first.url());
      return first;
    },

    /** What the menu's entry does. */
    askForLogoff: () =>
      page.evaluate(() => {
        m.CurrentPage = "index";
        m.CurrentPage = "login";
      }),
  };
}

/** Leads the app's company lookup to this server, at whatever port it listens. */
const connectTo = (server: CompanyServer) => (page: Page) =>
  page.route(/\/ruz\/json\//, (route) => {
    const url = route.request().url();
    return route.continue({ url: url.replace(/\/\/[^/]+/, `//localhost:${server.port}`) });
  });
