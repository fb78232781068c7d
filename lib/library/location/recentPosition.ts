import { KVOPosition, type PlatformPosition } from "../../base/KVOPosition";
import { within } from "../../helpers/timers";
import { phone } from "../../platform/phone";
import type { EoLocationState } from "./EoLocationState";
import { isNewer, isYoungerThan } from "./positionFilters";

const freshMs = 20_000;
const usableMs = 120_000;
const patienceMs = 2000;

type Recent = Pick<EoLocationState, "RecentPosition">;

/** The best that can be had within a few seconds; a copy. Never fails. */
export async function findRecentPosition(
  state: Recent,
  askService: () => Promise<PlatformPosition | null | undefined>,
): Promise<KVOPosition | null> {
  if (!isYoungerThan(freshMs, state.RecentPosition)) {
    const found = await askService();
    const position = found && KVOPosition.new(found, true);
    if (position && isNewer(position, state.RecentPosition)) state.RecentPosition = position;
  }
  return isYoungerThan(usableMs, state.RecentPosition) ? (state.RecentPosition?.clone() ?? null) : locate();
}

/** The driver may leave the question unanswered whether the page may know it. */
async function locate(): Promise<KVOPosition | null> {
  try {
    const fix = phone("geolocation")?.locate({ timeout: patienceMs, maximumAge: usableMs });
    return fix ? KVOPosition.new(await within(patienceMs, "The geolocation", fix)) : null;
  } catch {
    return null;
  }
}
