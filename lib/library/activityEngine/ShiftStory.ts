import { patienceMs } from "../location/unseenTime";
import { type CompanyRules, noActivity, type Period, unknownActivity } from "./Period";
import { answerAt, type FactKind, isMove, type ShiftFact } from "./ShiftFact";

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
    // Whoever puts away his phone at once was last seen while he still worked there: he drove only after that.
    const unseen = this.facts.find(({ Kind, Moment, Until, DrivenMs }) => {
      const hasTimeForIt = fact.Moment + DrivenMs <= Until;
      return Kind === "unseen" && Moment < fact.Moment && hasTimeForIt;
    });
    if (unseen) this.unseen({ Moment: fact.Moment, Until: unseen.Until, DrivenMs: unseen.DrivenMs });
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
    if (answer === undefined) this.#turnTo(Moment, unknownActivity, { drivenMs: DrivenMs });
    // He went on with what he did, and drove at last. Otherwise he drove off at once.
    else if (answer === this.#present) this.#turnTo(Until - DrivenMs, driveId);
    else {
      this.#turnTo(Moment, driveId);
      this.#turnTo(Moment + DrivenMs, answer, { isExplicit: true });
    }
    this.begins({ Moment: Until });
  }

  /** Where his vehicle has been meanwhile nobody knows either. */
  closed({ Moment, Until }: ShiftFact) {
    const isReload = Until - Moment <= patienceMs(this.company.shortStopMs);
    if (isReload || this.#isAtStop) return;
    this.#turnTo(Moment, unknownActivity, { drivenMs: null });
    this.begins({ Moment: Until });
  }

  /** It fills what nobody knows, once all else is known. */
  did() {}

  ends() {}
}
