/** When a driver drove whom nobody saw. */
import { leastShare } from "../location/drivingDetection";
import type { CompanyRules } from "./Period";
import { answerAt, type ShiftFact } from "./ShiftFact";

/** By so much the time that a way takes is off. What he says that he does holds for so long, too. */
export const doubtMs = 5 * 60_000;

/** Of an unseen time, between two things that he has said or shown. */
export interface Part {
  /** Since when he can have driven in it. */
  readonly from: number;
  readonly until: number;
  /** What he has said that he did then. */
  readonly answer?: ShiftFact;
  /** That doesn't tell what he did beside a drive. */
  readonly isOpen: boolean;
}

/** For how long he drove in a part; -1 where only he can know. */
type Shares = (part: Part) => number;

export const roomOf = ({ from, until }: Part) => until - from;
const sum = (parts: readonly Part[], msOf: Shares) => parts.reduce((ms, part) => ms + msOf(part), 0);

export const showsWhatHeDoes = ({ Kind }: ShiftFact) => ["says", "works", "leaves", "begins"].includes(Kind);

/** Each part begins with one of these, and ends with the next. */
export function partsOf(begins: readonly ShiftFact[], end: number, facts: readonly ShiftFact[]): Part[] {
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

/** `wayMs`: how long the way takes that he has made meanwhile; -1 while nobody knows it. `wasDriving`: when it began. */
export function shareOut(
  parts: readonly Part[],
  wayMs: number,
  wasDriving: boolean,
  company: CompanyRules,
): Shares {
  if (wayMs < 0) return (part) => (part.answer || !roomOf(part) ? 0 : -1);
  const saysSo = ({ answer }: Part) => answer !== undefined && company.includesDriving(answer.ActivityId);
  const [first] = parts;
  if (first && wasDriving && wayMs >= company.shortDriveMs && (!first.answer || saysSo(first))) {
    // By the time at which he says what he does he has arrived, if his way takes about so long.
    const fits = wayMs * leastShare <= roomOf(first) && Math.abs(roomOf(first) - wayMs) < doubtMs;
    if (fits) return (part) => (part === first ? roomOf(part) : 0);
  }

  const besideDrive = parts.find(({ answer }) => answer && answer.DrivenMs > 0);
  const told = (part: Part) => {
    if (part === besideDrive) return wayMs;
    return saysSo(part) ? roomOf(part) : 0;
  };
  const restMs = wayMs - sum(parts, told);
  if (restMs < company.shortDriveMs) return told;
  const others = parts.filter((part) => !told(part) && roomOf(part) >= company.shortDriveMs);
  const rest = placeOf(restMs, others);
  return (part) => rest.get(part) ?? told(part);
}

/** Where the rest of his way belongs, of which he has said nothing. */
function placeOf(wayMs: number, parts: readonly Part[]): ReadonlyMap<Part, number> {
  // Who was asked what he did then, and has named something else, has rather driven elsewhere.
  const likely = parts.filter(({ answer }) => !answer?.DrivenMs);
  const places = wayMs - sum(likely, roomOf) < doubtMs ? likely : parts;
  if (sum(places, roomOf) - wayMs < doubtMs) return new Map(places.map((part) => [part, roomOf(part)]));
  const long = places.filter((part) => roomOf(part) >= doubtMs);
  const open = long.filter(({ isOpen }) => isOpen);
  if (long.length > 1 && open.length) return new Map(open.map((part) => [part, -1]));
  const longest = [...places].sort((one, other) => roomOf(other) - roomOf(one)).slice(0, 1);
  return new Map(longest.map((part) => [part, wayMs]));
}
