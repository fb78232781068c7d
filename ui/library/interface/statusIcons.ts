/** What the small icons of the header show. */
import type { SessionController } from "../../../lib/library/session/SessionController";

type Link = Pick<SessionController, "Started" | "InTutorialMode" | "Quorva" | "DirtyObjectInfo">;

/** How the session reaches its server, and whether work waits for it. */
export function connectionClasses({ Started, InTutorialMode, Quorva, DirtyObjectInfo }: Link) {
  if (!Started) return "status-not-logged-in";
  const icon = "btnStateInfoIcon fas fa-circle";
  if (!InTutorialMode && !Quorva.IsAuthenticated) return `${icon} blink status-not-authenticated`;
  const blink = DirtyObjectInfo.HaveUnsentItems(true) ? " blink" : "";
  return `${icon}${blink} ${InTutorialMode ? "status-demo" : "status-authenticated"}`;
}

/** How long the server may be silent on a broken connection before the driver sees it. */
const silenceMs = 20_000;

export const hasLostServer = (isConnected: boolean, lastFrame: number | undefined, now: number) =>
  !isConnected && now - (lastFrame ?? 0) > silenceMs;

/** The icon's classes and the label in it, by the phone's kind of connection. */
export function networkIcon(type: string, isIOS: boolean): readonly [classes: string, label: string] {
  if (type === "2g" && isIOS) return ["fal fa-broadcast-tower", ""];
  return ["2g", "3g", "4g"].includes(type) ? ["fas fa-square", type.toUpperCase()] : ["fal fa-wifi", ""];
}

export const hasNetwork = (type: string) => type !== "none" && type !== "unknown";

/** Two satellites tell nothing; each further one adds a bar. */
export function signalClass(fixes: number): string {
  const bars = fixes - 2;
  if (bars <= 0) return "fa-times";
  return bars < 5 ? `fa-signal-${bars}` : "fa-signal";
}

/** Exchanges what an icon shows and keeps all else about it. */
export const withIcon = (classes: string, icon: string) => classes.replace(/(?<!\S)fa-\S+/g, icon);
