/**
 * The way to the communication server: which host and port, with or without TLS, and what earlier attempts
 * have taught. Nothing here connects; the transport asks what to do next and does it.
 */
import { isNullEmptyOrWhiteSpace } from "../../helpers/strings";
import { settings } from "../../settings";
import type { EoQuorvaHost } from "../ruz/EoQuorvaHost";

export interface Address {
  readonly host: string;
  readonly port: number;
}

/** The server at one address wants to be reached at another one with TLS. */
interface Redirect {
  readonly from: Address;
  readonly to: Address;
  readonly since: number;
  /** Connections tried through it while TLS had not worked. */
  readonly attempts: number;
}

export interface Route {
  /** The host's own address. */
  readonly origin: Address;
  /** Where the next connection goes: to the origin, or where a redirect leads. */
  readonly address: Address;
  /** The host serves several companies. */
  readonly isCloudProxy: boolean;
  /** Nobody connects without TLS. */
  readonly needsTls: boolean;
  readonly usingTls: boolean;
  /** A login over TLS succeeded, and not too many connections have failed since. */
  readonly tlsHasWorked: boolean;
  /** Position in the sequence of ways to connect; -1 begins it anew. */
  readonly method: number;
  /** Since the server last answered. */
  readonly failureCount: number;
  readonly redirects: readonly Redirect[];
}

const nowhere = { host: "localhost", port: settings.messagePort };

export const firstRoute: Route = {
  origin: nowhere,
  address: nowhere,
  isCloudProxy: false,
  needsTls: false,
  usingTls: true,
  tlsHasWorked: false,
  method: 0,
  failureCount: 0,
  redirects: [],
};

/** A new login owes nothing to the failures of the one before. */
export function forgetAttempts(route: Route): Route {
  return { ...route, tlsHasWorked: false, method: 0, failureCount: 0, redirects: [] };
}

/** What a company says of TLS: nobody may do without it, it is used where it works, or it isn't wanted. */
export type TlsDemand = "required" | "whereItWorks" | "unwanted";

export function routeToHost(route: Route, host: EoQuorvaHost, companyId: string, demand: TlsDemand): Route {
  const isCloudProxy =
    !isNullEmptyOrWhiteSpace(host.CompanyId) &&
    !isNullEmptyOrWhiteSpace(companyId) &&
    host.CompanyId !== companyId;
  const port = host.HttpPort || (isCloudProxy ? settings.cloudProxyPort : settings.messagePort);
  const needsTls = demand === "required" || (isCloudProxy && demand !== "unwanted");
  return {
    ...route,
    isCloudProxy,
    needsTls,
    usingTls: route.usingTls || needsTls,
    origin: { host: host.Host, port },
  };
}

/** For what must not travel without it, whatever earlier failures have taught. */
export function withTls(route: Route, canUseWebsockets: boolean): Route {
  return route.usingTls ? route : chooseAddress({ ...route, usingTls: true }, canUseWebsockets);
}

/** Chooses between the origin and the target of its redirect, in turns as long as TLS has not worked. */
export function chooseAddress(route: Route, canUseWebsockets: boolean): Route {
  const redirect = route.usingTls && findRedirect(route, route.origin);
  if (!redirect) return { ...route, address: route.origin };
  if (route.tlsHasWorked) return { ...route, address: redirect.to };
  const turns = canUseWebsockets ? 4 : 2;
  const address = redirect.attempts % (2 * turns) < turns ? redirect.to : route.origin;
  return { ...putRedirect(route, { ...redirect, attempts: redirect.attempts + 1 }), address };
}

export function findRedirect({ redirects }: Route, from: Address): Redirect | undefined {
  return redirects.find((known) => isSame(known.from, from));
}

export function addRedirect(route: Route, from: Address, to: Address, now = Date.now()): Route {
  const known = findRedirect(route, from) ?? { from, since: now, attempts: 0 };
  return putRedirect(route, { ...known, to });
}

/** Takes the server at its word: the next connection goes there, with TLS should it fail at first. */
export function followRedirect(route: Route, to: Address): Route {
  return { ...route, address: to, method: -1 };
}

/** The server accepted the login. */
export function confirmRoute(route: Route): Route {
  return { ...route, tlsHasWorked: route.tlsHasWorked || route.usingTls, method: -1 };
}

export function countFailure(route: Route): Route {
  const failureCount = route.failureCount + 1;
  return {
    ...route,
    failureCount,
    redirects: failureCount % 10 === 0 ? [] : route.redirects,
    tlsHasWorked: route.tlsHasWorked && failureCount % 3 !== 0,
  };
}

/** The next attempts follow each other quickly again. */
export function forgetWaiting(route: Route): Route {
  return { ...route, failureCount: Math.min(route.failureCount, 1) };
}

/** The way in which to connect after a failure. Once every way has been tried, another host is wanted. */
export function nextWay(route: Route, canUseWebsockets: boolean) {
  const tlsWorks = route.tlsHasWorked || route.needsTls;
  const following = canUseWebsockets
    ? afterSocket(route.method, tlsWorks)
    : afterPost(route.method, tlsWorks);
  const lastWay = canUseWebsockets ? (route.needsTls ? 2 : 3) : 1;
  return { route: { ...route, ...following }, requireNextAddress: route.method === lastWay };
}

/** Twice with and twice without TLS, in turns; only with it as long as it works. */
function afterSocket(method: number, tlsWorks: boolean) {
  if (method === 0) return { usingTls: tlsWorks, method: tlsWorks ? 2 : 1 };
  if (method === 1) return { usingTls: true, method: 2 };
  if (method === 2) return { usingTls: tlsWorks, method: tlsWorks ? 0 : 3 };
  return { usingTls: true, method: 0 };
}

/** Once with and once without TLS. */
function afterPost(method: number, tlsWorks: boolean) {
  return method === 0 ? { usingTls: tlsWorks, method: 1 } : { usingTls: true, method: 0 };
}

/** Quick at first; a server that stays away for long is then asked ever more rarely, by each device at its own time. */
export function reconnectDelay(failureCount: number, random = Math.random()): number {
  const seconds = (130 * Math.log(failureCount) - 532) * (0.66 + 0.66 * random);
  return failureCount < 5 ? 1000 : Math.max(1000, Math.ceil(1000 * seconds));
}

/** An address as the server names it; nothing where it names none. */
export function readAddress(value: unknown): Address | undefined {
  const { host, port } = (value ?? {}) as { host?: unknown; port?: unknown };
  const isAddress = typeof host === "string" && host !== "" && Number(port) > 0 && Number(port) < 65536;
  return isAddress ? { host, port: Number(port) } : undefined;
}

const isSame = (a: Address, b: Address) => a.host === b.host && a.port === b.port;

function putRedirect(route: Route, redirect: Redirect): Route {
  const others = route.redirects.filter((known) => !isSame(known.from, redirect.from));
  return { ...route, redirects: [...others, redirect] };
}
