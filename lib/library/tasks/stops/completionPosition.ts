import type { Logger } from "../../../base/ILogging";
import type { HasCompanySettings, HasLife } from "../../../base/Session";
import type { HasLocation } from "../../location/HasLocation";
import type { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import { PositionAtCompletionOption } from "../../session/companySettings/options";
import { EoTaskPosition } from "../records/EoTaskPosition";

type PlacedSession = Pick<HasLife, "OnStopping"> &
  HasCompanySettings<EoCompanySettings> & {
    readonly Location: Pick<HasLocation["Location"], "getRecentPosition">;
  };

/** Where the driver completes a stop, if his company wants to know and the phone does. */
export async function findCompletionPosition(
  { CompanySettings, Location, OnStopping }: PlacedSession,
  logger: Logger,
): Promise<EoTaskPosition | null> {
  const isWanted = CompanySettings.Item.PositionOfCompletion === PositionAtCompletionOption.AddPositionToPod;
  if (!isWanted) return null;
  let unsubscribe = () => {};
  // A logoff doesn't wait for the phone, and must find the stop completed.
  const ending = new Promise<null>((resolve) => {
    unsubscribe = OnStopping.once(logger, () => resolve(null));
  });
  const found = Location.getRecentPosition().catch(() => null);
  const position = await Promise.race([found, ending]).finally(unsubscribe);
  return position ? EoTaskPosition.new(position) : null;
}
