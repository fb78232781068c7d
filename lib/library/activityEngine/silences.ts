/**
 * What a driver did while nobody saw his vehicle: the way that it has made tells for how long he drove, and what else is
 * known of his shift tells when. Whoever notices a silence only reports it. It is judged here, each time anew.
 */
import { make } from "../../helpers/make";
import { type CompanyRules, unknownActivity } from "./Period";
import { answerAt, isMove, ShiftFact } from "./ShiftFact";

/** By so much the time that a way takes is off. What he says that he does holds for so long, too. */
const doubtMs = 5 * 60_000;
/** On a motorway a way takes half the usual time. */
const leastShare = 0.5;

/** Of a silence, from something that he has said or shown to the next, or to its end. */
interface Part {
  readonly begin: ShiftFact;
  /** Since when he can have driven in it. */
  readonly from: number;
  readonly until: number;
  /** What he has said that he did then. */
  readonly answer?: ShiftFact;
}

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
  // The clock may have been set back since.
  const isBetween = (fact: ShiftFact, until: number) => fact.Moment >= silence.Moment && fact.Moment < until;
  const next = facts.slice(i + 1).find((fact) => isMove(fact) && fact.Moment >= silence.Moment);
  // It is found to stand at its end, and nobody knows since when.
  const isFound = next?.Kind === "stands" && Math.abs(silence.Until - next.Moment) < company.shortStopMs;
  const others = facts.slice(i + 1).filter((fact) => fact !== next || !isFound);
  const moves = others.filter((fact) => isMove(fact) && isBetween(fact, silence.Until));
  // Somebody has seen him drive off all the same.
  const until = moves.find(({ Kind }) => Kind === "drives")?.Moment ?? silence.Until;
  const wayMs = wayBeside(seenIn(silence, moves), silence.DrivenMs);
  const inside = others.filter((fact) => isBetween(fact, until));
  const stands = inside.find(isMove) ?? make(ShiftFact, { Kind: "stands", Moment: silence.Moment });
  const parts = partsOf([stands, ...inside.filter(showsWhatHeDoes)], until, facts);
  const drivenMs = shareOut(parts, wayMs, company);
  const judged = parts.flatMap((part) => [part.begin, ...factsOf(part, drivenMs(part))]);
  const rest = inside.filter((fact) => !isMove(fact) && !judged.includes(fact));
  const inOrder = [...rest, ...judged].sort((a, b) => a.Moment - b.Moment);
  const after = others.filter((fact) => !inside.includes(fact));
  // Only a vehicle that drives can come to stand.
  const goesOn = after.find(isMove)?.Kind === "stands";
  const drives = goesOn ? [make(ShiftFact, { Kind: "drives", Moment: until })] : [];
  return [...facts.slice(0, i), ...inOrder, ...drives, ...after];
}

/** For how long he was seen to drive in it. Only a vehicle that drives can come to stand. */
function seenIn({ Moment, Until }: ShiftFact, moves: readonly ShiftFact[]): number {
  const ends = moves.at(-1)?.Kind === "drives" ? [...moves, { Kind: "stands", Moment: Until }] : moves;
  const drives = ends.map((end, i) =>
    end.Kind === "stands" ? end.Moment - (ends[i - 1]?.Moment ?? Moment) : 0,
  );
  return drives.reduce((sum, ms) => sum + ms, 0);
}

/** What is left of the way once he was seen to drive for so long. */
function wayBeside(seenMs: number, wayMs: number): number {
  if (wayMs < 0) return wayMs;
  return wayMs * leastShare <= seenMs ? 0 : wayMs - seenMs;
}

const showsWhatHeDoes = ({ Kind }: ShiftFact) => ["says", "works", "leaves", "begins"].includes(Kind);

function partsOf(begins: readonly ShiftFact[], end: number, facts: readonly ShiftFact[]): Part[] {
  return begins.map((begin, i) => {
    const until = begins[i + 1]?.Moment ?? end;
    const last = i ? begin : facts.findLast((fact) => showsWhatHeDoes(fact) && fact.Moment <= begin.Moment);
    const from = Math.min(until, Math.max(begin.Moment, restsUntil(last, until)));
    return { begin, from, until, answer: answerAt((from + until) / 2, facts) };
  });
}

function restsUntil(last: ShiftFact | undefined, until: number): number {
  // Driving from one place of a stop to the other belongs to it.
  if (last?.Kind === "works") return until;
  return last?.Kind === "says" ? last.Moment + doubtMs : 0;
}

/** For how long he drove in each part; -1 where nobody knows. */
function shareOut(parts: readonly Part[], wayMs: number, company: CompanyRules): (part: Part) => number {
  if (wayMs < 0) return (part) => (roomOf(part) ? -1 : 0);
  const besideDrive = parts.find(({ answer }) => answer && answer.DrivenMs > 0);
  const saysSo = ({ answer }: Part) => answer !== undefined && company.includesDriving(answer.ActivityId);
  const told = (part: Part) => {
    if (part === besideDrive) return wayMs;
    return saysSo(part) ? roomOf(part) : 0;
  };
  const restMs = wayMs - roomIn(parts, told);
  if (restMs < company.shortDriveMs) return told;

  const share = (places: readonly Part[], ms: (part: Part) => number) => (part: Part) =>
    places.includes(part) ? ms(part) : told(part);
  const others = parts.filter((part) => !told(part) && roomOf(part) >= company.shortDriveMs);
  // Who was asked what he did then, and has named something else, has rather driven elsewhere.
  const likely = others.filter(({ answer }) => !answer?.DrivenMs);
  const places = restMs - roomIn(likely) < doubtMs ? likely : others;
  if (roomIn(places) - restMs < doubtMs) return share(places, roomOf);
  const long = places.filter((part) => roomOf(part) >= doubtMs);
  const open = long.filter(({ answer }) => !answer);
  if (long.length > 1 && open.length) return share(open, () => -1);
  const [longest] = long.sort((a, b) => roomOf(b) - roomOf(a));
  return share(longest ? [longest] : [], () => restMs);
}

const roomOf = ({ from, until }: Part) => until - from;
const roomIn = (parts: readonly Part[], msOf = roomOf) => parts.reduce((sum, part) => sum + msOf(part), 0);

/** What is left to ask is a smaller silence, and so is what he has answered: his word holds. */
function factsOf(part: Part, drivenMs: number): ShiftFact[] {
  const { answer, from, until } = part;
  if (drivenMs === 0 && (!answer || from === until)) return [];
  if (drivenMs <= 0 || roomOf(part) - drivenMs >= doubtMs) {
    const { ActivityId = unknownActivity, TaskId = 0 } = answer ?? {};
    const left = { Kind: "unseen", Moment: from, Until: until, DrivenMs: drivenMs } as const;
    return [make(ShiftFact, { ...left, ActivityId, TaskId })];
  }
  return [
    make(ShiftFact, { Kind: "drives", Moment: from }),
    make(ShiftFact, { Kind: "stands", Moment: until }),
  ];
}
