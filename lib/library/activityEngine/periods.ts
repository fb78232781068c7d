/** What becomes of the driver's hours when he turns to something else. */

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
  /** Where it isn't the current one. */
  readonly rideId?: number;
}

/** What is known of the shift so far. */
export interface KnownPeriods {
  readonly running: Period;
  readonly earlier: Period;
}

export interface PeriodRules {
  readonly now: number;
  /** Unknown time that is shorter belongs to what follows. */
  readonly shortMs: number;
  /** Only what begins later than the unknown time takes it in. */
  readonly isStrict: boolean;
}

export interface Registration {
  /** What the office has to hear, in this order. Of two with the same moment the later one counts. */
  readonly entries: readonly Period[];
  /** So long the last of them holds. */
  readonly until: number;
  readonly running: Period;
  readonly earlier: Period;
  /** Between these moments nobody knows what he did. */
  readonly gap?: readonly [from: number, until: number];
}

/** Whether the moment lies in the running period; nobody minds a few seconds. */
export const isIn = (running: Period, moment: number) => moment > running.moment - toleranceMs;

/** What he turns to in his shift, which has begun with the question for it. */
function registerFirst(start: Period, first: Period, { shortMs }: PeriodRules): Registration {
  const until = Number.POSITIVE_INFINITY;
  const isSinceStart = first.activityId === unknownActivity || first.moment - start.moment < shortMs;
  if (isSinceStart) {
    const running = { ...first, moment: start.moment };
    return { entries: [running], until, running, earlier: start };
  }
  const unknown = { ...start, activityId: unknownActivity, isExplicit: false };
  const gap = [start.moment, first.moment] as const;
  return { entries: [unknown, first], until, running: first, earlier: unknown, gap };
}

/** He turns to something else. */
export function registerNext(
  { running, earlier }: KnownPeriods,
  next: Period,
  rules: PeriodRules,
): Registration {
  // What is registered stays. After the clock was set back it may lie ahead.
  const moment = Math.min(Math.max(next.moment, running.moment), rules.now);
  const isEnd = next.activityId === noActivity;
  if (running.activityId === noActivity && !isEnd) return registerFirst(running, { ...next, moment }, rules);

  const lasted = next.moment - running.moment;
  const isShort = lasted > (rules.isStrict ? 0 : -toleranceMs) && lasted < rules.shortMs;
  const isTakenIn = running.activityId === unknownActivity && isShort;
  const left = isTakenIn ? { ...(isEnd ? earlier : next), moment: running.moment } : running;

  const begun = { ...next, moment };
  const entry = isEnd ? endOfShift(begun, left, earlier) : begun;
  const isGap = left.activityId === unknownActivity && moment > left.moment;
  // He may have said the same again.
  const since = left.activityId === earlier.activityId ? earlier.moment : left.moment;
  return {
    entries: isTakenIn ? [left, entry] : [entry],
    until: Number.POSITIVE_INFINITY,
    running: begun,
    earlier: { ...left, moment: since },
    gap: isGap ? [left.moment, moment] : undefined,
  };
}

/** The office sees until when he did the last that is known of him. */
function endOfShift(end: Period, left: Period, earlier: Period): Period {
  return left.activityId === unknownActivity
    ? { ...end, activityId: earlier.activityId, moment: left.moment }
    : { ...end, activityId: left.activityId };
}

/** What he turned to before the running period is found out only now. The running one stays. */
export function registerLate(
  { running, earlier }: KnownPeriods,
  late: Period,
  rules: PeriodRules,
): Registration {
  const isShort = running.activityId >= 0 && running.moment - late.moment < rules.shortMs;
  const isTakenIn = late.activityId === unknownActivity && isShort;
  const next = isTakenIn ? { ...running, moment: late.moment } : late;
  const before = { running: earlier, earlier };
  const { entries, running: found, gap } = registerNext(before, next, { ...rules, now: running.moment });
  const isUnknown = found.activityId === unknownActivity;
  const until = running.moment;
  return { entries, until, running, earlier: found, gap: isUnknown ? [found.moment, running.moment] : gap };
}
