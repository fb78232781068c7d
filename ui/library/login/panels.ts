export type Panel =
  | "pnLogin"
  | "pnPasswordChange"
  | "pnLoginTutorialMode"
  | "pnConnecting"
  | "pnLogoff"
  | "pnLogoffTutorialMode";

export interface Situation {
  /** A driver's session runs, from the beginning of his login to the end of his logoff. */
  readonly isSessionRunning: boolean;
  readonly isTutorial: boolean;
  /** The login was refused, or no server can be found: the session that still runs is about to end. */
  readonly hasLoginFailed: boolean;
  /** The driver, or something that he did elsewhere, asked for the end of the session. */
  readonly isLoggingOff: boolean;
  readonly isTutorialOffered: boolean;
  readonly isChangingPassword: boolean;
}

export function choosePanel(now: Situation): Panel {
  if (now.isSessionRunning && now.isTutorial) return "pnLogoffTutorialMode";
  if (now.isSessionRunning && !now.hasLoginFailed) return now.isLoggingOff ? "pnLogoff" : "pnConnecting";
  if (now.isTutorialOffered) return "pnLoginTutorialMode";
  return now.isChangingPassword ? "pnPasswordChange" : "pnLogin";
}
