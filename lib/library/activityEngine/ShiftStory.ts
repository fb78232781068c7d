import { type CompanyRules, noActivity, type Period, unknownActivity } from "./periods";
import type { FactKind, ShiftFact } from "./ShiftFact";

export const isMove = ({ Kind }: ShiftFact) => Kind === "drives" || Kind === "stands";

/** What he has said that he did then. */
export const answerAt = (moment: number, facts: readonly ShiftFact[]) =>
  facts.findLast(({ Kind, Moment, Until }) => Kind === "did" && Moment <= moment && moment < Until);

/** Goes through the facts of a shift in their order; each kind of them has its rule. */
export class ShiftStory implements Record<FactKind, (fact: ShiftFact) => void> {
  readonly periods: Period[] = [];
  #isDriving = false;
  #isAtStop = false;

  /** `tentative`: the newest move of the vehicle, where it hasn't lasted yet. */
  constructor(
    private readonly facts: readonly ShiftFact[],
    private readonly company: CompanyRules,
    private readonly tentative?: ShiftFact,
  ) {
    for (const fact of facts) this[fact.Kind](fact);
  }

  get #present(): number {
    return this.periods.at(-1)?.activityId ?? noActivity;
  }

  #turnTo(moment: number, activityId: number, more: Partial<Period> = {}) {
    // After the clock was set back this takes the place of what lies ahead.
    while (moment < (this.periods.at(-1)?.moment ?? 0)) this.periods.pop();
    this.periods.push({ activityId, isExplicit: false, moment, ...more });
  }

  /** Whether he works since then is known once he has answered. */
  asked() {}

  /** From then on nobody knows what he does, unless he drives. */
  begins({ Moment }: Pick<ShiftFact, "Moment">) {
    this.#isAtStop = false;
    this.#turnTo(Moment, this.#isDriving ? this.company.driveId : unknownActivity);
  }

  /** He may have turned to something else before, or have said himself that he works there, since he had begun it earlier. */
  leaves(fact: ShiftFact) {
    const hasWorked = fact.ActivityId !== unknownActivity && fact.ActivityId === this.#present;
    if (!this.#isAtStop && !hasWorked) return;
    this.begins(fact);
    // Who puts away his phone at once was last seen before he left.
    const isMeanwhile = ({ Kind, Moment, Until, DrivenMs }: ShiftFact) =>
      Kind === "unseen" && Moment < fact.Moment && fact.Moment + DrivenMs <= Until;
    const gap = this.facts.find(isMeanwhile);
    if (gap) this.unseen({ Moment: fact.Moment, Until: gap.Until, DrivenMs: gap.DrivenMs });
  }

  works(fact: ShiftFact) {
    if (fact.ActivityId !== unknownActivity) this.says(fact);
    this.#isAtStop = true;
  }

  /** He knows better than his phone whether he drives. */
  says({ Kind, Moment, ActivityId, TaskId }: ShiftFact) {
    this.#isAtStop = false;
    this.#isDriving &&= this.company.includesDriving(ActivityId);
    this.#turnTo(Moment, ActivityId, { isExplicit: Kind === "says", taskId: TaskId });
  }

  /** Of a driver of whom nobody knows what he does, each move says it; of others only what lasts. */
  drives(fact: ShiftFact) {
    if (fact === this.tentative && this.#present >= 0) return;
    this.#isDriving = true;
    const isNews = !this.#isAtStop && !this.company.includesDriving(this.#present);
    if (isNews) this.#turnTo(fact.Moment, this.company.driveId);
  }

  stands(fact: ShiftFact) {
    if (!this.#isDriving || fact === this.tentative) return;
    this.#isDriving = false;
    const isNews = !this.#isAtStop && this.company.includesDriving(this.#present);
    if (isNews) this.#turnTo(fact.Moment, unknownActivity);
  }

  /** He may have been seen all the same, or have gone on as before. */
  unseen({ Moment, Until, DrivenMs }: Pick<ShiftFact, "Moment" | "Until" | "DrivenMs">) {
    const isSeen = this.facts.some((other) => isMove(other) && other.Moment > Moment && other.Moment < Until);
    const { driveId, shortDriveMs, shortStopMs } = this.company;
    const stoodMs = Until - Moment - DrivenMs;
    const wentOn = this.#isDriving ? stoodMs < shortStopMs : DrivenMs < shortDriveMs;
    if (isSeen || wentOn || this.#isAtStop) return;
    const answer = answerAt(Moment, this.facts)?.ActivityId;
    if (answer === undefined) this.#turnTo(Moment, unknownActivity, { isUnseen: true });
    // He went on with what he did, and drove at last. Otherwise he drove off at once.
    else if (answer === this.#present) this.#turnTo(Until - DrivenMs, driveId);
    else {
      this.#turnTo(Moment, driveId);
      this.#turnTo(Moment + DrivenMs, answer, { isExplicit: true });
    }
    this.begins({ Moment: Until });
  }

  /** It fills what nobody knows, once all else is known. */
  did() {}

  ends() {}
}
