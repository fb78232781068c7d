import { persisted } from "../../base/entityRegistry";
import { KVOPosition } from "../../base/KVOPosition";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { field, registered, sealed } from "../../helpers/fieldRegistry";
import type { RideStretch, ToldEntry } from "./entries";
import { ShiftFact } from "./ShiftFact";

/**
 * What the driver does and did before, and what he has yet to answer. A session that is taken up after a restart goes
 * on with it. Moments are milliseconds since 1970.
 */
@registered
@sealed
@persisted
export class EoActivityEngineState extends PersistedEntityBase {
  @field("int") CurrentActivityId = 0;
  @field("bool") CurrentExplicit = false;
  @field("int") CurrentMoment = 0;
  /** When the driver or his vehicle last did something. */
  @field("int") LastSeen = 0;
  /** When he logged off, until all is known of his shift. */
  @field("int") LogoffMoment = 0;
  /** When it was stored last. */
  @field("int") NewMoment = 0;
  /** Where his vehicle was then. */
  @field(KVOPosition) LastPlace: KVOPosition | null = null;
  @field("int") OperatorIdSecond = 0;
  /** The first entry of his shift says that it is a new one. */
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
  /** Of his shift, oldest first. */
  @field("int", 2) Stretches: readonly RideStretch[] = [];
  /** All that is known of his shift, in the order in which it happened. */
  @field(ShiftFact) Facts: ShiftFact[] = [];
  /** What the office has heard of it, and which activity was driving then. */
  @field("int", 2) Told: readonly ToldEntry[] = [];
  @field("int") ToldDriveId = 0;
  /** Whose shift it is. */
  @field("int") UserId = 0;
  /** A shift in the middle of which the app has ended: he may go on with it. */
  @field("EoActivityEngineState") Left: EoActivityEngineState | null = null;
}
