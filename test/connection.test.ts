/*
 * Checks how the driver's app reaches its company with and without TLS, on a phone that trusts the
 * company's certificate and on one that doesn't. The tests wrap the server's serve with intercept
 * to break, answer or merely record requests. Each wrapper calls the serve that it found, so
 * several can lie on top of each other, and the latest is asked first.
 */
import { describe, expect, test } from "vitest";
import { settings } from "../lib/settings";
import type { CompanyServer } from "../tools/companyServer";
import { useDriversDevice } from "./company/driversDevice";

/** From now on the answer decides about each request: nothing leaves it to the company, a failure breaks the line. */
function intercept(server: CompanyServer, answer: (url: string, body: unknown) => object | undefined) {
  const { serve } = server;
  server.serve = async (url, body) => {
    const own = answer(url, body);
    return own ? JSON.stringify(own) : serve(url, body);
  };
}

const insistOnTls = ({ data }: CompanyServer) => data.CompanySettings.assign({ UseTLSAuthentication: true });

describe("a phone that trusts the company's certificate", () => {
  const device = useDriversDevice({ trustsCertificate: true });

  test("uses TLS as soon as the company demands it, and the driver stays at his stop", async () => {
    const { server, page } = device;
    let hasTls = false;
    intercept(server, (url) => {
      // The flag is read at each request, so the same wrapper breaks TLS at first and lets it
      // through once hasTls is true.
      if (!hasTls && /^(https|wss)/.test(url)) throw "reset";
      return undefined;
    });
    await device.logIn();
    await device.hasSameTables();
    expect(await page.evaluate(() => driver.session.Quorva.UsingTLS)).toBe(false);
    const { TaskId } = server.data.Tasks.Tasks.Items[0]!;
    await page.evaluate((id) => driver.begin(id), TaskId);

    hasTls = true;
    insistOnTls(server);
    // The restart breaks the connection, and the phone has to log in again.
    await server.stop();
    await server.start();
    const logins: string[] = [];
    // Only logins after the restart are recorded. The first of them may still go without TLS,
    // which is why the last one is checked below.
    intercept(server, (url, body) => {
      if (String(body).includes('"type":"Login"')) logins.push(new URL(url).protocol);
      return undefined;
    });
    await page.waitForFunction(() => driver.session.CompanySettings.Item.UseTLSAuthentication);
    await page.waitForFunction(() => driver.session.Quorva.IsAuthenticated && driver.session.Quorva.UsingTLS);
    expect(logins.at(-1)).toBe("wss:");
    expect(await page.evaluate(() => driver.session.ConsolidatedTasks.CurrentTaskId)).toBe(TaskId);
  });

  test("finds the second host of a proxy cluster whose first one is down", async () => {
    const { server } = device;
    intercept(server, (url) => {
      if (!url.includes("/ruz/json/")) return undefined;
      const host = (HttpPort: number, Order: number) => ({ Host: "localhost", HttpPort, Order });
      // The first answer only points to ./proxy/east. Asked there, the cluster names port 1 with
      // order 1 and the real server's port with order 2, so the login succeeds only if the app
      // moves on to the second.
      const Items = url.includes("/east/") ? [host(1, 1), host(server.port, 2)] : [{ Host: "./proxy/east" }];
      return { type: "irRuz", Items };
    });
    await device.logIn();
    await device.hasSameTables();
  });
});

describe("a phone that trusts no certificate", () => {
  const device = useDriversDevice();

  const nextFailures = () =>
    device.page.evaluate(async () => {
      // Ten failures in a row give the app many chances to send something, which a fixed delay
      // wouldn't guarantee.
      for (let i = 0; i < 10; i++) await driver.session.Quorva.OnConnectionFailure.next();
    });

  test("says nothing to a company that demands TLS, whoever logs in", async () => {
    const { server, page } = device;
    insistOnTls(server);
    await device.logIn();
    await page.waitForFunction(() => driver.session.CompanySettings.Item.UseTLSAuthentication);
    const heard: string[] = [];
    // Recording begins once the phone knows of the demand; what it sent before doesn't count.
    // Requests without a body carry nothing and are left out.
    intercept(server, (url, body) => {
      if (url.includes("/qv/") && body) heard.push(String(body));
      return undefined;
    });
    await nextFailures();
    await page.evaluate(() => driver.session.stop());
    // The demand has to hold for another user of the same company too, before that user's name and
    // password go out.
    await page.evaluate((id) => driver.session.start(id, "new", "secret"), settings.testDriver.companyId);
    await nextFailures();
    expect(heard).toEqual([]);
  });
});
