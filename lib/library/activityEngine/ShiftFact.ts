import { EntityBase } from "../../base/EntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";

/**
 * He is "asked" how his shift begins, "begins" it, "drives" or "stands", was "unseen" for a while, "works" at a stop,
 * "leaves" that, "says" what he does from then on, "did" that for a while, "ends" his shift.
 */
export type FactKind =
  "asked" | "begins" | "drives" | "stands" | "unseen" | "works" | "leaves" | "says" | "did" | "ends";

/** Something that is known of a driver's shift since a moment, whoever has found it out and however late. */
@sealed
export class ShiftFact extends EntityBase {
  @field("string") Kind: FactKind = "begins";
  /** Milliseconds since 1970, as all moments. */
  @field("int") Moment = 0;
  /** What he works, has worked where he leaves, says or did; -1 where that isn't known, or says nothing of his hours. */
  @field("int") ActivityId = -1;
  /** At which stop he was then; 0 for none. */
  @field("int") TaskId = 0;
  /** Of what is over: when it ended. */
  @field("int") Until = 0;
  /**
   * Unseen: how long the way between the two places takes, -1 while nobody knows it. Did: what was known of a drive when he
   * was asked about that time, -1 for nothing; 0 where he was only asked what he does now or did last.
   */
  @field("int") DrivenMs = 0;
}

export const isMove = ({ Kind }: ShiftFact) => Kind === "drives" || Kind === "stands";

/** He has said what he does, or shown it. */
export const isWord = ({ Kind }: ShiftFact) => Kind === "says" || Kind === "works";

/** What he has said that he did then. Where he was asked about just that time he knows better. */
export function answerAt(moment: number, facts: readonly ShiftFact[]): ShiftFact | undefined {
  const answers = facts.filter(
    ({ Kind, Moment, Until }) => Kind === "did" && Moment <= moment && moment < Until,
  );
  return answers.findLast(({ DrivenMs }) => DrivenMs !== 0) ?? answers.at(-1);
}
