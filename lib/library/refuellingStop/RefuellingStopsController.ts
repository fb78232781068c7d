/*
 * Turns what the driver enters into a stored stop and hands its send state to the base class,
 * which stores and sends it in the background. Operator and position are taken from the session at
 * the moment of entry, so a stop sent much later still tells who refuelled and where.
 */
import { KVOError } from "../../base/KVOError";
import type { Session } from "../../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../../base/SessionMultipleCompanyBasedQVRetryable";
import { make } from "../../helpers/make";
import { stringifyToJson } from "../../helpers/serialization";
import { quorvaSupportsRefuellingStops } from "../../helpers/serverCapabilities";
import type { HasLocation } from "../location/HasLocation";
import { toRecentEoQVPosition } from "../location/positionRecords";
import type { HasUsers } from "../session/user/HasUsers";
import { EoRefuellingStop } from "./EoRefuellingStop";
import { EoRefuellingStopsState } from "./EoRefuellingStopsState";

type RefuellingSession = Session &
  Pick<HasUsers, "User"> & { readonly Location: Pick<HasLocation["Location"], "LastPosition"> };

/** Takes down where the driver refuelled, and tells the office. */
export class RefuellingStopsController extends SessionMultipleCompanyBasedQVRetryable<EoRefuellingStop> {
  /**
   * Only narrows the type; a real field here could overwrite what the base constructor has set.
   */
  declare readonly Session: RefuellingSession;

  constructor(session: RefuellingSession) {
    super(EoRefuellingStopsState, session, EoRefuellingStop);
  }

  get HaveRefuellingStops(): boolean {
    return this.Items.length > 0;
  }

  /** The amount is what he paid. It is on its way when this returns; storing and sending go on by themselves. */
  addRefuellingStop(vehicleId: number, litres: number, amount: number, notes: string, mileageKms: number) {
    const { Started, User, Location } = this.Session;
    if (!Started) throw new KVOError("No user-session active");
    // Spreading an array into an object makes the positions its keys, so vehicle 3 with 45.5
    // litres begins as 0: 3, 1: 45.5.
    const entered = { ...[vehicleId, litres, amount, notes, mileageKms] };
    this.log(`User adds refuelling stop: ${stringifyToJson(entered)}`);
    // Moment isn't passed, as the record sets it to the current time when it is made.
    const stop = make(EoRefuellingStop, {
      VehicleId: vehicleId,
      Litres: litres,
      Amount: amount,
      Notes: notes,
      MileageKms: mileageKms,
      OperatorId: User.CurrentUserOperatorId,
      Position: toRecentEoQVPosition(Location.LastPosition) ?? null,
    });
    this.inBackground(this.flagDirtyAndScheduleSending(stop.RM_RefuellingStop));
  }

  override shouldSendEntities(serverVersion: string): boolean {
    return quorvaSupportsRefuellingStops(serverVersion);
  }
}
