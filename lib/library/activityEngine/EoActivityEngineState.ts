import { persisted } from "../../base/entityRegistry";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field, sealed } from "../../helpers/fieldRegistry";
import type { Stretch } from "./stretches";

/**
 * What the driver does and did before, and what he has yet to answer. A session that is taken up after a restart goes
 * on with it. Moments are milliseconds since 1970.
 */
@sealed
@persisted
export class EoActivityEngineState extends PersistedEntityBase {
  @field("int") CurrentActivityId = 0;
  @field("bool") CurrentExplicit = false;
  @field("int") CurrentMoment = 0;
  /** When the driver or his vehicle last did something. */
  @field("int") LastSeen = 0;
  /** When it was stored last. */
  @field("int") NewMoment = 0;
  @field("int") OperatorIdSecond = 0;
  /** The next event begins a new shift. */
  @field("bool") ShiftBeginNew = false;
  /** By which events were put in their order, oldest first. */
  @field("int[]") Moments: number[] = [];
  @field("bool") ReceivingEvents = false;
  @field("int") OldActivityId = -2;
  @field("bool") OldExplicit = false;
  @field("int") OldMoment = 0;
  /** The arguments of the open question, as JSON with their positions as keys; "" when there is none. */
  @field("string") QueryCurrentActivity = "";
  @field("string") QueryPreviousActivity = "";
  @field("bool") WaitingForQuery = false;
  @field("bool") FirstCurrentActivityQuestionAsked = false;
  @field("bool") SelectActivityEnabled = false;
  @field("int") CurrentRideId = 0;
  /** Of both periods, oldest first. */
  @field("int", 2) Stretches: readonly Stretch[] = [];
}
