/**
 * Which of his company's servers a driver uses. The hosts of the last lookup serve for the time that each names, and
 * on while the lookup fails or the company is unknown, so that a driver can work when others have trouble.
 */
import {
  currentISODate,
  dayMs,
  isoDateIsValid,
  isoDateToUnixTimestamp,
  stripTimePartOfUnixTimestamp,
} from "../../../helpers/dates";
import { md5 } from "../../../helpers/md5";
import type { EoQuorvaHost } from "../../ruz/EoQuorvaHost";
import type { EoUser } from "./EoUser";

const minuteMs = 60_000;
const maxDaysSinceLookup = 14;
const maxDaysPastTime = 7;

export function forgetHosts(user: EoUser) {
  user.CompanyQuorvaHosts = [];
  user.LastUsedRuzHostIdx = 0;
  user.FirstRuzEntryConnectionFailureHasOccurred = false;
  user.LastRuzPackageMD5 = "";
  user.LastRuzUtcTimestamp = "";
  forgetDaysPastTime(user);
}

function forgetDaysPastTime(user: EoUser) {
  user.LastRuzAllowedFailureTimestamp = 0;
  user.NrOfRuzFailuresAllowed = 0;
}

/** Takes the hosts of a lookup; answers whether they are others than before. */
export function takeHosts(user: EoUser, hosts: EoQuorvaHost[]): boolean {
  user.CompanyQuorvaHosts = hosts;
  user.LastRuzUtcTimestamp = currentISODate();
  forgetDaysPastTime(user);

  const digest = md5(JSON.stringify(hosts));
  if (digest === user.LastRuzPackageMD5) return false;
  user.LastRuzPackageMD5 = digest;
  user.LastUsedRuzHostIdx = 0;
  return true;
}

/** The host to use now; nothing when no known host may be used any longer. */
export function nextHost(
  user: EoUser,
  connectionFailed: boolean,
  skipTTLCheck: boolean,
): EoQuorvaHost | undefined {
  const hosts = user.CompanyQuorvaHosts;
  if (!hosts.length || !isoDateIsValid(user.LastRuzUtcTimestamp)) return undefined;
  const now = Date.now();
  const age = now - isoDateToUnixTimestamp(user.LastRuzUtcTimestamp);
  if (skipTTLCheck && !mayServePastTime(user, age)) return undefined;

  if (connectionFailed) moveOn(user);
  user.LastUsedRuzHostIdx %= hosts.length;
  const host = hosts[user.LastUsedRuzHostIdx] as EoQuorvaHost;
  if (skipTTLCheck) countDay(user, now);
  else if (age < 0 || age > host.TTL * minuteMs) return undefined;
  return host;
}

/** A lookup that seems to lie ahead is a recent one, after which the clock was set back. */
function mayServePastTime(user: EoUser, age: number): boolean {
  return age <= maxDaysSinceLookup * dayMs || user.NrOfRuzFailuresAllowed <= maxDaysPastTime;
}

/** A first login may have ended on a later host; after its first failure the driver begins at the first one. */
function moveOn(user: EoUser) {
  const goesOn = user.FirstRuzEntryConnectionFailureHasOccurred || user.LastUsedRuzHostIdx === 0;
  user.LastUsedRuzHostIdx = goesOn ? user.LastUsedRuzHostIdx + 1 : 0;
  user.FirstRuzEntryConnectionFailureHasOccurred = true;
}

function countDay(user: EoUser, now: number) {
  const last = user.LastRuzAllowedFailureTimestamp;
  if (last && stripTimePartOfUnixTimestamp(last) === stripTimePartOfUnixTimestamp(now)) return;
  user.LastRuzAllowedFailureTimestamp = now;
  user.NrOfRuzFailuresAllowed += 1;
}
