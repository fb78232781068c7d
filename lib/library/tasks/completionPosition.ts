import type { Logger } from "../../base/ILogging";
import type { KVOPosition } from "../../base/KVOPosition";
import { PositionAtCompletionOption } from "../session/companySettings/options";
import { EoTaskPosition } from "./EoTaskPosition";
import type { StopsSession } from "./StopsSession";

/** Where the driver completes a stop, if his company wants to know. A logoff doesn't wait for the answer of the phone. */
export async function findCompletionPosition(
  { CompanySettings, Location, OnStopping }: StopsSession,
  logger: Logger,
): Promise<EoTaskPosition | null> {
  if (CompanySettings.Item.PositionOfCompletion !== PositionAtCompletionOption.AddPositionToPod) return null;
  const position = await new Promise<KVOPosition | null | undefined>((resolve) => {
    const endWithout = () => resolve(null);
    OnStopping.subscribeToEvent(logger, endWithout);
    Location.getRecentPosition()
      .then(resolve, endWithout)
      .finally(() => OnStopping.unsubscribeFromEvent(endWithout));
  });
  return position ? EoTaskPosition.new(position) : null;
}
