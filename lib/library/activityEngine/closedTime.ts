/** The time for which the app was closed in the middle of a shift: an app that has ended is one that has slept. */
import type { KVOPosition } from "../../base/KVOPosition";
import { make } from "../../helpers/make";
import { patienceMs, unseenTime } from "../location/unseenTime";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import type { CompanyRules } from "./Period";
import { withFact } from "./periods";
import { isWord, ShiftFact } from "./ShiftFact";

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

/** His vehicle is here now: how far it has got tells whether it drove meanwhile, and for how long. */
export function located(
  shift: StoredShift,
  position: KVOPosition,
  company: CompanyRules,
  now: number,
): Partial<StoredShift> {
  const { Facts, LastPlace: place } = shift;
  const isUnjudged = ({ Kind, Until }: ShiftFact) => Kind === "closed" && Until > (place?.timestamp ?? Until);
  const reopenedAt = Facts.findLast(isUnjudged)?.Until;
  if (!place || !reopenedAt) return {};
  const known = Facts.filter((fact) => !isUnjudged(fact));
  const saidAt = known.filter((fact) => isWord(fact) && fact.Moment < reopenedAt).map(({ Moment }) => Moment);
  const lastSight = { place, moment: place.timestamp, saidAt };
  const { did, from, until, drivenMs } = unseenTime(lastSight, position, reopenedAt, company.shortDriveMs);
  const stands = { Kind: "stands", Moment: until } as const;
  const news = {
    stood: [{ ...stands, Moment: from }],
    drove: [{ Kind: "drives", Moment: from } as const, stands],
    both: [{ Kind: "unseen", Moment: from, Until: until, DrivenMs: drivenMs } as const, stands],
  }[did].map((fact) => make(ShiftFact, fact));
  return {
    Facts: news.reduce((facts, fact) => withFact(facts, fact, company, now), known),
    LastPlace: position,
    NewMoment: reopenedAt,
  };
}
