/** How the state page describes the line to the office. Whoever helps the driver reads the English words in it. */
import type { SessionController } from "../../../lib/library/session/SessionController";
import { uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";

type Link = Pick<SessionController, "Started" | "InTutorialMode" | "Quorva">;

export function identityLines({
  CompanyId,
  InTutorialMode,
  Started,
  UserName,
}: Pick<SessionController, "CompanyId" | "InTutorialMode" | "Started" | "UserName">): string[] {
  if (!Started || InTutorialMode) return [];
  const { CompanyIdLabel, UserNameLabel } = uiTxt.Current.controllers.LoginPage;
  return [`${UserNameLabel} ${UserName}`, `${CompanyIdLabel} ${CompanyId}`];
}

export function serverLines({
  CompanySettings,
  InTutorialMode,
  Quorva,
  Started,
}: Link & Pick<SessionController, "CompanySettings">): string[] {
  if (!Started || InTutorialMode) return [];
  const version = `Karvo TMS version: ${CompanySettings.Item.VersionKarvo}`;
  if (!Quorva.IsAuthenticated) return [version, `Connecting: ${Quorva.LastConnectionError}`];
  return [
    version,
    `Server address: ${Quorva.QuorvaHostAddress}:${Quorva.QuorvaHttpPort}`,
    `Quorva session-id: ${Quorva.SessionID}`,
    ...(Quorva.CurrentQVLoad > 0 ? [`Quorva load: ${Quorva.CurrentQVLoad}`] : []),
  ];
}

/** How long ago the server was last heard of. */
export function lastPing({ Quorva, Started }: Pick<Link, "Started" | "Quorva">): string {
  const { LastPingCaption, LastPingErrorCaption } = uiTxt.Current.controllers.StateInfoPage;
  if (!Started || !Quorva.IsAuthenticated) return "-";
  if (!Quorva.LastServerRXTimestamp) return LastPingErrorCaption;
  // The clock may have been set back, and in the tutorial the moment is made up.
  const seconds = Math.max(0, Math.floor((Date.now() - Quorva.LastServerRXTimestamp) / 1000));
  return fillText(LastPingCaption, { seconds });
}
