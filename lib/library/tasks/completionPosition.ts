import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import { PositionAtCompletionOption } from "../session/companySettings/options";
import { EoTaskPosition } from "./EoTaskPosition";
import type { StopsSession } from "./StopsSession";

/** Where the driver completes a stop, if his company wants to know and the phone does. */
export function findCompletionPosition(
  { CompanySettings, Location, OnStopping }: StopsSession,
  logger: Logger,
): Promise<EoTaskPosition | null> {
  const isWanted = CompanySettings.Item.PositionOfCompletion === PositionAtCompletionOption.AddPositionToPod;
  if (!isWanted) return Promise.resolve(null);
  return new Promise((resolve) => {
    const end = (position?: KVOPosition | null) => {
      OnStopping.unsubscribeFromEvent(endWithout);
      resolve(position ? EoTaskPosition.new(position) : null);
    };
    const endWithout = () => end();
    // A logoff doesn't wait for the phone, and must find the stop completed.
    OnStopping.subscribeToEvent(logger, endWithout);
    Location.getRecentPosition().then(end, endWithout);
  });
}
