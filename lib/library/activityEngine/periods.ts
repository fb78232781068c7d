/** What becomes of the driver's hours when he turns to something else. */
import type { EoActivityEngineState } from "./EoActivityEngineState";

/** Nobody knows what the driver does: he is asked. */
export const unknownActivity = -1;
/** He doesn't work; also until he has said what he does first in his shift. */
export const noActivity = -2;

/** So much earlier than the unknown time itself may be what is found out of it. */
const toleranceMs = 10_000;

/** What the driver does from a moment on. */
export interface Period {
  readonly activityId: number;
  /** He chose it himself. */
  readonly isExplicit: boolean;
  /** Milliseconds since 1970. */
  readonly moment: number;
}

export interface PeriodRules {
  readonly now: number;
  /** Unknown time that is shorter belongs to what follows. */
  readonly shortMs: number;
  /** Only what begins later than the unknown time takes it in. */
  readonly isStrict: boolean;
}

export interface NextPeriods {
  /** What the office has to hear, in this order. Of two with the same moment the later one counts. */
  readonly entries: readonly Period[];
  readonly running: Period;
  readonly before: Period;
  /** Between these moments nobody knows what he did. */
  readonly gap?: readonly [from: number, until: number];
}

export const runningPeriod = (state: EoActivityEngineState): Period => ({
  activityId: state.CurrentActivityId,
  isExplicit: state.CurrentExplicit,
  moment: state.CurrentMoment,
});

const earlierPeriod = (state: EoActivityEngineState): Period => ({
  activityId: state.OldActivityId,
  isExplicit: state.OldExplicit,
  moment: state.OldMoment,
});

export function nextPeriods(state: EoActivityEngineState, next: Period, rules: PeriodRules): NextPeriods {
  const running = runningPeriod(state);
  const earlier = earlierPeriod(state);
  // What is registered stays, however late the news of a drive comes. After the clock was set back it may lie ahead.
  const moment = Math.min(Math.max(next.moment, running.moment), rules.now);
  const isEnd = next.activityId === noActivity;

  const lasted = next.moment - running.moment;
  const isShort = lasted > (rules.isStrict ? 0 : -toleranceMs) && lasted < rules.shortMs;
  const isTakenIn = running.activityId < 0 && !state.ShiftBeginNew && isShort;
  const before = isTakenIn ? { ...(isEnd ? earlier : next), moment: running.moment } : running;

  const begun = { ...next, moment };
  const entry = isEnd ? endOfShift(begun, before, earlier) : begun;
  const isGap = before.activityId === unknownActivity && moment > before.moment;
  return {
    entries: isTakenIn ? [before, entry] : [entry],
    running: begun,
    before,
    gap: isGap ? [before.moment, moment] : undefined,
  };
}

/** The office sees until when he did the last that is known of him. */
function endOfShift(end: Period, before: Period, earlier: Period): Period {
  return before.activityId === unknownActivity
    ? { ...end, activityId: earlier.activityId, moment: before.moment }
    : { ...end, activityId: before.activityId };
}
