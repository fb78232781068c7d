/** What a driver did when: the one place that makes it of all that is known of his shift. */
import { type CompanyRules, noActivity, type Period, unknownActivity } from "./Period";
import { answerAt, isMove, isWord, type ShiftFact } from "./ShiftFact";
import { ShiftStory } from "./ShiftStory";
import { withoutSilences } from "./silences";

/**
 * The facts with a new one, in the order in which they happened, however late it was found out. What lies ahead, since the
 * clock was set back, happened before. A drive or a stop that was short leaves no trace, unless he did something else in it.
 */
export function withFact(
  facts: readonly ShiftFact[],
  fact: ShiftFact,
  { shortDriveMs, shortStopMs }: CompanyRules,
  now: number,
): ShiftFact[] {
  const place = facts.findLastIndex(({ Moment }) => Moment <= fact.Moment || Moment > now) + 1;
  const [before, after] = [facts.slice(0, place), facts.slice(place)];
  // A vehicle that hasn't driven stands anyway.
  if (fact.Kind === "stands" && before.findLast(isMove)?.Kind !== "drives") return [...facts];
  const last = before.at(-1);
  if (!last || !isMove(last) || !isMove(fact)) return [...before, fact, ...after];
  if (last.Kind === fact.Kind) return [...facts];
  const earlier = before.slice(0, -1);
  // Whoever has said what he does has ended his drive with that.
  const wasDriving = earlier.findLast((other) => isMove(other) || isWord(other))?.Kind === "drives";
  const goesOn = wasDriving === (fact.Kind === "drives");
  const lasted = fact.Moment - last.Moment;
  const isShort = lasted >= 0 && lasted < (last.Kind === "drives" ? shortDriveMs : shortStopMs);
  return goesOn && isShort ? [...earlier, ...after] : [...before, fact, ...after];
}

/** `isLasting`: the vehicle has moved or stood, whichever it does now, for long enough to count. */
export function periodsOf(
  known: readonly ShiftFact[],
  company: CompanyRules,
  isLasting: boolean,
): readonly Period[] {
  const tentative = isLasting ? undefined : known.findLast(isMove);
  const facts = withoutSilences(known, company);
  const periods = joined(withAnswers(new ShiftStory(facts, company, tentative).periods, facts));
  const withoutShortGaps = periods.map((period, i) => {
    const next = periods[i + 1];
    const isShort = next && next.moment - period.moment < company.shortStopMs;
    return period.activityId === unknownActivity && isShort ? { ...next, moment: period.moment } : period;
  });
  return joined(withoutShortGaps);
}

/** What he has said of a time gone by counts where nobody knows better. */
function withAnswers(periods: readonly Period[], facts: readonly ShiftFact[]): Period[] {
  const answers = facts.filter(({ Kind }) => Kind === "did");
  const begins = periods.map(({ moment }) => moment);
  const moments = new Set([...begins, ...answers.flatMap(({ Moment, Until }) => [Moment, Until])]);
  const inOrder = [...moments].sort((a, b) => a - b);
  return inOrder.flatMap((moment) => {
    const period = periods.findLast((other) => other.moment <= moment);
    const answer = period?.activityId === unknownActivity ? answerAt(moment, facts) : undefined;
    // What he did beside a drive he knows only once he was asked about that.
    const isMeant = answer && (period?.drivenMs === undefined || answer.DrivenMs !== 0);
    if (!isMeant) return period ? [{ ...period, moment }] : [];
    const { ActivityId: activityId, TaskId: taskId } = answer;
    return [{ activityId, isExplicit: true, taskId, moment }];
  });
}

const joined = (periods: readonly Period[]) =>
  periods.filter(({ activityId, drivenMs, taskId }, i) => {
    const before = periods[i - 1];
    return activityId !== before?.activityId || taskId !== before.taskId || drivenMs !== before.drivenMs;
  });

/**
 * With an entry that says until when he worked: he did the last that is known of him until then. `told`: when the last
 * begins that the office has heard. It can't forget that, so a longer time until then stays one of which nobody knows.
 */
export function closedAt(
  end: number,
  periods: readonly Period[],
  shortStopMs: number,
  told = 0,
): readonly Period[] {
  const last = periods.findLastIndex(({ activityId }) => activityId !== unknownActivity);
  const [worked, gap] = [periods.slice(0, last + 1), periods[last + 1]];
  const doing = worked.at(-1);
  if (!doing) return [{ activityId: noActivity, isExplicit: false, moment: end }];
  if (!gap) return [...worked, { ...doing, isExplicit: false, moment: end }];
  const goesOn = { activityId: doing.activityId, isExplicit: false, moment: gap.moment };
  if (end - gap.moment < shortStopMs) return [...worked, goesOn, { ...goesOn, moment: end }];
  return [...worked, told - gap.moment < shortStopMs ? goesOn : gap];
}
