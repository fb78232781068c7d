/*
 * Opens the app in WebKit once for each of two iOS versions and lets it run the tests that it
 * carries itself. The outcome comes back over HTTP: the page is told the address of a small server
 * opened here and posts its report there. The test waits for that report or for the end of its
 * patience, whichever comes first.
 */
import { setTimeout as delay } from "node:timers/promises";
import { expect, inject, test } from "vitest";
import type { TestRunReport } from "../../lib/selftest/runner/report";
import { selfSignedCertificate } from "../../lib/testing/selfSignedCertificate";
import { openPort } from "../../tools/openPort";
import { type System, WebKitWindow } from "./WebKitWindow";

/** A driver whose hours are registered may work only where the app knows his place. */
function knowPlace() {
  const coords = { latitude: 51.5, longitude: 4.7, accuracy: 5, speed: 0 };
  const tell = (found: (position: object) => void) => {
    // Answers by a timer, so that the caller has its return value before the position comes. A
    // watch gets this one position and no more.
    setTimeout(() => found({ coords, timestamp: Date.now() }));
    return 1;
  };
  const value = { getCurrentPosition: tell, watchPosition: tell, clearWatch() {} };
  // A plain assignment wouldn't replace the browser's own object, as that is a property without a
  // setter.
  Object.defineProperty(navigator, "geolocation", { value });
}

/** The address of a server for reports, and the first that it gets. */
async function receiveReport() {
  let receive: (report: TestRunReport) => void;
  const report = new Promise<TestRunReport>((resolve) => {
    receive = resolve;
  });
  const server = await openPort(0, selfSignedCertificate(), async (_, body) => {
    receive(JSON.parse(String(body)));
    return "";
  });
  return { ReportUrl: `http://127.0.0.1:${server.port}/report`, report, server };
}

/** They take two minutes here, and longer on a busy machine. */
const patienceMs = 900_000;

test.concurrent.each<System>(["iOS 18", "iOS 26"])(
  "all tests inside the app pass: %s",
  async (system) => {
    const { ReportUrl, report, server } = await receiveReport();
    const phone = await WebKitWindow.open(`${inject("address")}index.html`, system);
    const tellWhereItHangs = async () => {
      // 15 minutes, half of what the test itself may take, so this error with the page's progress
      // comes ahead of Vitest's own timeout. With `ref: false` the timer doesn't keep the process
      // alive once the report has won.
      await delay(patienceMs, undefined, { ref: false });
      const soFar = await phone.run(() => sessionStorage.getItem("TestRunner_currentTestrunReport"));
      throw new Error(`No end of the tests: ${soFar}`);
    };
    try {
      await phone.prepare(knowPlace);
      await phone.until(() => m.Session.Initialized && "runAllTests" in mTests);
      // `void` drops the promise, so that `run` has nothing to wait for while the tests go on.
      const start = (url: string) => void mTests.runAllTests(undefined, { ReportUrl: url, NoTimeouts: true });
      await phone.run(start, ReportUrl);
      const { Groups, Result } = await Promise.race([report, tellWhereItHangs()]);
      const tests = Groups.flatMap(({ Tests }) => Tests);
      expect(tests.filter((one) => one.Result === "Failed")).toEqual([]);
      // The count keeps a run that found hardly any tests from passing as a success.
      expect([Result, tests.length > 40]).toEqual(["Success", true]);
    } finally {
      phone.close();
      await server.close();
    }
  },
  2 * patienceMs,
);
