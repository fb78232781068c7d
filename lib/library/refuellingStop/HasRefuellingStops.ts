import type { RefuellingStopsController } from "./RefuellingStopsController";

/** Where the driver refuelled, and what he paid. */
export interface HasRefuellingStops {
  readonly RefuellingStops: Pick<RefuellingStopsController, "addRefuellingStop" | "HaveRefuellingStops">;
}
