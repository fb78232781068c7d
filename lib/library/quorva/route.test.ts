/*
 * Checks the route functions as a chain of plain values: each call takes a route and gives back a
 * new one, so the tests feed every result into the next call and read off what was learnt. They
 * cover the order in which ways to connect are tried, how failures wear down earlier knowledge,
 * when a redirect is followed, how long to wait and how a host record becomes a route. No
 * connection is made.
 */
import { expect, test } from "vitest";
import { settings } from "../../settings";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import * as routes from "./route";

const origin = { host: "origin", port: 5263 };
const target = { host: "target", port: 443 };
const start = { ...routes.firstRoute, origin, address: origin };

/** What follows each of so many failures in a row: TLS or not, and whether another host is wanted. */
function failures(count: number, route: routes.Route, canUseWebsockets: boolean) {
  const outcomes: string[] = [];
  for (let i = 0; i < count; i++) {
    // The failure is counted first, as that may drop tlsHasWorked, on which the choice of the next
    // way depends.
    const next = routes.nextWay(routes.countFailure(route), canUseWebsockets);
    route = next.route;
    outcomes.push(`${route.usingTls ? "tls" : "plain"}${next.requireNextAddress ? ", next host" : ""}`);
  }
  return outcomes;
}

// After a login the method is -1, so the first failure leads to method 0 with TLS and the second
// to method 2. The third drops tlsHasWorked, so method 2 now leads to plain, and the fourth asks
// for another host.
test.each([
  ["where TLS never worked", start, true, ["plain", "tls", "plain", "tls, next host", "plain"]],
  [
    "where nobody may do without TLS",
    { ...start, needsTls: true },
    true,
    ["tls", "tls, next host", "tls", "tls, next host"],
  ],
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
  // Indexes 1 and 2 are the second and third failure, 8 and 9 the ninth and tenth.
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
  // Over HTTP six attempts have been made and 6 % 4 is 2, the origin's turn, so only the confirmed
  // login leads to the target.
  expect(routes.chooseAddress(routes.confirmRoute(route), sockets).address).toEqual(target);
  expect(routes.chooseAddress({ ...route, usingTls: false }, sockets).address).toEqual(origin);
});

// The formula gives less than a second up to failure 60, where the minimum of 1000 ms holds. At 61
// it gives about 2.41 s, times 0.66 to 1.32.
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
  ["own host", "1001", 5300, "whereItWorks", { port: 5300, isCloudProxy: false, usingTls: false }],
  ["own host without a port", "1001", 0, "whereItWorks", { port: settings.messagePort, usingTls: false }],
  ["own host of a company that demands TLS", "1001", 0, "required", { usingTls: true, needsTls: true }],
  ["cloud proxy", "cloud", 0, "whereItWorks", { port: 443, isCloudProxy: true, usingTls: true }],
  ["cloud proxy of a company that wants no TLS", "cloud", 0, "unwanted", { usingTls: false }],
] as const)("reads the host record: %s", (_, companyId, httpPort, demand, expected) => {
  const host = EoQuorvaHost.new({ CompanyId: companyId, Host: "host", TTL: 30, HttpPort: httpPort });
  // Starting without TLS shows that only the host record and the company's demand can turn it on.
  const { origin, ...route } = routes.routeToHost({ ...start, usingTls: false }, host, "1001", demand);
  expect({ ...origin, ...route }).toMatchObject({ host: "host", ...expected });
});
