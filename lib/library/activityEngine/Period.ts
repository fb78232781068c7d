/** Nobody knows what the driver does: he is asked. */
export const unknownActivity = -1;
/** He doesn't work; also until he has said what he does first in his shift. */
export const noActivity = -2;

/** What the driver does from a moment on, until the next period begins. */
export interface Period {
  readonly activityId: number;
  /** He chose it himself. */
  readonly isExplicit: boolean;
  /** Milliseconds since 1970. */
  readonly moment: number;
  /** That of the stop at which he does it. */
  readonly taskId?: number;
  /** While he wasn't seen: for so long he drove in it, null where nobody knows. Asked about on its own. */
  readonly drivenMs?: number | null;
}

export interface CompanyRules {
  readonly driveId: number;
  /** Whether driving can be part of it. */
  readonly includesDriving: (activityId: number) => boolean;
  /** Who drives for less has only moved his truck. */
  readonly shortDriveMs: number;
  /** A shorter stop is part of the drive, and a shorter time of which nobody knows part of what follows. */
  readonly shortStopMs: number;
}
