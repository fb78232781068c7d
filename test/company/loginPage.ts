/*
 * Gives each test a started company server and a page that already shows the login form, and
 * returns the handles to work with both. The server has to start first, since the page is
 * connected to it as it opens, and the page's context closes before the server stops. Both are
 * replaced for each test, so they are reached through getters: a copy kept from an earlier test
 * would be stale.
 */
import type { Page } from "playwright-core";
import { afterEach, beforeEach } from "vitest";
import { settings } from "../../lib/settings";
import { CompanyServer } from "../../tools/companyServer";
import { useChromium } from "../chromium";
import { connectTo } from "./connect";

const { companyId, userName, password } = settings.testDriver;

/** Each test begins with the login page on a new device, and a company whose server runs. */
export function useLoginPage() {
  const browser = useChromium();
  let server: CompanyServer;
  let page: Page;

  beforeEach(async () => {
    server = await new CompanyServer().start();
    ({ page } = await browser.open("uiFF", connectTo(server), { ignoreHTTPSErrors: true }));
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

    // Without arguments the test driver logs in. It returns right after the tap, so the caller has
    // to wait for the outcome, for example with tasksShow.
    async logIn(typed = password, user = userName, company = companyId) {
      await fill("edCompanyId", company);
      await fill("edUsername", user);
      await fill("edPassword", typed);
      await tap("btnPerformLogin");
    },

    /** What the menu's entry does. */
    askForLogoff: () =>
      page.evaluate(() => {
        m.CurrentPage = "index";
        m.CurrentPage = "login";
      }),
  };
}
