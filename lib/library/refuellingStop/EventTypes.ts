import { Delegate } from "../../base/events";

/** No controller raises it. */
export class OnRefuellingStopAddedEvent extends Delegate<
  [vehicleId: number, litres: number, amount: number, notes: string, mileageKms: number]
> {}
