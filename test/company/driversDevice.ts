import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, vi } from "vitest";
import type { QuorvaMsgEntityBase } from "../../lib/base/QuorvaMsgEntityBase";
import { tablesOfCompany } from "../../lib/selftest/companyTables";
import { CompanyServer } from "../../tools/companyServer";
import { useChromium } from "../chromium";
import { type DeviceRoom, limitRoom } from "./deviceRoom";
import type { DriversPage } from "./driver";
import { servePage } from "./servePage";

declare global {
  var driver: DriversPage;
}

/**
 * Each test begins with a new device, on which the library runs without a screen, and a company whose server runs.
 * The device's clock runs about ten times as fast as the server's, so that nobody has to wait for its pauses.
 */
export function useDriversDevice({ trustsCertificate = false } = {}) {
  const browser = useChromium();
  let host: Awaited<ReturnType<typeof servePage>>;
  let server: CompanyServer;
  let page: Page;
  let room: DeviceRoom;
  let received: Record<string, unknown>[];

  beforeAll(async () => {
    host = await servePage("test/company/driver.ts");
  });
  afterAll(() => host?.close());

  beforeEach(async () => {
    server = await new CompanyServer().start();
    received = recordMessages(server);
    const prepare = async (newPage: Page) => {
      await newPage.clock.install();
      room = await limitRoom(newPage, host.address);
    };
    ({ page } = await browser.open("driver", prepare, {
      baseURL: host.address,
      ignoreHTTPSErrors: trustsCertificate,
    }));
    await libraryRuns();
    void hurry(page);
  });
  afterEach(async () => {
    await page.context().close();
    await server.stop();
  });

  const libraryRuns = () => page.waitForFunction(() => "driver" in globalThis);
  const logIn = () => page.evaluate((address) => driver.logIn(address), `localhost:${server.port}`);

  return {
    get server() {
      return server;
    },
    get page() {
      return page;
    },
    get room() {
      return room;
    },
    logIn,

    /** The app ends in the middle of whatever it does; the driver opens it and logs in again. */
    async restart() {
      await page.reload();
      await libraryRuns();
      await logIn();
    },

    /** What the server got of this type, in its order. */
    received: <T extends QuorvaMsgEntityBase>(type: string) =>
      received.filter((message) => message.type === type) as unknown as T[],

    async hasSameTables() {
      const compare = async () =>
        expect(await page.evaluate(() => driver.tables())).toEqual(tablesOfCompany(server.data));
      await vi.waitFor(compare, { timeout: 20_000, interval: 100 });
    },

    allIsSent: () => page.waitForFunction(() => driver.isAllSent()),
  };
}

/** A longer step is faster, but leaves less time to whoever doesn't follow the page's clock, such as a server. */
export async function hurry(page: Page, stepMs = 50) {
  while (!page.isClosed()) {
    await page.clock.runFor(stepMs).catch(() => {});
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}

/** What the server gets from now on. */
export function recordMessages(server: CompanyServer) {
  const received: Record<string, unknown>[] = [];
  const { serve } = server;
  server.serve = (url, body) => {
    if (url.includes("/qv/json/") && body) received.push(...[JSON.parse(String(body))].flat());
    return serve(url, body);
  };
  return received;
}

/** The server takes in the message that holds this text, and dies before it can say so. */
export function crashAfter(server: CompanyServer, text: string) {
  return new Promise<void>((resolve) => {
    const { serve } = server;
    server.serve = async (url, body) => {
      const answer = await serve(url, body);
      if (!String(body).includes(text)) return answer;
      server.serve = serve;
      resolve(server.stop());
      throw "crashed";
    };
  });
}
