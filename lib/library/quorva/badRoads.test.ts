/*
 * Drives a whole session against a simulated company over a network that fails in many ways. Time
 * is fake, so hours on the road pass quickly, and chance comes from a seed, so a run can be
 * repeated. One test mixes random faults and demands that every request ends; the other two look
 * at a server that refuses its answers and at confirmations that match nothing. Each test replaces
 * the transport and the simulated server, which are global and must be put back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { replaceTransport } from "../../helpers/ajax";
import { network as realNetwork } from "../../helpers/ajax/network";
import { cancelTimers } from "../../helpers/timers";
import { setSimulatedZQState } from "../../selftest/backEnd/simulateZQRequest";
import { ZQDataSet } from "../../selftest/backEnd/ZQDataSet";
import { ZQStateController } from "../../selftest/backEnd/ZQStateController";
import { settings } from "../../settings";
import { BadNetwork } from "../../testing/badNetwork";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { memorySession, settle } from "../../testing/memorySession";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import { EoQVResponseActivities } from "../lookupTables/EoActivity";
import { EoQVResponseLogo } from "../lookupTables/EoLogo";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";

const { companyId, userName, password } = settings.testDriver;
const hosts = ["a", "b"];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("WebSocket", class {});
  vi.spyOn(console, "warn").mockReturnValue();
});

afterEach(() => {
  setSimulatedZQState(null);
  cancelTimers("");
  replaceTransport(realNetwork);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A company with two hosts; the answer starts its server anew, which then knows no session. */
function startCompany(UseTLSAuthentication: boolean) {
  const company = { DefaultEndPoint: ["a", 5263] as const, CompanyId: companyId };
  const data = new ZQDataSet(company, {}, ({ CompanySettings, RuzEntries }) => {
    CompanySettings.assign({ UseTLSAuthentication });
    RuzEntries.splice(
      0,
      1,
      ...hosts.map((host, i) =>
        EoQuorvaHost.new({ CompanyId: companyId, Host: host, HttpPort: 5263, Order: i }),
      ),
    );
  });
  // Each start builds a new controller over the same data set, so a restart forgets the sessions
  // but not the company's data.
  const start = () => setSimulatedZQState(new ZQStateController(company, data));
  start();
  return start;
}

/** What may go wrong, and what may get better again. */
const eventsOnTheRoad = (network: BadNetwork, restartCompany: () => void, random: () => number) => [
  () => {
    // Its lines end with it: over one that held, the new server would refuse the login that the old one had begun.
    network.cut();
    restartCompany();
  },
  () => network.cut(),
  () => {
    network.isOnline = !network.isOnline;
  },
  () => {
    network.hasTls = !network.hasTls;
  },
  () => {
    const host = hosts[Math.floor(random() * hosts.length)] as string;
    // Deleting tells whether the host was down: if it was, it is up again now, otherwise it goes
    // down. Hitting the same host twice restores it.
    if (!network.downHosts.delete(host)) network.downHosts.add(host);
  },
  () => {
    // At most half of the frames get lost and at most a fifth of the others are cut short. Draws
    // of 0.6 and 0.5 give 0.3 and 0.1: three frames in ten vanish, and one in ten of the rest is
    // cut at a random place.
    const [lost, garbled] = [random() / 2, random() / 5];
    network.passFrame = (frame) => {
      if (random() < lost) return "";
      return random() < garbled ? frame.slice(0, random() * frame.length) : frame;
    };
  },
];

async function drive(seed: number, demandsTls: boolean) {
  const random = seededRandom(seed);
  // The app's own calls of Math.random draw from the same sequence as the events, so the seed
  // settles both.
  vi.spyOn(Math, "random").mockImplementation(random);
  const restartCompany = startCompany(demandsTls);
  const session = await memorySession();
  const network = new BadNetwork();
  replaceTransport(network.ajax);
  await session.start(companyId, userName, password);
  await settle(30_000);
  // What went out while the link first came up doesn't count for the checks on clear frames below.
  network.clearFrames.length = 0;

  const unanswered = new Set<string>();
  // A rejected request has ended just as well as an answered one; only a promise that never
  // settles keeps its name in the set.
  const wait = (name: string, answer: Promise<unknown>) => {
    unanswered.add(name);
    const end = () => unanswered.delete(name);
    answer.then(end, end);
  };
  const { Quorva } = session;
  const events = eventsOnTheRoad(network, restartCompany, random);
  for (let step = 0; step < 25; step++) {
    events[Math.floor(random() * events.length)]?.();
    wait(`table ${step}`, Quorva.sendRequest("RequestActivities", EoQVResponseActivities));
    wait(`logo ${step}`, Quorva.sendRequest("RequestLogo", EoQVResponseLogo, false, ["LogoId"], [1], true));
    wait(`message ${step}`, Quorva.registerHardwareCode(`${step}`, "", companyId));
    // Up to two minutes pass between two events, so a fault may hit requests of earlier steps that
    // are still under way.
    await settle(random() * 120_000);
  }

  // All faults are lifted before the check, since a link can't be expected to come back over a
  // network that is still down.
  Object.assign(network, { isOnline: true, hasTls: true, passFrame: (frame: string) => frame });
  network.downHosts.clear();
  await settle(600_000);
  // Compared as one array, a failure shows the state of the link and the names of the hanging
  // requests together.
  expect([session.Started, Quorva.IsAuthenticated, [...unanswered]]).toEqual([true, true, []]);
  if (demandsTls) expect(network.clearFrames.filter((frame) => frame !== "")).toEqual([]);
  const stopped = session.stop();
  await settle();
  await stopped;

  // The company answers no change of a password, so each of them has to end by itself.
  for (let attempt = 1; attempt <= 3; attempt++) {
    // Some attempts find no TLS, which is when a password might be sent in the clear.
    network.hasTls = random() < 0.5;
    wait(`password ${attempt}`, session.changePassword(userName, "new secret", "old secret"));
    await settle(200_000);
  }
  expect([...unanswered]).toEqual([]);
  // Both the old and the new password contain this word, so one search covers the two.
  expect(network.clearFrames.join()).not.toContain("secret");
}

test.each([true, false])(
  "whatever happens on the road, every request ends and the link comes back (TLS demanded: %s)",
  async (demandsTls) => {
    for (const seed of seedsUpTo(10)) {
      await drive(seed, demandsTls).catch((error) => {
        // The seed in the message lets the failing run be repeated; the cause keeps the original
        // stack.
        throw new Error(`Seed ${seed}: ${error.message}`, { cause: error });
      });
    }
  },
);

test("a new driver has all that his company gives him soon after its server has refused it for an hour", async () => {
  // With TLS the link would log in once more, and all would be asked for again.
  const driver = new DriverOnTheRoad(
    ({ CompanySettings }) => void CompanySettings.assign({ UseTLSAuthentication: false }),
  );
  // Turns an answer with data into a failed result under the same id, so the request is answered
  // but brings nothing. For example, a ResponseLogo with id 5 becomes a Result with id 5 and
  // irFailure. Other types pass unchanged.
  const refuse = (message: { type?: string; Id?: number }) =>
    message.type?.startsWith("Response")
      ? { type: "Result", Id: message.Id, Success: "irFailure", ErrorMessage: "busy" }
      : message;
  driver.network.passFrame = (text) => {
    const frame = JSON.parse(text);
    return JSON.stringify(Array.isArray(frame) ? frame.map(refuse) : refuse(frame));
  };
  await driver.startApp();
  await settle(3_600_000);
  const { Activities, CompanySettings, Operators, OperatorSettings, Packing, Quorva, Tasks } = driver.session;
  // A function, because it is asked twice: while the server refuses, and after it has given in.
  const lacks = () => ({
    Activities: !Activities.Count,
    Operators: !Operators.Count,
    Packing: !Packing.PackingList.length,
    Tasks: !Tasks.Count,
    CompanySettings: CompanySettings.Item.VersionKarvo === "0.0.0.0",
    OperatorSettings: !OperatorSettings.Item.OperatorId,
  });
  const { SessionID } = Quorva;
  // Everything must be missing at this point, or the final check would prove nothing about the
  // recovery.
  expect(Object.values(lacks())).not.toContain(false);

  driver.network.passFrame = (frame) => frame;
  await settle(900_000);
  // Filtering the entries makes a failure name what is still missing.
  expect(Object.entries(lacks()).filter(([, isMissing]) => isMissing)).toEqual([]);
  // The same session id shows that the data came without the link starting a new session.
  expect(Quorva.SessionID).toBe(SessionID);
});

test("work whose confirmation fits no message goes out again over the same line, as after a lost one", async () => {
  startCompany(false);
  const session = await memorySession();
  const network = new BadNetwork();
  // Without TLS the frames go out in the clear, where the network records them and the scans can
  // be counted.
  network.hasTls = false;
  replaceTransport(network.ajax);
  await session.start(companyId, userName, password);
  await settle(30_000);
  const { SessionID } = session.Quorva;
  const scans = () => network.clearFrames.join().match(/"type":"Traces"/g)?.length ?? 0;

  // Ids given by the store start at 1, so a confirmation with id 0 finds no request. The quote
  // before Id in the pattern leaves longer keys such as "TaskId" alone.
  network.passFrame = (frame) => frame.replace(/"Id":\d+/g, '"Id":0');
  session.Traces.addScannedBarcodeWithoutTask("4006381333931");
  await settle(60_000);
  // After a minute the scan has gone out once and is not yet repeated.
  expect(scans()).toBe(1);
  network.passFrame = (frame) => frame;
  await settle(600_000);
  // Exactly two: the repetition was confirmed, so no third one follows and nothing is left unsent.
  expect([scans(), session.DirtyObjectInfo.HaveUnsentItems(true)]).toEqual([2, false]);
  expect(session.Quorva.SessionID).toBe(SessionID);
});
