import { finishedTestRunsKey, type TestRunOptions } from "../../base/testRunState";
import { localStore } from "../../platform/storage";
import { postReport, reportAddress } from "./deliverReport";
import { closeCutOff, type TestRunReport } from "./report";

/** Stays on the phone until its report is delivered and whoever holds the phone has read how it went. */
export interface FinishedRun {
  readonly report: TestRunReport;
  readonly options: TestRunOptions;
  /** Whoever watched the run over the log hub has its report. */
  readonly isPublished: boolean;
  readonly isDelivered?: boolean;
  readonly isRead?: boolean;
}

/** Where the report still has to go, if anywhere. */
const destinationOf = ({ isDelivered, isPublished, options }: FinishedRun) =>
  isDelivered ? undefined : reportAddress(options.ReportUrl, isPublished);

/** Whether anybody is to get the report who hasn't yet. */
export const isWaiting = (run: FinishedRun) => destinationOf(run) !== undefined;

export function finishedRuns(): FinishedRun[] {
  const runs: FinishedRun[] = JSON.parse(localStore()?.getItem(finishedTestRunsKey) ?? "[]");
  for (const { report } of runs) closeCutOff(report);
  return runs;
}

/** What is read and delivered is no longer needed. */
export function noteOf({ report }: FinishedRun, note: Partial<FinishedRun>) {
  const runs = finishedRuns()
    .map((run) => (run.report.UnitTestIdentifier === report.UnitTestIdentifier ? { ...run, ...note } : run))
    .filter((run) => !run.isRead || isWaiting(run));
  if (runs.length) localStore()?.setItem(finishedTestRunsKey, JSON.stringify(runs));
  else localStore()?.removeItem(finishedTestRunsKey);
}

/** Fails when nobody answers there; the next start of the app tries again. */
export async function deliver(run: FinishedRun) {
  const url = destinationOf(run);
  if (!url) return;
  await postReport(run.report, url);
  noteOf(run, { isDelivered: true });
}
