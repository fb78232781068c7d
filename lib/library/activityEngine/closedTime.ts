/** The time for which the app was closed in the middle of a shift is one in which nobody saw the driver. */
import type { KVOPosition } from "../../base/KVOPosition";
import { change, make } from "../../helpers/make";
import { drivingTime, patienceMs } from "../location/drivingDetection";
import type { EoActivityEngineState } from "./EoActivityEngineState";
import type { CompanyRules } from "./Period";
import { withFact } from "./periods";
import { ShiftFact } from "./ShiftFact";

/** What is stored of a shift, when that was, and where his vehicle was then. */
type StoredShift = Pick<EoActivityEngineState, "Facts" | "LastPlace" | "NewMoment">;

/** Nobody knows yet how far he has got in it. */
export const isUnmeasured = ({ Kind, DrivenMs }: ShiftFact) => Kind === "unseen" && DrivenMs < 0;

/**
 * An earlier version had a kind of its own for the time for which the app was closed, and didn't note of an answer which
 * drive was known when he was asked.
 */
export function updateFacts({ Facts, Left }: EoActivityEngineState) {
  const facts = [...Facts, ...(Left?.Facts ?? [])];
  for (const fact of facts) {
    if ((fact.Kind as string) === "closed") change(fact, { Kind: "unseen", DrivenMs: -1 });
    const isAboutIt = ({ Kind, Moment, Until }: ShiftFact) =>
      Kind === "did" && Moment === fact.Moment && Until === fact.Until;
    if (fact.Kind === "unseen")
      for (const answer of facts.filter(isAboutIt)) answer.DrivenMs ||= fact.DrivenMs;
  }
}

/** The app is open again: his vehicle drives only where that is seen anew. */
export function reopened(
  { Facts, LastPlace, NewMoment }: StoredShift,
  now: number,
  company: CompanyRules,
): Partial<StoredShift> {
  const knownUntil = Math.max(NewMoment, LastPlace?.timestamp ?? 0, ...Facts.map(({ Until }) => Until));
  // A page that was only loaded anew has been away for no time.
  const isReload = now - knownUntil <= patienceMs(company.shortStopMs);
  const stands = { Kind: "stands", Moment: now } as const;
  const silence = { Kind: "unseen", Moment: knownUntil, Until: now, DrivenMs: -1 } as const;
  return { Facts: withFact(Facts, make(ShiftFact, isReload ? stands : silence), company, now) };
}

/** His vehicle is here, and nobody saw it since it was at his last place. */
export function located(
  { Facts, LastPlace: last }: StoredShift,
  position: KVOPosition,
  company: CompanyRules,
  now: number,
): Partial<StoredShift> {
  const isSeen = !last || position.timestamp - last.timestamp <= patienceMs(company.shortStopMs);
  if (isSeen) return {};
  const silence = make(ShiftFact, {
    Kind: "unseen",
    Moment: last.timestamp,
    Until: position.timestamp,
    DrivenMs: drivingTime(last, position),
  });
  const known = Facts.filter((fact) => !isUnmeasured(fact) || fact.Until <= last.timestamp);
  return { Facts: withFact(known, silence, company, now), LastPlace: position };
}
