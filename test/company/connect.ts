import type { Page } from "playwright-core";
import type { CompanyServer } from "../../tools/companyServer";

/** Leads the app's company lookup to this server, at whatever port it listens. */
export const connectTo = (server: CompanyServer) => (page: Page) =>
  page.route(/\/ruz\/json\//, (route) => {
    const url = route.request().url();
    return route.continue({ url: url.replace(/\/\/[^/]+/, `//localhost:${server.port}`) });
  });
