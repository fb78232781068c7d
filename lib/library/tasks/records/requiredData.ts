/** The reference tables that the task list needs: without them its tasks cannot be shown or scanned. */
import { onAny } from "../../../base/events";
import type { Logger } from "../../../base/ILogging";
import type { HasCompanySettings, HasLife, HasLog } from "../../../base/Session";
import { sendCrashReport } from "../../../base/sendCrashReport";
import type { HasTables } from "../../lookupTables/HasTables";
import type { FeatureFlags } from "../../session/featureFlagDefaults";

const longestWaitMs = 20_000;

type WaitingSession = Pick<HasLife, "OnStopped"> &
  HasLog &
  HasCompanySettings &
  Pick<HasTables, "TaskTypes" | "TraceTypes"> & { readonly FeatureFlags: FeatureFlags };
type Table = WaitingSession["TaskTypes" | "TraceTypes"];

/** Never fails: the driver gets his tasks late, but he gets them. */
export async function waitForRequiredData(session: WaitingSession, logger: Logger): Promise<void> {
  await Promise.all([session.TaskTypes, session.TraceTypes].map((table) => listIn(table, session, logger)));
}

/** Settles when the list is there, or when it is known that none comes. */
function listIn(table: Table, session: WaitingSession, logger: Logger): Promise<void> {
  if (!table.IsAwaited) return Promise.resolve();
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timeOut);
      unsubscribe();
      resolve();
    };
    const timeOut = setTimeout(() => {
      if (!session.FeatureFlags.disableLoggingWaitForRequiredData) reportTimeOut(session);
      end();
    }, longestWaitMs);
    const stopWaiting = [
      onAny([table.OnChanged, session.OnStopped], logger, end),
      // At a company's first login its settings arrive only now.
      session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(logger, () => {
        if (!table.IsAwaited) end();
      }),
    ];
    const unsubscribe = () => {
      for (const undo of stopWaiting) undo();
    };
  });
}

function reportTimeOut({ LoggingTransportHandler }: HasLog) {
  const report = "SHOULDNT_HAPPEN: TasksController waitForRequiredData timed out after 20 seconds";
  sendCrashReport(LoggingTransportHandler, report);
}
