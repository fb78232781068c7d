import { expect, test } from "vitest";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import * as routes from "./route";

const origin = { host: "origin", port: 5263 };
const target = { host: "target", port: 443 };
const start = { ...routes.firstRoute, origin, address: origin };

/** What follows each of so many failures in a row: TLS or not, and whether another host is wanted. */
function failures(count: number, route: routes.Route, canUseWebsockets: boolean) {
  const outcomes: string[] = [];
  for (let i = 0; i < count; i++) {
    const next = routes.nextWay(routes.countFailure(route), canUseWebsockets);
    route = next.route;
    outcomes.push(`${route.usingTls ? "tls" : "plain"}${next.requireNextAddress ? ", next host" : ""}`);
  }
  return outcomes;
}

test.each([
  ["where TLS never worked", start, true, ["plain", "tls", "plain", "tls, next host", "plain"]],
  ["to a cloud proxy", { ...start, isCloudProxy: true }, true, ["tls", "tls", "tls", "tls", "tls"]],
  ["after a login over TLS", routes.confirmRoute(start), true, ["tls", "tls", "plain", "tls, next host"]],
  ["over HTTP", start, false, ["plain", "tls, next host", "plain", "tls, next host"]],
])("tries every way to a host before it asks for the next: %s", (_, route, canUseWebsockets, outcomes) => {
  expect(failures(outcomes.length, route, canUseWebsockets)).toEqual(outcomes);
});

test("every third failure forgets that TLS worked, every tenth where it is served", () => {
  let route = routes.addRedirect(routes.confirmRoute(start), origin, target);
  const known = Array.from({ length: 10 }, () => {
    route = routes.countFailure(route);
    return [route.tlsHasWorked, route.redirects.length];
  });
  expect(known.slice(1, 3)).toEqual([
    [true, 1],
    [false, 1],
  ]);
  expect(known.slice(8)).toEqual([
    [false, 1],
    [false, 0],
  ]);
});

test.each([
  [true, "target target target target origin origin origin origin target target"],
  [false, "target target origin origin target target"],
])("turns between a redirect and the host itself until TLS has worked (WebSockets: %s)", (sockets, hosts) => {
  let route = routes.addRedirect(start, origin, target);
  const chosen = hosts.split(" ").map(() => {
    route = routes.chooseAddress(route, sockets);
    return route.address.host;
  });
  expect(chosen.join(" ")).toBe(hosts);
  expect(routes.chooseAddress(routes.confirmRoute(route), sockets).address).toEqual(target);
  expect(routes.chooseAddress({ ...route, usingTls: false }, sockets).address).toEqual(origin);
});

test.each([
  [1, 1000, 1000],
  [60, 1000, 1000],
  [61, 1593, 3186],
  [100, 44_000, 88_100],
])("waits after failure %i between %i and %i ms", (count, least, most) => {
  expect(routes.reconnectDelay(count, 0)).toBeGreaterThanOrEqual(least);
  expect(routes.reconnectDelay(count, 0.999999)).toBeLessThanOrEqual(most);
});

test.each([
  ["own host", "1001", 5300, 5300, false],
  ["own host without a port", "1001", 0, 5263, false],
  ["cloud proxy", "cloud", 0, 443, true],
])("reads the host record: %s", (_, companyId, httpPort, port, isCloudProxy) => {
  const host = EoQuorvaHost.new(companyId, "host", 30, httpPort, 0);
  expect(routes.routeToHost(start, host, "1001")).toMatchObject({
    origin: { host: "host", port },
    isCloudProxy,
  });
});
