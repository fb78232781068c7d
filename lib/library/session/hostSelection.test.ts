import { beforeEach, expect, type MockInstance, test, vi } from "vitest";
import { logOn, memorySession, settle } from "../../testing/memorySession";
import type { MockWebsocket } from "../quorva/demonstration/MockWebsocket";
import { simulatedSocket } from "../quorva/simulatedServer";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import { RememberPasswordOption } from "./companySettings/options";
import type { SessionController } from "./SessionController";

const host = (name: string, ttlMinutes = 120) =>
  EoQuorvaHost.new({ CompanyId: "1001", Host: name, TTL: ttlMinutes, HttpPort: 5263 });
const minute = 60_000;
const day = 24 * 60 * minute;

let session: SessionController;
let lookup: MockInstance;
let login: MockInstance;
let gaveUp: string[];

beforeEach(async () => {
  vi.useFakeTimers();
  // The tables that the task list waits for never come.
  vi.spyOn(console, "warn").mockReturnValue();
  session = await memorySession();
  lookup = vi.spyOn(session.Ruz, "lookupCompany").mockReturnValue();
  login = vi.spyOn(session.Quorva, "login");
  gaveUp = [];
  session.OnRuzCompanyUnknownNoCache.subscribeToEvent(null, () => void gaveUp.push("unknown"));
  session.OnRuzOutageNoCache.subscribeToEvent(null, () => void gaveUp.push("outage"));
  return () => vi.useRealTimers();
});

const lookupFinds = (...hosts: EoQuorvaHost[]) => session.Ruz.OnRuzCompanyLookup.triggerEvent("1001", hosts);
const hostOfLink = () => session.Quorva.QuorvaHost?.Host;
const everyWayFails = () => session.Quorva.OnConnectionFailure.triggerEvent(false, "no route", true);

async function logOff() {
  void session.stop();
  await settle();
  lookup.mockClear();
  login.mockClear();
}

test("a first login tries the hosts in turn, and the next one begins where it succeeded", async () => {
  void session.start("1001", "jan", "secret");
  await settle();
  lookupFinds(host("a"), host("b"), host("c"));
  expect(login).toHaveBeenCalledWith("1001", host("a"), "jan", "secret");
  const tried = [1, 2, 3, 4].map(() => {
    everyWayFails();
    return hostOfLink();
  });
  expect(tried).toEqual(["b", "c", "a", "b"]);

  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
  await logOff();
  await logOn(session);
  expect(login.mock.calls[0]?.[1]).toMatchObject({ Host: "b" });
});

test("a fresh host is used at once and looked up again when its time has run out", async () => {
  await logOn(session);
  await logOff();
  void session.start("1001", "jan", "secret");
  await settle();
  expect(login).toHaveBeenCalledOnce();
  expect(lookup).not.toHaveBeenCalled();
  await settle(121 * minute);
  expect(lookup).toHaveBeenCalledOnce();
});

test("hosts that were looked up before the clock was set back are looked up again in their time", async () => {
  await logOn(session);
  lookup.mockClear();
  vi.setSystemTime(Date.now() - 30 * day);
  everyWayFails();
  await settle(121 * minute);
  expect(lookup).toHaveBeenCalledOnce();
});

test("a host that may not be kept serves all the same, without a storm of lookups", async () => {
  await logOn(session);
  await logOff();
  await settle(121 * minute);
  void session.start("1001", "jan", "secret");
  await settle();
  lookup.mockImplementation(() => lookupFinds(host("a", 0)));
  lookupFinds(host("a", 0));
  expect(login).toHaveBeenCalledOnce();
  await settle(61_000);
  expect(lookup).toHaveBeenCalledOnce();
  await settle(2_000);
  expect(lookup).toHaveBeenCalledTimes(2);
});

test("a running link moves only when the lookup names other hosts", async () => {
  await logOn(session);
  login.mockClear();
  lookupFinds(host("server"));
  expect(login).not.toHaveBeenCalled();
  lookupFinds(host("new"));
  expect(login.mock.calls).toMatchObject([["1001", { Host: "new" }, "jan", "secret"]]);
});

test("other hosts beside the one in use cut off nothing that is on its way there", async () => {
  await logOn(session);
  login.mockClear();
  vi.spyOn(session.Quorva, "IsAuthenticated", "get").mockReturnValue(true);
  vi.spyOn(session.Quorva, "QuorvaHostAddress", "get").mockReturnValue("a");
  lookupFinds(host("a"), host("b"));
  expect(login).not.toHaveBeenCalled();
  lookupFinds(host("b"), host("a"));
  expect(login).toHaveBeenCalledOnce();
});

const hostsAreTooOld = () => {
  session.User.Item.NrOfRuzFailuresAllowed = 8;
  vi.setSystemTime(Date.now() + 15 * day);
};

test("a driver at work goes on at his company's next host, and has them looked up anew once they are too old", async () => {
  await logOn(session);
  lookupFinds(host("a"), host("b"));
  everyWayFails();
  expect([hostOfLink(), session.Quorva.TransportStarted]).toEqual(["b", true]);

  lookup.mockClear();
  hostsAreTooOld();
  everyWayFails();
  expect([session.Started, session.Quorva.TransportStarted]).toEqual([true, false]);
  expect(lookup).toHaveBeenCalledWith("1001");
  login.mockClear();
  lookupFinds(host("a"), host("b"));
  expect(login).toHaveBeenCalledOnce();
});

const lookupFails = () => session.Ruz.OnRuzConnectionFailure.triggerEvent(false, "timeout");
const companyIsUnknown = () => session.Ruz.OnRuzCompanyUnknown.triggerEvent("1001");

test.each([
  ["the lookup fails", "outage", lookupFails],
  ["the company is unknown", "unknown", companyIsUnknown],
])(
  "while %s the driver works on with the hosts he has, until they are too old",
  async (_, reason, happens) => {
    await logOn(session);
    lookup.mockClear();
    happens();
    await settle(5 * minute);
    expect([session.Started, gaveUp]).toEqual([true, []]);
    expect(lookup).toHaveBeenCalledOnce();

    hostsAreTooOld();
    happens();
    await settle();
    expect([session.Started, gaveUp]).toEqual([false, [reason]]);
  },
);

test("a first login goes on asking while nobody answers, and ends when the company is unknown", async () => {
  void session.start("1001", "jan", "secret");
  await settle();
  lookup.mockClear();
  lookupFails();
  await settle(5_000);
  expect([session.Started, lookup.mock.calls.length]).toEqual([true, 1]);
  companyIsUnknown();
  await settle();
  expect([session.Started, gaveUp]).toEqual([false, []]);
});

test("while the lookup fails a driver whose password the device may not keep logs in where he did before", async () => {
  await logOn(session);
  session.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
  lookupFinds(host("a"), host("b"));
  await session.CompanySettings.persistSessionData();
  await logOff();
  void session.start("1001", "jan", "secret");
  await settle();
  expect(login).not.toHaveBeenCalled();
  lookupFails();
  expect(login.mock.calls).toMatchObject([["1001", { Host: "a" }, "jan", "secret"]]);
  everyWayFails();
  lookupFails();
  expect([hostOfLink(), login.mock.calls.length]).toEqual(["b", 1]);
  const lookedUpAt = session.User.Item.LastRuzUtcTimestamp;
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
  expect([session.SessionDataLoaded, session.User.Item.LastRuzUtcTimestamp]).toEqual([true, lookedUpAt]);
});

test("hosts that the lookup names while an older one is tried come in their order", async () => {
  await logOn(session);
  session.CompanySettings.Item.RememberPassword = RememberPasswordOption.Dont;
  await session.CompanySettings.persistSessionData();
  await logOff();
  void session.start("1001", "jan", "secret");
  await settle();
  lookupFails();
  lookupFinds(host("a"), host("b"), host("c"));
  const tried = [1, 2, 3, 4].map(() => {
    everyWayFails();
    return hostOfLink();
  });
  expect(tried).toEqual(["a", "b", "c", "a"]);
});

test("a company that begins to demand TLS has its hosts looked up anew, and the same server goes on", async () => {
  session.Quorva.QuorvaHost = host("of an earlier driver");
  await logOn(session);
  session.User.setCurrentTaskId(5);
  vi.spyOn(session.Quorva, "IsAuthenticated", "get").mockReturnValue(true);
  login.mockClear();
  const { CompanySettings, User } = session;
  CompanySettings.OnCompanySettingChanged.triggerEvent(
    CompanySettings.Item,
    "UseTLSAuthentication",
    false,
    true,
  );
  expect(login.mock.calls).toMatchObject([["1001", { Host: "server" }, "jan", "secret"]]);
  await settle(1000);
  expect(User.getNextRuzHost(false, false)).toBeUndefined();
  expect(User.getNextRuzHost(false, true)).toMatchObject({ Host: "server" });
  expect(User.Item.CurrentTaskId).toBe(5);
});

test("the simulated server ends with the first login to a real company", async () => {
  void session.start("quibfrantz", "demo", "demo");
  await settle();
  await vi.dynamicImportSettled();
  const socket = simulatedSocket() as MockWebsocket;
  expect(socket.intervals.size).toBe(1);
  void session.start("1001", "jan", "secret");
  await settle(6000);
  expect(socket.intervals.size).toBe(0);
  expect(simulatedSocket()).toBeUndefined();
});
