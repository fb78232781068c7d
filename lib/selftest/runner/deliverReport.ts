import { network } from "../../helpers/ajax/network";
import { delayMilliseconds } from "../../helpers/timers";
import type { LoggingController } from "../../library/session/logging/LoggingController";
import { settings } from "../../settings";
import type { TestRunReport } from "./report";

const attempts = 6;

/**
 * Where a report is posted to, if anywhere. Without an address the company's own server gets it, unless it has it from the
 * log hub already.
 */
export function reportAddress(given: string | undefined, isPublished: boolean): string | undefined {
  const { testReportServer } = settings;
  const own = testReportServer && `${testReportServer}/PublishUnitTestResult`;
  const address = given?.trim() || own;
  return isPublished && address === own ? undefined : address || undefined;
}

/** To whoever watches the run over the remote log hub; answers whether somebody does. */
export function publishReport(log: LoggingController, report: TestRunReport): boolean {
  const isWatched = log.TestRunnerIsConnected;
  if (isWatched) log.publishTestReport(report);
  return isWatched;
}

export async function postReport(report: TestRunReport, url: string) {
  for (let attempt = 1; ; attempt++) {
    try {
      // The real one, whatever took its place in the tests.
      return await network.postJsonRequest("testrunner", url, report, 60_000);
    } catch (error) {
      if (attempt === attempts) throw error;
      await delayMilliseconds(5000);
    }
  }
}
