/** The time for which the app was closed in the middle of a shift: an app that has ended is one that has slept. */
import type { KVOPosition } from "../../base/KVOPosition";
import { make } from "../../helpers/make";
import { patienceMs, unseenTime } from "../location/unseenTime";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import type { CompanyRules } from "./Period";
import { withFact } from "./periods";
import { answerAt, isMove, isWord, ShiftFact } from "./ShiftFact";

/** What is stored of a shift, when that was, and where his vehicle was then. */
type StoredShift = Pick<EoActivityEngineState, "Facts" | "LastPlace" | "NewMoment">;

/** The app is open again. Until it is known where his vehicle is now, nobody knows what he did since it was stored. */
export function reopened(
  { Facts, LastPlace, NewMoment }: StoredShift,
  now: number,
  { shortStopMs }: CompanyRules,
): Partial<StoredShift> {
  // A page that was only loaded anew has been away for no time.
  if (now - Math.min(NewMoment, LastPlace?.timestamp ?? now) <= patienceMs(shortStopMs)) return {};
  const closed = make(ShiftFact, { Kind: "closed", Moment: Math.min(NewMoment, now), Until: now });
  return { Facts: [...Facts, closed], NewMoment: now };
}

/** His vehicle is here now: how far it has got tells whether it drove since it was last seen, and for how long. */
export function located(
  { Facts, LastPlace: place }: StoredShift,
  position: KVOPosition,
  company: CompanyRules,
  now: number,
): Partial<StoredShift> {
  const seenAt = place?.timestamp ?? Number.POSITIVE_INFINITY;
  const unjudged = Facts.filter(({ Kind, Until }) => Kind === "closed" && Until > seenAt);
  if (!place || !unjudged.length) return {};
  // What he has said of it meanwhile holds, and nobody knows which part of the way belongs to the rest.
  if (unjudged.some(({ Moment }) => answerAt(Moment, Facts))) return { LastPlace: position };
  // That it stands since the app is open was only taken for granted.
  const isGuess = (fact: ShiftFact) => isMove(fact) && fact.Moment > seenAt;
  const known = Facts.filter((fact) => !unjudged.includes(fact) && !isGuess(fact));
  const then = position.timestamp;
  const saidAt = known.filter((fact) => isWord(fact) && fact.Moment < then).map(({ Moment }) => Moment);
  const lastSight = { place, moment: seenAt, saidAt };
  const { did, from, until, drivenMs } = unseenTime(lastSight, position, then, company.shortDriveMs);
  const news: Record<typeof did, Partial<ShiftFact>[]> = {
    stood: [{ Kind: "stands", Moment: from }],
    drove: [
      { Kind: "drives", Moment: from },
      { Kind: "stands", Moment: until },
    ],
    both: [
      { Kind: "stands", Moment: from },
      { Kind: "unseen", Moment: from, Until: until, DrivenMs: drivenMs },
    ],
  };
  const add = (facts: ShiftFact[], fact: Partial<ShiftFact>) =>
    withFact(facts, make(ShiftFact, fact), company, now);
  return { Facts: news[did].reduce(add, known), LastPlace: position, NewMoment: then };
}
