/**
 * What a driver did while nobody saw his vehicle. Whoever notices a silence only reports it, with how long the way takes
 * that the vehicle has made. What it comes to is judged here, each time anew, by all that is known of his shift.
 */
import { make } from "../../helpers/make";
import { leastShare } from "../location/drivingDetection";
import { type CompanyRules, unknownActivity } from "./Period";
import { answerAt, isMove, isWord, ShiftFact } from "./ShiftFact";

/** By so much the time that a way takes is off. What he says that he does holds for so long, too. */
const doubtMs = 5 * 60_000;

/** Of a silence, between two things that he has said or shown. */
interface Part {
  /** Since when he can have driven in it. */
  readonly from: number;
  readonly until: number;
  /** What he has said that he did then. */
  readonly answer?: ShiftFact;
  /** That doesn't tell what he did beside a drive. */
  readonly isOpen: boolean;
}

const roomOf = ({ from, until }: Part) => until - from;
const sum = (parts: readonly Part[], msOf: (part: Part) => number) =>
  parts.reduce((ms, part) => ms + msOf(part), 0);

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
  const later = withoutStopAtEnd(facts.slice(i + 1), silence, company);
  // After the clock was set back, what happened since may seem to lie in it.
  const hasEnded = later.findIndex(({ Moment }) => Moment >= silence.Until);
  const meanwhile = (hasEnded < 0 ? later : later.slice(0, hasEnded)).filter(
    ({ Moment }) => Moment >= silence.Moment,
  );
  const moves = meanwhile.filter(isMove);
  // The phone's service may have seen him drive off all the same.
  const until = moves.find(({ Kind }) => Kind === "drives")?.Moment ?? silence.Until;
  const inside = meanwhile.filter(({ Moment }) => Moment < until);
  const after = later.filter((fact) => !inside.includes(fact));

  const said = inside.filter((fact) => !isMove(fact));
  const stands = inside.find(isMove) ?? make(ShiftFact, { Kind: "stands", Moment: silence.Moment });
  const parts = partsOf([stands, ...said.filter(showsWhatHeDoes)], until, facts);
  const isSign = (fact: ShiftFact) => (isMove(fact) || isWord(fact)) && fact.Moment < silence.Moment;
  const droveOn = facts.slice(0, i).findLast(isSign)?.Kind === "drives" && !inside.includes(stands);
  const wayMs = unseenWay(silence, moves);
  const drivenMs = (droveOn && arrival(parts, wayMs, company)) || shareOut(parts, wayMs, company);
  const found = parts.flatMap((part) => factsOf(part, drivenMs(part)));
  // Who drives on goes on with what he does, also where that isn't driving.
  if (found[0]?.Kind !== "drives" || found[0].Moment !== stands.Moment) found.unshift(stands);
  // Only a vehicle that drives can come to stand.
  if (after.find(isMove)?.Kind === "stands") found.push(make(ShiftFact, { Kind: "drives", Moment: until }));
  const inOrder = [...said, ...found].sort((one, other) => one.Moment - other.Moment);
  return [...facts.slice(0, i), ...inOrder, ...after];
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

const showsWhatHeDoes = ({ Kind }: ShiftFact) => ["says", "works", "leaves", "begins"].includes(Kind);

function partsOf(begins: readonly ShiftFact[], end: number, facts: readonly ShiftFact[]): Part[] {
  const signs = facts.filter((fact) => showsWhatHeDoes(fact) || fact.Kind === "drives");
  return begins.map((begin, i) => {
    const until = begins[i + 1]?.Moment ?? end;
    const last = i ? begin : signs.findLast(({ Moment }) => Moment <= begin.Moment);
    const from = Math.min(until, Math.max(begin.Moment, restsUntil(last, until)));
    const answer = answerAt((from + until) / 2, facts);
    // Who was only asked what he did last did something else before, and may have driven at any time.
    const isOpen = !answer || (answer.DrivenMs === 0 && last?.Kind === "says");
    return { from, until, answer, isOpen };
  });
}

function restsUntil(last: ShiftFact | undefined, until: number): number {
  // Driving from one place of a stop to the other belongs to it.
  if (last?.Kind === "works") return until;
  return last?.Kind === "says" ? last.Moment + doubtMs : 0;
}

/** For how long he drove in each part; -1 where only he can know. */
type Shares = (part: Part) => number;

/** Who drove when he was last seen has arrived by the time at which he says what he does, if his way takes about so long. */
function arrival(
  [first]: readonly Part[],
  wayMs: number,
  { includesDriving, shortDriveMs }: CompanyRules,
): Shares | undefined {
  if (!first || wayMs < shortDriveMs) return undefined;
  const isAnswered = first.answer && !includesDriving(first.answer.ActivityId);
  const fits = wayMs * leastShare <= roomOf(first) && Math.abs(roomOf(first) - wayMs) < doubtMs;
  return fits && !isAnswered ? (part) => (part === first ? roomOf(part) : 0) : undefined;
}

function shareOut(parts: readonly Part[], wayMs: number, company: CompanyRules): Shares {
  if (wayMs < 0) return (part) => (part.answer || !roomOf(part) ? 0 : -1);
  const besideDrive = parts.find(({ answer }) => answer && answer.DrivenMs > 0);
  const told = (part: Part) => {
    if (part === besideDrive) return wayMs;
    return part.answer && company.includesDriving(part.answer.ActivityId) ? roomOf(part) : 0;
  };
  const restMs = wayMs - sum(parts, told);
  if (restMs < company.shortDriveMs) return told;

  const share = (places: readonly Part[], msOf: (part: Part) => number) => (part: Part) =>
    places.includes(part) ? msOf(part) : told(part);
  const others = parts.filter((part) => !told(part) && roomOf(part) >= company.shortDriveMs);
  // Who was asked what he did then, and has named something else, has rather driven elsewhere.
  const likely = others.filter(({ answer }) => !answer?.DrivenMs);
  const places = restMs - sum(likely, roomOf) < doubtMs ? likely : others;
  if (sum(places, roomOf) - restMs < doubtMs) return share(places, roomOf);
  const long = places.filter((part) => roomOf(part) >= doubtMs);
  const open = long.filter(({ isOpen }) => isOpen);
  if (long.length > 1 && open.length) return share(open, () => -1);
  const [longest] = [...places].sort((one, other) => roomOf(other) - roomOf(one));
  return share(longest ? [longest] : [], () => restMs);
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
