import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, test, vi } from "vitest";
import type { CrashReportEvent } from "../../../platform/crashReports";
import { settings } from "../../../settings";
import { eventually } from "../../../testing/eventually";
import { SimulatedPhone } from "../../../testing/simulatedPhone";
import { CrashReporter } from "./CrashReporter";
import { crashReports } from "./crashReports";

test("a data dump arrives whole, in pieces that the service accepts", () => {
  const captureEvent = vi.fn<(event: CrashReportEvent) => void>();
  const reporter = new CrashReporter({ captureEvent } as never, 10, 2);
  reporter.captureData("tables", "x".repeat(19));
  const events = captureEvent.mock.calls.map(([{ message, extra }]) => [message, extra]);
  expect(events).toEqual([
    ["DataDump_tables_1_2", { data0: '"xxxxxxxxx', data1: "xxxxxxxxxx" }],
    ["DataDump_tables_2_2", { data0: '"' }],
  ]);
});

test("without the service, messages go to the console and data nowhere", () => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  const reporter = new CrashReporter();
  reporter.captureMessage("timed out");
  reporter.captureData("tables", {});
  expect(reporter.isPresent).toBe(false);
  expect(log.mock.calls).toEqual([[expect.any(String), "timed out"]]);
});

/** A crash-report service on this machine; gives the reports in the order of their arrival. */
async function startService() {
  const reports: Record<string, unknown>[] = [];
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    // An envelope has one line about itself, then for each item one about it and one with it.
    const [, , report = ""] = Buffer.concat(chunks).toString().split("\n");
    reports.push(JSON.parse(report));
    response.end("{}");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return {
    reports,
    projectKey: `http://${"0a".repeat(16)}@127.0.0.1:${port}/1`,
    close: () => server.close(),
  };
}

test("in a build with a project key, reports reach the service with their context", async () => {
  const phone = new SimulatedPhone();
  const service = await startService();
  // Compiled beforehand, since that can take longer than the reports may.
  await import("./crashReportClient");
  expect(crashReports()).toBeUndefined();
  settings.crashReportKey = service.projectKey;
  const reporter = new CrashReporter();
  reporter.captureMessage("before the set-up");
  crashReports()?.initialise({
    projectKey: service.projectKey,
    release: "kvo-1.2.3-4",
    beforeSend: (event) => ({ ...event, extra: event.extra ?? { connected: true } }),
  });
  crashReports()?.setUser({ username: "jan", email: "jan@1001.karvo" });
  crashReports()?.captureException(new Error("no tasks"));
  reporter.captureData("tables", { text: "x".repeat(20_000) });

  await eventually(() => expect(service.reports).toHaveLength(3));
  const release = "kvo-1.2.3-4";
  expect(service.reports).toMatchObject([
    { message: "before the set-up", extra: { connected: true }, release },
    { exception: { values: [{ value: "no tasks" }] }, user: { username: "jan" }, extra: { connected: true } },
    {
      message: "DataDump_tables_1_1",
      extra: { data0: expect.stringMatching(/^.{10000}$/), data2: 'xxxxxxxxx"}' },
    },
  ]);
  expect(service.reports[0]).not.toHaveProperty("breadcrumbs");
  service.close();
  phone.remove();
});
