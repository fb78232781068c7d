import { type CompanyRules, noActivity, type Period, unknownActivity } from "./Period";
import type { FactKind, ShiftFact } from "./ShiftFact";

/** Goes through the facts of a shift in their order; each kind of them has its rule. */
export class ShiftStory implements Record<FactKind, (fact: ShiftFact) => void> {
  readonly periods: Period[] = [];
  #isDriving = false;
  #isAtStop = false;

  /** `tentative`: the newest move of the vehicle, where it hasn't lasted yet. */
  constructor(
    facts: readonly ShiftFact[],
    private readonly company: CompanyRules,
    private readonly tentative?: ShiftFact,
  ) {
    for (const fact of facts) this[fact.Kind](fact);
  }

  get #present(): number {
    return this.periods.at(-1)?.activityId ?? noActivity;
  }

  /** It also takes the place of what lies ahead, since the clock was set back. */
  #turnTo(moment: number, activityId: number, more: Partial<Period> = {}) {
    this.periods.push({ activityId, isExplicit: false, moment, ...more });
  }

  /** Whether he works since then is known once he has answered. */
  asked() {}

  /** From then on nobody knows what he does, unless he drives. */
  begins({ Moment }: Pick<ShiftFact, "Moment">) {
    this.#isAtStop = false;
    this.#turnTo(Moment, this.#isDriving ? this.company.driveId : unknownActivity);
  }

  /** Nothing changes where he has turned to something else before. */
  leaves(fact: ShiftFact) {
    // A stop that he began in an earlier shift he may have named himself as what he does.
    const hasSaidSo = fact.ActivityId !== unknownActivity && fact.ActivityId === this.#present;
    if (!this.#isAtStop && !hasSaidSo) return;
    this.begins(fact);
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

  /** Nobody knows what he did beside a drive; where he has yet to say what he did before that, it is one question. */
  unseen({ Moment, Until, DrivenMs, ActivityId, TaskId: taskId }: ShiftFact) {
    // The drive may be part of what he did.
    const besideMs = this.company.includesDriving(ActivityId) ? 0 : DrivenMs;
    if (ActivityId === unknownActivity || DrivenMs < 0) {
      const open = this.#present === unknownActivity ? this.periods.pop() : undefined;
      const drivenMs = DrivenMs < 0 ? null : DrivenMs;
      this.#turnTo(open?.moment ?? Moment, unknownActivity, { drivenMs });
    } else if (ActivityId !== this.#present) {
      if (besideMs > 0) this.#turnTo(Moment, this.company.driveId);
      this.#turnTo(Moment + besideMs, ActivityId, { isExplicit: true, taskId });
      // He went on with what he did before, and drove at last.
    } else if (besideMs > 0) this.#turnTo(Until - besideMs, this.company.driveId);
    if (DrivenMs !== 0) this.begins({ Moment: Until });
  }

  /** It fills what nobody knows, once all else is known. */
  did() {}

  ends() {}
}
