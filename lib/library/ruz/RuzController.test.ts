/*
 * Tests the company lookup against a fake transport that notes each request and answers from a
 * table. Each test fills answers, and lookup then starts a lookup, runs the fake clock until no
 * timer is left and returns the single event that came out. The asked list shows which server was
 * tried, over which scheme and for which id. Both lists, the session and the controller are new
 * for each test, so failure counts don't carry over.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { type JsonPostOptions, replaceTransport } from "../../helpers/ajax";
import { network } from "../../helpers/ajax/network";
import { settings } from "../../settings";
import { FakeLinkSession } from "../../testing/fakeLinkSession";
import { EoQuorvaHost } from "./EoQuorvaHost";
import { lookupAddress } from "./lookupRequest";
import { RuzController } from "./RuzController";

const [first] = settings.lookupServers;
/**
 * The company id in the answer is deliberately wrong: the expected results carry the id that was
 * asked for, so the reader has to replace it.
 */
const host = (Host: string, Order = 0) => ({ Host, Order, CompanyId: "forged" });
const found = (...Items: object[]) => ({ type: "irRuz", Items });

/** What the lookup servers answer to each id; nothing at all is silence. */
let answers: Record<string, unknown>;
let asked: string[];
let session: FakeLinkSession;
let ruz: RuzController;

beforeEach(() => {
  vi.useFakeTimers();
  asked = [];
  answers = {};
  // Only the JSON post is replaced; the rest of the transport stays as it was until afterEach
  // restores it.
  replaceTransport({ ...network, postJsonRequestReturnJsonString: answer });
  session = new FakeLinkSession();
  ruz = new RuzController(session);
});

afterEach(() => {
  replaceTransport(network);
  vi.useRealTimers();
});

/** An answer under the server's name holds for every id. */
function answer({ url, success, error }: JsonPostOptions) {
  const [, scheme, server = "", id = ""] =
    /^(\w+):\/\/([^/]+)\/ruz\/json\/([^/]+)\/\?unique=\d+$/.exec(url) ?? [];
  // Whatever is not the first configured server is noted as the second.
  asked.push(`${scheme} ${server === first ? "first" : "second"} ${id}`);
  const content = server in answers ? answers[server] : answers[id];
  // Answers from a timer, so the caller has its abort handle before any callback runs. Aborting
  // clears the timer, and the answer then never comes.
  const timer = setTimeout(() => {
    // Without content neither callback runs, so the controller's own patience has to end the
    // request. A string goes out as it is, anything else as JSON.
    if (content === "error") error?.({ abort() {} }, "no connection", "");
    else if (content) success?.(typeof content === "string" ? content : JSON.stringify(content));
  });
  return { abort: () => clearTimeout(timer) };
}

/** The one event with which the lookup ends. */
async function lookup(companyId: string) {
  // Each call has its own list. Subscriptions of an earlier call in the same test go on writing to
  // theirs and don't disturb this one.
  const outcomes: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) => {
      outcomes.push([name, ...args]);
    };
  ruz.OnRuzCompanyLookup.subscribeToEvent(null, (id, hosts) =>
    note("found")(id, hosts.map(({ Host, CompanyId }) => `${Host} of ${CompanyId}`).join()),
  );
  ruz.OnRuzCompanyUnknown.subscribeToEvent(null, note("unknown"));
  ruz.OnRuzConnectionFailure.subscribeToEvent(null, note("failure"));
  ruz.lookupCompany(companyId);
  await vi.runAllTimersAsync();
  // Catches a lookup that ends twice as well as one that never ends.
  expect(outcomes).toHaveLength(1);
  return outcomes[0];
}

// Each row gives the answers per id and the event expected. Clusters are asked under their own id,
// so east and west have entries beside acme. The flag in a failure is true when an answer came but
// was no use, and false for silence.
test.each<[string, Record<string, unknown>, unknown[]]>([
  [
    "hosts in their order, equal ones as they came",
    { acme: found(host("c", 2), host("a", 1), host("b", 1)) },
    ["found", "acme", "a of acme,b of acme,c of acme"],
  ],
  ["an unknown company", { acme: { type: "irRuz", Unknown: true } }, ["unknown", "acme"]],
  [
    "the hosts of the proxy clusters that serve it",
    {
      acme: found(host("./proxy/east"), host("own"), host("./proxy/west")),
      east: found(host("e")),
      west: found(host("w")),
    },
    ["found", "acme", "e of east,w of west"],
  ],
  [
    "its own hosts when no cluster is known",
    { acme: found(host("./proxy/east"), host("own")), east: { type: "irRuz", Unknown: true } },
    ["found", "acme", "own of acme"],
  ],
  [
    "nothing that leads nowhere",
    { acme: found(host(""), null as never, host("./proxy/"), host("a")) },
    ["found", "acme", "a of acme"],
  ],
  [
    "no host at all, which is a failure",
    { acme: found() },
    ["failure", true, expect.stringContaining('"acme"')],
  ],
  [
    "an answer of another kind",
    { acme: { type: "other" } },
    ["failure", true, expect.stringContaining("parsed")],
  ],
  ["silence", {}, ["failure", false, "Timeout occurred while querying RUZ"]],
])("a lookup ends with %s", async (_, given, outcome) => {
  answers = given;
  expect(await lookup("acme")).toEqual(outcome);
});

test("the second server is asked when the first fails, and each failure changes between TLS and none", async () => {
  answers = { [first as string]: "error", acme: found(host("a")) };
  expect(await lookup("acme")).toEqual(["found", "acme", "a of acme"]);
  // The first request goes out with no failures counted, over https. Its error raises the count to
  // one, which turns the second to http.
  expect(asked).toEqual(["https first acme", "http second acme"]);
});

test("whoever answers in the clear leads a driver astray for an hour at most, and nobody whose host needs TLS", async () => {
  const own = settings.lookupServers.splice(0, 2, "one.test", "two.test");
  onTestFinished(() => void settings.lookupServers.splice(0, 2, ...own));
  // Minutes in 365 days: 365 × 24 × 60.
  const year = 525_600;
  const { Item } = session.User;
  const lifetimes: unknown[] = [];
  ruz.OnRuzCompanyLookup.subscribeToEvent(null, (_, hosts) => lifetimes.push(hosts[0]?.TTL));
  // With a host of acme itself TLS is not demanded, so the second server is asked over http and
  // the lifetime drops to 60. A host owned by another company demands TLS, and the year survives.
  for (const owner of ["acme", "proxy"]) {
    // The error of the first server is needed in both rounds, as only a failure leads to the
    // scheme without TLS. The answer in the first round sets the count back, so the second begins
    // alike.
    answers = { "one.test": "error", acme: found({ ...host("a"), TTL: year }) };
    Item.CompanyQuorvaHosts = [EoQuorvaHost.new({ CompanyId: owner, Host: "b" })];
    session.CompanyId = "acme";
    await lookup("acme");
  }
  expect(lifetimes).toEqual([60, year]);
});

test("the only server of a company is asked a second time", async () => {
  // Takes the second server out of the shared settings, so it has to be put back for the other
  // tests.
  const [second] = settings.lookupServers.splice(1);
  onTestFinished(() => void settings.lookupServers.push(second as string));
  answers = { acme: "error" };
  await lookup("acme");
  expect(asked).toEqual(["https first acme", "http first acme"]);
});

// Each row is asked after one failure, when http would be the turn. A demand for TLS or a page
// loaded over https keeps https, but localhost:80 stays on http in spite of both.
test.each([
  ["lookup.test", false, "http:", "http"],
  ["lookup.test", true, "http:", "https"],
  ["lookup.test", false, "https:", "https"],
  ["localhost:80", true, "https:", "http"],
])(
  "after a failure %s is asked (TLS demanded: %s, page: %s) over %s",
  (server, demandsTls, protocol, scheme) => {
    vi.stubGlobal("location", { protocol });
    const asker = { companyId: "acme", userName: "", hardwareCode: "", installDate: "", demandsTls };
    expect(lookupAddress(server, "acme", 1, asker)).toMatch(new RegExp(`^${scheme}://`));
    vi.unstubAllGlobals();
  },
);

test("a newer lookup takes the place of a running one, and a stop ends it without a word", async () => {
  // Only the old company has an answer. If its lookup were not ended by the newer one, the outcome
  // would be its host instead of the timeout.
  answers = { old: found(host("o")) };
  ruz.lookupCompany("old");
  expect(await lookup("acme")).toEqual(["failure", false, "Timeout occurred while querying RUZ"]);

  answers = { old: found(host("o")), acme: found(host("a")) };
  ruz.lookupCompany("old");
  expect(await lookup("acme")).toEqual(["found", "acme", "a of acme"]);

  const report = vi.fn();
  ruz.OnRuzCompanyLookup.subscribeToEvent(null, report);
  ruz.lookupCompany("acme");
  // Stopped before the fake clock moves, so the answer is still on its way. Neither an event nor a
  // timer may be left over.
  await ruz.stop();
  await vi.runAllTimersAsync();
  expect(report).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
});

test("companies at trade fairs are answered without a lookup server", async () => {
  expect(await lookup("tavkq1")).toEqual(["found", "tavkq1", `${settings.tradeFairHosts.tavkq1} of tavkq1`]);
  // The host comes from the settings, and no request goes out at all.
  expect(asked).toEqual([]);
});

test("an update is announced once", async () => {
  const announce = vi.fn();
  ruz.OnUpdateAvailable.subscribeToEvent(null, announce);
  answers = { acme: { ...found(host("a")), UpdateAvailable: true } };
  // Both answers carry the flag, so the second round shows that the controller remembers its
  // announcement.
  for (let i = 0; i < 2; i++) {
    ruz.lookupCompany("acme");
    await vi.runAllTimersAsync();
  }
  expect(announce).toHaveBeenCalledTimes(1);
});

test("a host whose port the lookup doesn't name is reached at the one that the build was given", async () => {
  vi.stubEnv("VITE_MESSAGE_PORT", "8000");
  // The default port is read when the modules load. The variable is set first, then the module
  // cache is emptied and the reader imported anew; the copy imported above would keep the old
  // port.
  vi.resetModules();
  const { readAnswer } = await import("./lookupAnswer");
  expect(readAnswer(JSON.stringify(found({ Host: "a" })), "acme").Items).toMatchObject([{ HttpPort: 8000 }]);
  vi.unstubAllEnvs();
});
