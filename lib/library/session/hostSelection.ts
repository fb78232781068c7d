/**
 * On which of the company's servers the link logs in. The hosts come from the company lookup; the user's record
 * keeps the last answer, so that he can work while nobody answers.
 */

import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { isoDateToUnixTimestamp } from "../../helpers/dates";
import { addDebugFunctionCallLog } from "../../helpers/debugLog";
import { change } from "../../helpers/make";
import { simulatedSocket } from "../quorva/simulatedServer";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { flushCacheAndLogoff } from "./logoff";
import type { SessionController } from "./SessionController";
import { switchSimulatedServer } from "./simulatedServerSwitch";
import type { EoUser } from "./user/EoUser";

type HostSession = ControllerBase & Pick<SessionController, "Quorva" | "Ruz" | "State" | "User">;

const retryWhileCachedMs = 300_000;
const retryWhileWaitingMs = 5_000;

/** Logs in on a host that is known and fresh, or asks the lookup first. */
export function lookupQuorvaHostAndLogin(session: HostSession, forceRuzLookup = false) {
  addDebugFunctionCallLog("SessionController lookupQuorvaHostAndLogin");
  if (session.State.InTutorialMode) return;
  const serverStarts = switchSimulatedServer(session.State);
  if (serverStarts) return loginWhen(serverStarts, session, forceRuzLookup);
  const host = forceRuzLookup ? undefined : session.User.getNextRuzHost(false, false);
  if (host) {
    session.log("Found a cached Ruz entry.");
    return loginOnCachedHost(session, host);
  }
  session.log("Did not find a cached Ruz entry, querying RUZ");
  session.Ruz.lookupCompany(session.State.CompanyId);
}

/** Without a network it may not come; the driver waits as for any other server. */
function loginWhen(serverStarts: Promise<void>, session: HostSession, forceRuzLookup: boolean) {
  const { State } = session;
  const logIn = () => {
    if (!State.IsOver) lookupQuorvaHostAndLogin(session, forceRuzLookup);
  };
  serverStarts.then(logIn, (error) => {
    session.debugLogException("CodeFramework", error, "The simulated server");
    if (!State.IsOver) session.rescheduleTimerInSession("SimulatedServer", retryWhileWaitingMs, logIn);
  });
}

function loginOnCachedHost(session: HostSession, host: EoQuorvaHost) {
  login(session, host);
  scheduleNextRuzLookup(session);
}

function login({ Quorva, State }: HostSession, host: EoQuorvaHost) {
  Quorva.login(State.CompanyId, host, State.UserName, State.Password);
}

/** Asks the lookup again when the host's time has run out, unless that is planned already. */
function scheduleNextRuzLookup(session: HostSession) {
  if (needsNoLookup(session)) return;
  addDebugFunctionCallLog("SessionController scheduleNextRuzLookup");
  if (session.timerActive("RuzLookup")) return;
  scheduleLookup(session, msLeftOfHost(session.User.Item));
}

/** At least a minute, whatever the lookup says, and no longer than it says, also after the clock was set back. */
function msLeftOfHost({ CompanyQuorvaHosts, LastUsedRuzHostIdx, LastRuzUtcTimestamp }: EoUser): number {
  const ttlMs = (CompanyQuorvaHosts[LastUsedRuzHostIdx]?.TTL ?? 0) * 60_000;
  const age = Math.max(0, Date.now() - isoDateToUnixTimestamp(LastRuzUtcTimestamp));
  return Math.max(60_000, ttlMs - age) + 2_000;
}

function scheduleLookup(session: HostSession, delayMs: number) {
  session.rescheduleTimerInSession("RuzLookup", delayMs, () =>
    session.Ruz.lookupCompany(session.State.CompanyId),
  );
}

/** The tutorial and the simulated server have no hosts to look up, and without a session nobody needs any. */
function needsNoLookup({ State }: HostSession): boolean {
  return State.InTutorialMode || simulatedSocket() !== undefined || !State.Started || State.IsOver;
}

export function processRuzLookupPackage(session: HostSession, companyId: string, hosts: EoQuorvaHost[]) {
  const { State, Quorva, User } = session;
  const isOfSession = State.Started && !State.IsOver && companyId === State.CompanyId;
  if (!isOfSession || State.InTutorialMode) return;
  session.log("Ruz entries retreived");
  session.debugLogObject("CodeFramework", LogLevel.Normal, hosts);

  if (!State.SessionDataLoaded) return loginBeforeData(session, hosts);
  const hasChanged = User.updateRuzCacheProperties(hosts);
  if (hasChanged) storeUser(session);
  if (Quorva.TransportStarted && !hasChanged) return;
  // A host that must not be kept at all is good for this login all the same; asking again at once would never end.
  const host = User.getNextRuzHost(false, false) ?? User.getNextRuzHost(false, true);
  if (host && isConnectedTo(Quorva, host)) scheduleNextRuzLookup(session);
  else if (host) loginOnCachedHost(session, host);
}

/** A new login would only cut off what is on its way, and send it twice. */
const isConnectedTo = (link: HostSession["Quorva"], { Host, HttpPort }: EoQuorvaHost) =>
  link.IsAuthenticated && link.QuorvaHostAddress === Host && link.QuorvaHttpPort === HttpPort;

/** The user has no record yet that could keep the hosts. */
function loginBeforeData(session: HostSession, hosts: EoQuorvaHost[], HasOldHosts = false) {
  const { State, Quorva } = session;
  // A link that already tries another host comes to the first of these when that one fails.
  const FirstLoginFailures = Quorva.TransportStarted ? -1 : 0;
  change(State, { FirstLoginHosts: hosts, FirstLoginFailures, HasOldHosts });
  const [host] = hosts;
  if (host && !Quorva.TransportStarted) login(session, host);
}

/** The server has accepted the user: his next login begins at the host on which this one succeeded. */
export function keepFirstLoginHosts(session: HostSession) {
  const { State, User } = session;
  const { FirstLoginHosts, FirstLoginFailures, HasOldHosts } = State;
  if (!FirstLoginHosts.length || HasOldHosts) return;
  User.updateRuzCacheProperties([...FirstLoginHosts]);
  User.setLastUsedRuzHostIdx(Math.max(0, FirstLoginFailures) % FirstLoginHosts.length);
  State.FirstLoginHosts = [];
  storeUser(session);
}

function storeUser(session: HostSession) {
  session.inBackground(session.User.persistSessionData(), "storing the hosts of the user");
}

/** The link asks for another host once every way to the present one has failed. */
export function __OnConnectionFailure(session: HostSession, message: string, requireNextAddress: boolean) {
  addDebugFunctionCallLog("SessionController __OnConnectionFailure");
  session.log(`Connection failure: ${message}`);
  if (!requireNextAddress || session.State.IsOver) return;
  if (!session.State.SessionDataLoaded) return tryNextFirstLoginHost(session);
  const host = session.User.getNextRuzHost(true, true);
  if (host) {
    scheduleNextRuzLookup(session);
    session.Quorva.QuorvaHost = host;
  } else {
    session.Quorva.logoff();
    lookupQuorvaHostAndLogin(session, true);
  }
}

function tryNextFirstLoginHost({ State, Quorva }: HostSession) {
  State.FirstLoginFailures += 1;
  const host = State.FirstLoginHosts[State.FirstLoginFailures % State.FirstLoginHosts.length];
  if (host) Quorva.QuorvaHost = host;
}

type EndingSession = HostSession &
  Pick<SessionController, "OnRuzCompanyUnknownNoCache" | "OnRuzOutageNoCache" | "stop">;

export async function __OnRuzCompanyUnknown(session: EndingSession, companyId: string) {
  if (needsNoLookup(session)) return;
  if (session.State.Started && companyId === session.State.CompanyId && session.State.SessionDataLoaded) {
    const report = "Ruz reported, that this company is not known.";
    if (goOnWithCache(session)) return session.log(`${report}  Using cache, because still valid`);
    session.OnRuzCompanyUnknownNoCache.triggerEvent(session.State.CompanyId);
    session.log(`${report}  No valid cache, logging off`);
  }
  await flushCacheAndLogoff(session);
}

export async function __OnRuzConnectionFailure(session: EndingSession, message: string) {
  if (needsNoLookup(session)) return;
  session.log(`Connection failure: ${message}`);
  if (goOnWithCache(session)) return;
  // At a first login the driver sees that the app still tries.
  if (!session.State.SessionDataLoaded) {
    loginOnOldHosts(session);
    return scheduleLookup(session, retryWhileWaitingMs);
  }
  session.OnRuzOutageNoCache.triggerEvent(session.State.CompanyId);
  session.log("Ruz outage.  No valid cache, logging off");
  await flushCacheAndLogoff(session);
}

/** For a driver whose password the device may not keep: the hosts of his last login can check what he has typed. */
function loginOnOldHosts(session: HostSession) {
  const { CompanyQuorvaHosts, IsPersisted } = session.User.Item;
  if (IsPersisted && !session.State.FirstLoginHosts.length)
    loginBeforeData(session, CompanyQuorvaHosts, true);
}

/** The lookup is of no help now, but the hosts that it named earlier may serve on for some days. */
function goOnWithCache(session: HostSession): boolean {
  const host = session.User.getNextRuzHost(false, true);
  if (!host) return false;
  storeUser(session);
  scheduleLookup(session, retryWhileCachedMs);
  if (!session.Quorva.TransportStarted) login(session, host);
  else session.Quorva.QuorvaHost = host;
  return true;
}

/** The hosts known so far may not offer TLS: they are forgotten, and the login is repeated with it. */
export function __OnUseTLSAuthenticationChanged(session: HostSession, tlsRequired: boolean) {
  const { Quorva, User } = session;
  const entry = `SessionController __OnUseTLSAuthenticationChanged. tlsRequired === ${tlsRequired}`;
  addDebugFunctionCallLog(entry);
  if (needsNoLookup(session) || !tlsRequired || Quorva.IsCloudProxy) return;
  session.log("Flushing all cached Ruz entries");
  User.clearRuzCacheProperties();
  if (Quorva.IsAuthenticated) {
    addDebugFunctionCallLog("SessionController __OnUseTLSAuthenticationChanged. Reconnecting...");
    // Not `QuorvaHost`, which may be that of an earlier driver's company. Without any host the next failure of the
    // line would log the driver off; this one is kept for that alone, and the next login asks the lookup.
    const inUse = EoQuorvaHost.new({
      CompanyId: "",
      Host: Quorva.QuorvaHostAddress,
      TTL: 0,
      HttpPort: Quorva.QuorvaHttpPort,
    });
    User.updateRuzCacheProperties([inUse]);
    login(session, inUse);
  }
  storeUser(session);
}
