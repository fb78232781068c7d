/**
 * What a driver did while nobody saw his vehicle. Whoever notices a silence only reports it, with how long the way takes
 * that the vehicle has made. What it comes to is judged here, each time anew, by all that is known of his shift.
 */
import { make } from "../../helpers/make";
import { leastShare } from "../location/drivingDetection";
import { type CompanyRules, unknownActivity } from "./Period";
import { isMove, isWord, ShiftFact } from "./ShiftFact";
import { doubtMs, type Part, partsOf, roomOf, shareOut, showsWhatHeDoes } from "./unseenDriving";

/**
 * The facts with what each silence comes to: drives, and times of which nobody knows what he did. After it his vehicle
 * stands until it is seen to drive.
 */
export function withoutSilences(facts: readonly ShiftFact[], company: CompanyRules): readonly ShiftFact[] {
  const silences = facts.filter(({ Kind }) => Kind === "unseen");
  return silences.reduce((all, silence) => judge(all, silence, company), facts);
}

function judge(facts: readonly ShiftFact[], silence: ShiftFact, company: CompanyRules): readonly ShiftFact[] {
  const i = facts.indexOf(silence);
  const [before, later] = [facts.slice(0, i), withoutStopAtEnd(facts.slice(i + 1), silence, company)];
  const meanwhile = during(silence, later);
  const moves = meanwhile.filter(isMove);
  // The phone's service may have seen him drive off all the same.
  const until = moves.find(({ Kind }) => Kind === "drives")?.Moment ?? silence.Until;
  const inside = meanwhile.filter(({ Moment }) => Moment < until);
  const after = later.filter((fact) => !inside.includes(fact));

  const stop = inside.find(isMove);
  const stands = stop ?? make(ShiftFact, { Kind: "stands", Moment: silence.Moment });
  const said = inside.filter((fact) => !isMove(fact));
  const parts = partsOf([stands, ...said.filter(showsWhatHeDoes)], until, facts);
  const wasDriving = !stop && droveBefore(silence, before);
  const drivenMs = shareOut(parts, unseenWay(silence, moves), wasDriving, company);
  const found = parts.flatMap((part) => factsOf(part, drivenMs(part)));
  // Who drives on goes on with what he does, also where that isn't driving.
  const drivesOn = found[0]?.Kind === "drives" && found[0].Moment === stands.Moment;
  if (!drivesOn) found.unshift(stands);
  // Only a vehicle that drives can come to stand.
  if (after.find(isMove)?.Kind === "stands") found.push(make(ShiftFact, { Kind: "drives", Moment: until }));
  const inOrder = [...said, ...found].sort((one, other) => one.Moment - other.Moment);
  return [...before, ...inOrder, ...after];
}

/** Of a vehicle that is found to stand where a silence ends nobody knows since when it does. */
function withoutStopAtEnd(
  later: readonly ShiftFact[],
  { Moment, Until }: ShiftFact,
  { shortStopMs }: CompanyRules,
): readonly ShiftFact[] {
  const next = later.find((fact) => isMove(fact) && fact.Moment >= Moment);
  const isAtEnd = next?.Kind === "stands" && Math.abs(Until - next.Moment) < shortStopMs;
  return isAtEnd ? later.filter((fact) => fact !== next) : later;
}

/** After the clock was set back, what happened later may seem to lie in it, too. */
function during({ Moment, Until }: ShiftFact, later: readonly ShiftFact[]): readonly ShiftFact[] {
  const end = later.findIndex((fact) => fact.Moment >= Until);
  return later.slice(0, end < 0 ? later.length : end).filter((fact) => fact.Moment >= Moment);
}

function droveBefore({ Moment }: ShiftFact, before: readonly ShiftFact[]): boolean {
  const last = before.findLast((fact) => (isMove(fact) || isWord(fact)) && fact.Moment < Moment);
  return last?.Kind === "drives";
}

/** How long the rest of the way takes where he was seen to drive for a while; -1 where nobody knows it. */
function unseenWay({ Moment, Until, DrivenMs }: ShiftFact, moves: readonly ShiftFact[]): number {
  if (DrivenMs < 0) return DrivenMs;
  // Whoever comes to stand first has driven until then, and who drives off last drives to the end.
  const begin = moves[0]?.Kind === "stands" ? -Moment : 0;
  const end = moves.at(-1)?.Kind === "drives" ? Until : 0;
  const signed = moves.map((move) => (move.Kind === "stands" ? move.Moment : -move.Moment));
  const seenMs = signed.reduce((ms, moment) => ms + moment, begin + end);
  return DrivenMs * leastShare <= seenMs ? 0 : DrivenMs - seenMs;
}

/** What is left to ask is a smaller silence, and so is what he has answered: his word holds. */
function factsOf(part: Part, drivenMs: number): ShiftFact[] {
  const { from, until } = part;
  const answer = part.isOpen && drivenMs ? undefined : part.answer;
  if (drivenMs === 0 && (!answer || from === until)) return [];
  if (drivenMs <= 0 || roomOf(part) - drivenMs >= doubtMs) {
    const { ActivityId = unknownActivity, TaskId = 0 } = answer ?? {};
    const rest = { Kind: "unseen", Moment: from, Until: until, DrivenMs: drivenMs } as const;
    return [make(ShiftFact, { ...rest, ActivityId, TaskId })];
  }
  return [
    make(ShiftFact, { Kind: "drives", Moment: from }),
    make(ShiftFact, { Kind: "stands", Moment: until }),
  ];
}
