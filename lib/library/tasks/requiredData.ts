/** The reference tables that the task list needs: without them its tasks cannot be shown or scanned. */
import type { Logger } from "../../base/ILogging";
import { sendCrashReport } from "../../base/sendCrashReport";
import { quorvaSupportsCustomTaskTypes, quorvaSupportsTraceTypes } from "../../helpers/serverCapabilities";
import type { LookupTable, TasksSession } from "./TasksSession";

const longestWait = 20_000;
const unknownVersion = "0.0.0.0";

/** Never fails: the driver gets his tasks late, but he gets them. */
export async function waitForRequiredData(session: TasksSession, logger: Logger): Promise<void> {
  // Both waits run side by side, so together they last about 20 seconds at most, not 40.
  await Promise.all([
    waitForTable(session.TaskTypes, quorvaSupportsCustomTaskTypes, session, logger),
    waitForTable(session.TraceTypes, quorvaSupportsTraceTypes, session, logger),
  ]);
}

function waitForTable(
  { Items, OnChanged }: LookupTable,
  isSentBy: (serverVersion: string) => boolean,
  session: TasksSession,
  logger: Logger,
): Promise<void> {
  const { CompanySettings, OnStopped } = session;
  const isNeverSent = () => {
    const { VersionKarvo } = CompanySettings.Item;
    // While the version is unknown nothing can be ruled out, so the table is waited for.
    return VersionKarvo !== unknownVersion && !isSentBy(VersionKarvo);
  };
  // Rows that are already there make the wait needless, whatever the version.
  if (Items.length || isNeverSent()) return Promise.resolve();

  return new Promise((resolve) => {
    // Runs on whichever comes first and undoes the rest, so that no listener or timer outlives the
    // wait. It resolves even when no rows came, so the caller must cope with an empty table.
    const end = () => {
      clearTimeout(timeOut);
      OnChanged.unsubscribeFromEvent(end);
      OnStopped.unsubscribeFromEvent(end);
      // Unsubscribing needs the same function that was subscribed, hence a named one.
      CompanySettings.OnCompanySettingChanged.unsubscribeFromEvent(endIfNeverSent);
      resolve();
    };
    // At a company's first login its server's version arrives only now.
    const endIfNeverSent = () => {
      // Other changes of the settings let the wait go on.
      if (isNeverSent()) end();
    };
    const timeOut = setTimeout(() => {
      // The flag silences the report alone; the wait ends either way.
      if (!session.FeatureFlags.disableLoggingWaitForRequiredData) reportTimeOut(session);
      end();
    }, longestWait);
    // Subscribed after the timer is set, because `end` reads `timeOut`, which must have its value
    // by then.
    OnChanged.subscribeToEvent(logger, end);
    OnStopped.subscribeToEvent(logger, end);
    CompanySettings.OnCompanySettingChanged.subscribeToEvent(logger, endIfNeverSent);
  });
}

function reportTimeOut({ LoggingTransportHandler }: TasksSession) {
  const report = "SHOULDNT_HAPPEN: TasksController waitForRequiredData timed out after 20 seconds";
  sendCrashReport(LoggingTransportHandler, report);
}
