/** What the crash-report service gets to know of the app, its state and its user. */
import { getActivityLog, getDebugFunctionCallLog } from "../../../lib/helpers/debugLog";
import { runAsync } from "../../../lib/helpers/timers";
import type { SessionController } from "../../../lib/library/session/SessionController";
import type { CrashReportEvent, CrashReports } from "../../../lib/platform/crashReports";
import { settings } from "../../../lib/settings";
import { uiTxt } from "../../base/Translations";
import { releaseName } from "../../buildSettings";
import { kvoUILib } from "../../kvoUILib";
import { getAllPermissionStatuses } from "./permissionProbes";

/** The message of a report that the driver starts himself; he is asked what happened. */
const userReport = "User initiated report";

/** Only the app in the native shell has a client. */
const clientOf = (session: SessionController) => session.LoggingTransportHandler.getCrashReporter();

export function setUpCrashReports(session: SessionController) {
  const client = clientOf(session);
  if (!client) return;
  const permissions = readPermissions();
  client.initialise({
    projectKey: settings.crashReportKey,
    release: releaseName,
    beforeSend(event) {
      if (event.message === userReport) askWhatHappened(client, session, event);
      const hasOwnData = Object.keys(event.extra ?? {}).length > 0;
      return hasOwnData ? event : { ...event, extra: contextOf(session, permissions) };
    },
  });
  reportFailedStart(client);
}

/** Filled once the phone has answered, which no start waits for. */
function readPermissions(): object {
  const permissions = {};
  getAllPermissionStatuses().then(
    (statuses) => Object.assign(permissions, statuses),
    (error) => console.warn("error in getAllPermissionStatuses", error),
  );
  return permissions;
}

/** A page that could not open its store has started this one, with the reason in its address. */
function reportFailedStart(client: CrashReports) {
  const reason = location.href.split("?")[1];
  if (reason) runAsync(null, () => client.captureMessage(reason), 10_000);
}

export function nameCrashReportUser(session: SessionController) {
  const username = session.User.Item.Username;
  clientOf(session)?.setUser({ username, email: addressOf(session) });
}

function addressOf({ User, CompanySettings }: SessionController) {
  return `${User.Item.Username}@${CompanySettings.Item.CompanyLoginId}.karvo`;
}

/** Whether anybody can be told of a problem. */
export const canReport = (session: SessionController) =>
  clientOf(session) !== undefined && settings.crashReportKey !== "";

/** For the driver who wants to tell of a problem. Where there is no client nobody can be told. */
export function startUserReport(session: SessionController) {
  clientOf(session)?.captureMessage(userReport);
}

function contextOf(session: SessionController, permissions: object): Record<string, unknown> {
  const { BackgroundService, Location, Quorva, ActivityEngine, FeatureFlags } = session;
  return {
    bgService: BackgroundService.Started,
    lastPos: Location.LastPosition,
    connected: Quorva.IsConnected,
    gpsFixes: BackgroundService.Fixes,
    activityInfo: ActivityEngine.ActivityInfo,
    permissions,
    ...slicesOf("functionCallLog", getDebugFunctionCallLog()),
    ...slicesOf("activityLog", FeatureFlags.verboseActivityLogging ? getActivityLog() : []),
  };
}

/** Newest lines first, in ten pieces that the service accepts: "activityLog000" to "activityLog900". */
export function slicesOf(name: string, lines: readonly string[]): Record<string, string[]> {
  const newestFirst = lines.toReversed();
  const starts = Array.from({ length: 10 }, (_, i) => i * 100);
  return Object.fromEntries(
    starts.map((start) => [name + String(start).padStart(3, "0"), newestFirst.slice(start, start + 100)]),
  );
}

function askWhatHappened(client: CrashReports, session: SessionController, { id = "" }: CrashReportEvent) {
  const about = { eventId: id, userName: addressOf(session) };
  const texts = giveCrashReportDialogTranslationOverride();
  if (client.showFeedbackDialog) {
    client.showFeedbackDialog({ ...about, language: uiTxt.Current.languageKey, texts });
    return;
  }
  const { ReportIssueTitle, ReportIssueDescription } = uiTxt.Current.controllers.IndexPage;
  kvoUILib.Notifications.showInputQuery({
    headerTitle: ReportIssueTitle,
    title: texts.subtitle2 ?? ReportIssueDescription,
    canCancel: true,
  }).success((comments) => client.sendFeedback?.({ ...about, comments: comments ?? "" }));
}

/** Replaces the client's own texts where they are poor. */
function giveCrashReportDialogTranslationOverride(): Record<string, string> {
  return uiTxt.Current.languageKey === "nl" ? dutchDialog : {};
}

const dutchDialog = {
  title: "Het lijkt erop dat we een probleem hebben.",
  subtitle: "Onze ontwikkelaars worden ingelicht.",
  subtitle2: "Vertel wat er gebeurt, zodat we het kunnen verbeteren.",
  labelName: "Naam",
  labelEmail: "E-mail",
  labelComments: "Wat gebeurde er?",
  labelClose: "Sluiten",
  labelSubmit: "Versturen",
  errorGeneric: "Er trad een onverwacht probleem op tijdens het versturen. Probeer het nog eens.",
  errorFormEntry:
    "Sommige velden zijn niet goed ingevoerd. Verbeter dat even en probeer het dan te versturen",
  successMessage: "Je feedback is verstuurd naar de technische afdeling. Bedankt voor het melden.",
};
