import { beforeEach, expect, test, vi } from "vitest";
import { EoQuorvaHost } from "../../ruz/EoQuorvaHost";
import { EoUser } from "./EoUser";
import { nextHost, takeHosts } from "./hostCache";

const minute = 60_000;
const day = 24 * 60 * minute;
const hosts = () =>
  ["a", "b", "c"].map((name, i) =>
    EoQuorvaHost.new({ CompanyId: "1001", Host: name, TTL: 5, HttpPort: 5263, Order: i }),
  );

let user: EoUser;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2024, 2, 14, 9) });
  user = new EoUser();
  takeHosts(user, hosts());
});

test.each([
  ["begins at the first host", 0, ["b", "c", "a", "b"]],
  ["that ended on a later host goes back to the first one", 2, ["a", "b", "c", "a"]],
])("after failures a login %s", (_, index, expected) => {
  user.LastUsedRuzHostIdx = index;
  expect(expected.map(() => nextHost(user, true, true)?.Host)).toEqual(expected);
});

test("a lookup with the same hosts keeps the one in use, another list begins anew", () => {
  user.LastUsedRuzHostIdx = 1;
  expect([takeHosts(user, hosts()), user.LastUsedRuzHostIdx]).toEqual([false, 1]);
  expect([takeHosts(user, hosts().reverse()), user.LastUsedRuzHostIdx]).toEqual([true, 0]);
});

test("past its time a host serves only while the lookup is of no help, counted once a day", () => {
  vi.advanceTimersByTime(6 * minute);
  expect(nextHost(user, false, false)).toBeUndefined();
  expect(nextHost(user, false, true)?.Host).toBe("a");
  expect(nextHost(user, false, true)?.Host).toBe("a");
  expect(user.NrOfRuzFailuresAllowed).toBe(1);
});

test("without a lookup for more than 14 days the hosts serve until they have done so on 8 days", () => {
  user.NrOfRuzFailuresAllowed = 7;
  vi.advanceTimersByTime(15 * day);
  expect(nextHost(user, false, true)?.Host).toBe("a");
  vi.advanceTimersByTime(day);
  expect(nextHost(user, false, true)).toBeUndefined();
});

test("with a clock set back before the lookup the hosts are looked up anew, and serve where that fails", () => {
  vi.setSystemTime(Date.now() - day);
  expect([nextHost(user, false, false), nextHost(user, false, true)?.Host]).toEqual([undefined, "a"]);
});
