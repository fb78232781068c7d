/*
 * Runs a QuorvaController against a ScriptedServer that takes its connections, with a stubbed page
 * and a clock that the tests can move. A test sets `server.script` to say how the server answers,
 * calls `login`, and waits for events of the link. It then compares what the server recorded in
 * `frames`, `packages` and `addresses` with what the link reports about itself. The script can be
 * replaced while a line is open, which is how a test lets an attempt fail and the next one
 * succeed. Server, session, link and page are shared variables that are set up anew before each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { EndedError } from "../../base/KVOError";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { globalObject } from "../../helpers/context";
import { field } from "../../helpers/fieldRegistry";
import { FakeLinkSession } from "../../testing/fakeLinkSession";
import { startFastClock } from "../../testing/fastClock";
import type { Script } from "../../testing/scriptedConversation";
import { ScriptedServer } from "../../testing/scriptedServer";
import { watchLeftovers } from "../../testing/sessionLeftovers";
import { EoQuorvaHost } from "../ruz/EoQuorvaHost";
import "../lookupTables/EoPackageBalances";
import "../tasks/records/EoQVNotifyTasksChanged";
import "../tasks/records/EoQVResponseTasks";
import { EoQVResult } from "../../base/EoQVResult";
import { eventually } from "../../testing/eventually";
import { EoQVResponseVehicles } from "../lookupTables/EoVehicle";
import { QuorvaController } from "./QuorvaController";
import type { QuorvaTransportHandler } from "./QuorvaTransportHandler";

let server: ScriptedServer;
let session: FakeLinkSession;
let link: QuorvaController;
let stopClock: () => void;
let leftovers: () => string[];
/** Stands for the page's window and document. */
let page: EventTarget;

beforeEach(async () => {
  // The clock and the globals come before the controller, because building it constructs its
  // transport handler at once.
  stopClock = startFastClock();
  vi.stubGlobal("WebSocket", WebSocket);
  page = new EventTarget();
  vi.stubGlobal("window", page);
  vi.stubGlobal("document", page);
  // The servers here have certificates that nobody signed.
  vi.stubEnv("NODE_TLS_REJECT_UNAUTHORIZED", "0");
  server = await new ScriptedServer().listen();
  session = new FakeLinkSession();
  link = new QuorvaController(session);
  leftovers = watchLeftovers(session);
});

afterEach(async () => {
  // The logoff ends a session that a test left open, so that the check after it sees just what
  // outlives a logoff. The server closes after that, when the link no longer tries to reach it.
  link.logoff();
  expect(leftovers()).toEqual([]);
  await server.close();
  stopClock();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

/**
 * The controller keeps its state private, so the tests reach the same object through the handler
 * that is registered on the global object.
 */
const state = () => (globalObject.QuorvaTransportHandler as () => QuorvaTransportHandler)().state;

/** Logs in, without TLS from the start unless the test is about that. */
function login(password = "secret", usingTls = false) {
  // Replaces the route by a copy with one field changed; its other fields stay as they were before
  // the login.
  state().route = { ...state().route, usingTls };
  const { host, port } = server.address;
  link.login(
    "1001",
    EoQuorvaHost.new({ CompanyId: "1001", Host: host, TTL: 30, HttpPort: port }),
    "driver",
    password,
  );
}

/**
 * The text completes the test's title. The function has to run before `login`, and reads `server`
 * only then, because this table is built before `beforeEach` has set it.
 */
const waysToConnect: [string, () => void][] = [
  ["over a WebSocket", () => {}],
  ["by long polling", () => vi.stubGlobal("location", { hash: "#ajax", href: "" })],
  [
    "by long polling with a request for what the server has to say",
    () => {
      vi.stubGlobal("location", { hash: "#ajax", href: "" });
      server.script.offersDuplex = true;
    },
  ],
];

test.each(waysToConnect)("logs in by challenge %s, and exchanges messages", async (_, prepare) => {
  prepare();
  // The key is the type of the request, the value the message that the server answers with.
  server.script.answers = { RequestTasks: { type: "ResponseTasks", Tasks: { Items: [{ TaskId: 26 }] } } };
  login();
  await link.OnAuthenticated.next();
  expect(link.IsConnected).toBe(true);
  // The frames hold what the link sent, so the password itself hasn't travelled, though the login
  // succeeded.
  expect(JSON.stringify(server.frames)).not.toContain("secret");

  expect((await link.RequestTasks()).byTaskId(26)).not.toBeNull();
  server.push({ type: "NotifyTasksChanged", Id: 5 });
  server.push({ type: "NotifyTasksChanged", Id: 6 });
  await link.OnTasksChanged.next();
  // Two notices lead to one new list: the RequestTasks count of 2 below is the test's own request
  // plus a single one for Ids 5 and 6 together. Both notices are still confirmed separately, each
  // by a Result with its Id.
  const received = (type: string) => server.packages.filter((message) => message.type === type);
  expect(received("Result").map(({ Id, Success }) => [Id, Success])).toEqual([
    [5, "irSuccess"],
    [6, "irSuccess"],
  ]);
  expect(received("RequestTasks")).toHaveLength(2);
});

test.each<[string, Script["refusal"]]>([
  ["standard", undefined],
  ["low", { ErrorMessage: "Too weak", Data: "passwordSecurityLaag" }],
])("a refused login ends the link and tells why: security %s", async (level, refusal) => {
  // Without a refusal of its own the script leaves the server's usual one, "Wrong password", which
  // is reported with the level "standard". The second case shows that the level "low" comes from
  // the `Data` of the answer.
  server.script.refusal = refusal;
  login("wrong");
  expect(await link.OnAuthenticationFailure.next()).toEqual([
    refusal?.ErrorMessage ?? "Wrong password",
    level,
  ]);
  // Ten minutes in which a retry would show up as a second address under /qv/. A refusal is final,
  // unlike a lost connection, after which the link tries again.
  vi.advanceTimersByTime(600_000);
  expect(server.addresses.filter((address) => address.startsWith("/qv/"))).toHaveLength(1);
  // The link has also forgotten the credentials, and nothing is left in the queue.
  expect([link.Username, link.Password, link.IsAuthenticated, link.SendQueueIdle]).toEqual([
    "",
    "",
    false,
    true,
  ]);
});

test("an answer to the login that says neither yes nor no costs nobody his session", async () => {
  server.script.refusal = { Success: "", ErrorMessage: "" };
  login("wrong");
  const refused = vi.fn();
  // Subscribing after `login` is early enough, since the server's answer can't be handled before
  // the test awaits something.
  link.OnAuthenticationFailure.subscribeToEvent(null, refused);
  await link.OnConnectionFailure.next();
  // The attempt counts as a failed connection, not as a refusal, so the driver's name is kept.
  expect([refused.mock.calls, link.Username]).toEqual([[], "driver"]);
});

test("a login forgets to which host the link of the last driver had moved", () => {
  const { host, port } = server.address;
  // The setter stands for a move of the link. `login` sets the property back to null and doesn't
  // store its own host there, so null means that the link hasn't moved since.
  link.QuorvaHost = EoQuorvaHost.new({ CompanyId: "1002", Host: host, TTL: 30, HttpPort: port });
  login();
  expect(link.QuorvaHost).toBeNull();
});

/**
 * Travels with the type "Scan": the class name without its first four letters, as the filters on
 * `server.packages` show.
 */
class EoQVScan extends QuorvaMsgEntityBase {
  @field() Barcode = "";
}

function scan(number: number) {
  const message = new EoQVScan();
  message.Barcode = `${number}`;
  // The three flags are `skipID`, `neverRetry` and `needsToBeAuthenticated`. A scan thus carries
  // an id, isn't repeated after a lost line and waits for the login. `scan(7)` has the barcode "7"
  // and the reference "scan_7".
  return link.send(message, `scan_${number}`, false, true, true, EoQVResult);
}

test("each login names the device, and each ping is answered", async () => {
  login();
  await link.OnAuthenticated.next();
  expect(server.packages[0]).toMatchObject({
    type: "Login",
    Username: "driver",
    HardwareCode: session.GlobalSettings.HardwareCode,
  });
  // This message names no load, and the link then reports 0. It goes out ahead of the ping, so the
  // answer to the ping shows that the link has got past it.
  server.push({ type: "QVLoad" });
  server.push(["!"]);
  await eventually(() => expect(JSON.stringify(server.frames)).toContain('["!"]'));
  expect(link.CurrentQVLoad).toBe(0);
});

test("200 queued messages go out once each, in frames of at most 50, and every one is answered", async () => {
  login();
  await link.OnAuthenticated.next();
  // Drops the frames of the login, so that the maximum below is taken from the scans.
  server.frames.length = 0;
  // All 200 are queued without waiting for one another, which gives the link something to bundle.
  const results = await Promise.all(Array.from({ length: 200 }, (_, i) => scan(i)));

  expect(results.every((result) => result.IsSuccessfull)).toBe(true);
  const scans = server.packages.filter(({ type }) => type === "Scan").map(({ Barcode }) => Number(Barcode));
  // Compares the order as well: a scan that was lost, doubled or overtaken would change the list.
  expect(scans).toEqual(Array.from({ length: 200 }, (_, i) => i));
  // A frame is a single message or an array of them, and `flat` makes both countable. Exactly 50
  // shows that the limit is reached as well as kept; 200 scans need at least four such frames.
  expect(Math.max(...server.frames.map((frame) => [frame].flat().length))).toBe(50);
  expect(link.SendQueueIdle).toBe(true);
});

test("a request with retry survives a lost line, and is not sent again once answered", async () => {
  login();
  await link.OnAuthenticated.next();
  // The request has to be out but unanswered when the line breaks.
  server.script.isSilent = true;
  const logo = link.sendRequest("RequestLogo", EoQVResult, false, ["LogoId"], [3], true);
  const requests = () => server.packages.filter(({ type }) => type === "RequestLogo");
  await eventually(() => expect(requests()).toHaveLength(1));

  const firstSession = link.SessionID;
  // Taken before the cut, so that the failure can't pass unnoticed. The script is reset before the
  // cut too, or the next login would meet a silent server.
  const failure = link.OnConnectionFailure.next();
  server.script = {};
  server.cut();
  expect(await failure).toEqual([
    false,
    expect.stringContaining("Websocket got disconnected suddenly"),
    false,
  ]);

  expect((await logo).IsSuccessfull).toBe(true);
  expect(link.SessionID).not.toBe(firstSession);
  // A later message gives the link an occasion to repeat the request. The count stays at 2, one
  // for each line.
  await scan(1);
  expect(requests()).toHaveLength(2);
});

/** Lets the line live through this time. */
async function keepLine(minutes: number) {
  for (let i = 0; i < minutes; i++) {
    // The ping comes first and the minute after it, so the link never goes 120 seconds without a
    // word from the server, after which it would give up the line. Waiting for `OnPing` makes sure
    // that the ping was handled before time moves on.
    const pinged = link.OnPing.next();
    server.push(["!"]);
    await pinged;
    await vi.advanceTimersByTimeAsync(60_000);
  }
}

test("whoever waits for an answer that is lost on a line that holds is told after some minutes", async () => {
  login();
  await link.OnAuthenticated.next();
  // Only scans go unanswered. The login stands and pings still arrive, so no lost connection can
  // end the wait.
  server.script.losesAnswersTo = "Scan";
  const lost = scan(1);
  const outcome = vi.fn();
  // Records either outcome, and also handles the rejection, which comes while the clock is still
  // being moved.
  lost.then(outcome, outcome);
  await keepLine(2);
  expect(outcome).not.toHaveBeenCalled();
  // Two minutes were too early and five in all are enough, so the limit lies between them.
  await keepLine(3);
  await expect(lost).rejects.toThrow("didn't answer scan_1");
  // The message has left the queue, while the line and its login go on.
  expect([link.isQueuedForTransmission("scan_1"), link.IsAuthenticated]).toEqual([false, true]);
});

class EoQVResponsePlan extends QuorvaMsgEntityBase {
  @field("int") Stops = 0;
  /**
   * Decides whether an answer is usable: 12 passes, "many" doesn't and makes the link ask again.
   */
  static accepts = ({ Stops }: { Stops?: unknown }) => typeof Stops === "number";
}

test("an answer that can't be read is asked for again, and who asked is told when that is of no use", async () => {
  const ask = () => link.sendRequest("RequestPlan", EoQVResponsePlan);
  const requests = () => server.packages.filter(({ type }) => type === "RequestPlan").length;
  const answer = (Stops: unknown) => {
    server.script.answers = { RequestPlan: { type: "ResponsePlan", Stops } };
  };
  login();
  await link.OnAuthenticated.next();
  answer("many");
  const plan = ask();
  await eventually(() => expect(requests()).toBe(1));
  // The first request has been answered with "many"; the repeated one gets the 12.
  answer(12);
  await keepLine(1);
  expect((await plan).Stops).toBe(12);

  answer("many");
  const useless = ask();
  // The rejection comes during `keepLine`, before the `expect` below listens for it. Without this
  // handler it would count as unhandled and fail the run.
  useless.catch(() => {});
  await keepLine(10);
  await expect(useless).rejects.toThrow("broken ResponsePlan");
  // Two requests belong to the first question and four to the second: one attempt and three
  // repeats before the link gives up.
  expect(requests()).toBe(6);
});

test("a list that the server leaves out is asked for again at once, and is an empty one when it says so twice", async () => {
  const requests = () => server.packages.filter(({ type }) => type === "RequestVehicles").length;
  login();
  await link.OnAuthenticated.next();
  // The list is absent in one round and null in the other. Each round takes two requests, which
  // makes the 4 below, and no minutes have to pass between them.
  for (const lacking of [{}, { Vehicles: null }]) {
    server.script.answers = { RequestVehicles: { type: "ResponseVehicles", ...lacking } };
    expect((await link.sendRequest("RequestVehicles", EoQVResponseVehicles)).Vehicles.Items).toEqual([]);
  }
  expect(requests()).toBe(4);
});

test("whoever waits for an answer is told that the driver has logged off", async () => {
  login();
  await link.OnAuthenticated.next();
  server.script.isSilent = true;
  // One message that is never retried and one request that is. A lost line would treat them
  // differently, but a logoff ends both.
  const waiting = [scan(1), link.sendRequest("RequestLogo", EoQVResult, false, [], [], true)];
  // The request was queued last, so once it has arrived both are on their way.
  await eventually(() => expect(server.packages.at(-1)?.type).toBe("RequestLogo"));
  link.logoff();
  for (const answer of waiting) await expect(answer).rejects.toBeInstanceOf(EndedError);
});

// The functions look up `session` and `page` when they are called, for neither exists yet when
// this table is built.
test.each([
  ["the driver comes back to the app", () => session.OnReturnToFront.triggerEvent(3_600_000)],
  ["there is a network again", () => void page.dispatchEvent(new Event("online"))],
])("after hours without a line the next attempt is made as soon as %s", async (_, happens) => {
  login();
  await link.OnAuthenticated.next();
  // So many failures make the pause before the next attempt long. The minute below passes without
  // a connection, so what follows is due to the event and not to the pause running out.
  state().route = { ...state().route, failureCount: 1000 };
  server.cut();
  await link.OnConnectionFailure.next();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(link.IsConnected).toBe(false);
  happens();
  await vi.advanceTimersByTimeAsync(1000);
  await eventually(() => expect(link.IsAuthenticated).toBe(true));
});

test("a line ends as soon as the device has lost its network, and the next one is tried", async () => {
  login();
  await link.OnAuthenticated.next();
  page.dispatchEvent(new Event("offline"));
  // Nothing is awaited after the event, so the link must have dropped the line while handling it.
  expect([link.IsConnected, link.IsAuthenticated]).toEqual([false, false]);
  await link.OnAuthenticated.next();
});

test("a line that was silent while the phone slept is replaced as soon as the driver is back", async () => {
  login();
  await link.OnAuthenticated.next();
  const comeBackAfter = (ms: number) => {
    // Moves the time of day without running any timers, as when a phone sleeps. The event then
    // tells the link how long the driver was away.
    vi.setSystemTime(Date.now() + ms);
    session.OnReturnToFront.triggerEvent(ms);
  };
  comeBackAfter(60_000);
  await vi.advanceTimersByTimeAsync(100);
  expect(link.IsAuthenticated).toBe(true);
  // An absence of 60 seconds left the line in place; 121 seconds is just over the 120 that a line
  // may be silent.
  comeBackAfter(121_000);
  await vi.advanceTimersByTimeAsync(100);
  expect(link.IsAuthenticated).toBe(false);
  await link.OnAuthenticated.next();
});

test("a new driver waits about a minute for a host that says nothing, and not five", async () => {
  session.SessionDataLoaded = false;
  server.script.isSilent = true;
  const begin = Date.now();
  login();
  let isNextHostWanted = false;
  // The third value of the event says whether another host should be tried. Earlier failures may
  // still say no, so the loop goes on until one says yes.
  while (!isNextHostWanted) [, , isNextHostWanted] = await link.OnConnectionFailure.next();
  expect(Date.now() - begin).toBeLessThan(120_000);
});

test.each(waysToConnect)(
  "a new driver gets in %s, too, where the server needs long to check his password",
  async (_, prepare) => {
    prepare();
    session.SessionDataLoaded = false;
    // Delays the verdict on the password, not the first answer to the login, by half a minute.
    server.script.delaysMs = { Response: 30_000 };
    const failed = vi.fn();
    link.OnConnectionFailure.subscribeToEvent(null, failed);
    login();
    await link.OnAuthenticated.next();
    expect(failed).not.toHaveBeenCalled();
    session.OnSessionDataLoaded.triggerEvent();
  },
);

test("whoever polls gets in also where the server is slow to say its first word", async () => {
  vi.stubGlobal("location", { hash: "#ajax", href: "" });
  server.script.delaysMs = { Login: 15_000 };
  login();
  await link.OnAuthenticated.next();
});

test("a new driver's line holds while his first list is slow to come", async () => {
  session.SessionDataLoaded = false;
  login();
  await link.OnAuthenticated.next();
  const failed = vi.fn();
  link.OnConnectionFailure.subscribeToEvent(null, failed);
  await vi.advanceTimersByTimeAsync(30_000);
  // Set before the event, so that whoever hears the event finds the data loaded.
  session.SessionDataLoaded = true;
  session.OnSessionDataLoaded.triggerEvent();
  expect(failed).not.toHaveBeenCalled();
});

test("an attempt that began without a network gives way to a new one when there is one", async () => {
  server.script.isSilent = true;
  login();
  await eventually(() => expect(server.packages).toHaveLength(1));
  // The package that has already arrived stays unanswered; only a new attempt can profit from the
  // new script.
  server.script = {};
  page.dispatchEvent(new Event("online"));
  const begin = Date.now();
  await link.OnAuthenticated.next();
  // Less than the 120 seconds after which a silent line is given up, so the old attempt wasn't
  // waited out.
  expect(Date.now() - begin).toBeLessThan(60_000);
});

test("where the company demands TLS nobody without it leads the link to another host", async () => {
  Object.assign(session.CompanySettings.Item, { UseTLSAuthentication: true });
  // The plain connection names another host. The link does ask for it, but the name must not enter
  // its redirects, and four failed attempts give it time to do so.
  server.script.tlsAt = { host: "elsewhere.test", port: 443 };
  login();
  await eventually(() => expect(server.addresses).toContain("POST /tlshost"));
  for (let attempt = 1; attempt <= 4; attempt++) await link.OnConnectionFailure.next();
  expect(state().route.redirects.map(({ to }) => to.host)).not.toContain("elsewhere.test");
  expect(link.QuorvaHostAddress).toBe(server.address.host);
});

test("where the company demands TLS nobody logs in without it", async () => {
  Object.assign(session.CompanySettings.Item, { UseTLSAuthentication: true });
  login();
  for (let attempt = 1; attempt <= 12; attempt++) await link.OnConnectionFailure.next();
  // Not even a Login went out in twelve attempts.
  expect(server.frames).toEqual([]);
});

test.each([
  ["over a WebSocket", "", "did not received a server message for as long as 120 seconds!"],
  ["by long polling", "#ajax", "Ajax send action reported a timeout"],
])("a server that hangs is left, and asked again later, %s", async (_, hash, message) => {
  vi.stubGlobal("location", { hash, href: "" });
  server.script.isSilent = true;
  login();
  await eventually(() => expect(server.packages).toHaveLength(1));
  // The first package has arrived and remains without an answer. The server is ready again for the
  // attempt that follows the timeout.
  server.script = {};
  const failure = link.OnConnectionFailure.next();
  await vi.advanceTimersByTimeAsync(121_000);
  expect((await failure)[1]).toContain(message);
  await link.OnAuthenticated.next();
});

test.each([
  ["over a WebSocket", ""],
  ["by long polling", "#ajax"],
])("an answer that is rubbish is a clear failure without its secrets, %s", async (_, hash) => {
  vi.stubGlobal("location", { hash, href: "" });
  // Cut off in the middle of a name, so it can't be parsed. The password must still be blanked out
  // in the message, while the text around it stays readable.
  server.script.rubbish = '{"type":"Settings","Password":"top secret","Name';
  login();
  const [isServerFault, message] = await link.OnConnectionFailure.next();
  // The first value of the event is true here, but false where a line merely breaks.
  expect(isServerFault).toBe(true);
  expect(message).toContain('"Password":"***REDACTED***","Name');
  server.script = {};
  await link.OnAuthenticated.next();
});

test.each([
  ["over a WebSocket", ""],
  ["by long polling", "#ajax"],
])("a server that demands TLS elsewhere is followed there, %s", async (_, hash) => {
  vi.stubGlobal("location", { hash, href: "" });
  const secureServer = await new ScriptedServer(true).listen();
  server.script.tlsAt = secureServer.address;
  login();
  await link.OnAuthenticated.next();
  expect([link.UsingTLS, link.QuorvaHttpPort]).toEqual([true, secureServer.address.port]);
  // `afterEach` closes just the first server, so the link has to leave the second one before that
  // is closed here.
  link.logoff();
  await secureServer.close();
});

test("an answer counts when the line is lost right behind it, but a login needs a line", async () => {
  server.script.hangsUpAfter = "Response";
  const linesAtLogin: boolean[] = [];
  link.OnAuthenticated.subscribeToEvent(null, () => {
    // Notes at the moment of the event whether there is a line.
    linesAtLogin.push(state().channel !== undefined);
  });
  login();
  // The server said yes and hung up, which must count as a failed connection and not as a login.
  await link.OnConnectionFailure.next();
  server.script = {};
  await link.OnAuthenticated.next();
  expect(linesAtLogin).not.toContain(false);
  link.logoff();

  server.script.hangsUpAfter = "Response";
  login("wrong");
  // A no is valid even without a line: the driver is told, where another attempt would only be
  // refused again.
  expect(await link.OnAuthenticationFailure.next()).toEqual(["Wrong password", "standard"]);
});

test("a password is changed without a login, and whoever waits learns that the connection is gone", async () => {
  const secure = await new ScriptedServer(true).listen();
  // The last attempt went without TLS.
  state().route = { ...state().route, usingTls: false, origin: secure.address, address: server.address };
  secure.script.hangsUpAfter = "ChangePassword";
  // Resolves although the server hangs up right after its answer.
  await link.changePassword("driver", "new", "old");
  const refusal = { Success: "irFailure", ErrorMessage: "Too short" };
  secure.script = { answers: { ChangePassword: refusal }, delaysMs: { ChangePassword: 30_000 } };
  session.SessionDataLoaded = false;
  await expect(link.changePassword("driver", "n", "old")).rejects.toThrow("Too short");

  secure.script = { isSilent: true };
  const change = link.changePassword("driver", "new", "old");
  // Three calls, three packages: the refused change wasn't sent a second time.
  await eventually(() => expect(secure.packages).toHaveLength(3));
  secure.cut();
  await expect(change).rejects.toBeInstanceOf(EndedError);
  expect(link.Username).toBe("");
  await secure.close();
});

test("without TLS no password is changed, however often the driver tries", async () => {
  // Origin and address both lead to the server without TLS, so there is no line on which the
  // passwords may travel.
  state().route = { ...state().route, origin: server.address, address: server.address };
  for (let attempt = 1; attempt <= 5; attempt++) {
    await expect(link.changePassword("driver", "new", "old")).rejects.toBeInstanceOf(EndedError);
  }
  expect(server.frames).toEqual([]);
});

test("what the server refuses doesn't go out again", async () => {
  server.script.answers = { RequestPackagesBalance: { Success: "irFailure", ErrorMessage: "unknown" } };
  login();
  await link.OnAuthenticated.next();
  // `RequestPackageBalances` asks with retry, but that is meant for lost lines and doesn't apply
  // to a refusal.
  await expect(link.RequestPackageBalances([1])).rejects.toThrow("unknown");
  await scan(1);
  expect(server.packages.filter(({ type }) => type === "RequestPackagesBalance")).toHaveLength(1);
});

test("a plan that changes while the list is on its way is asked for once more", async () => {
  server.script.answers = { RequestTasks: { type: "ResponseTasks", Tasks: { Items: [] } } };
  login();
  await link.OnAuthenticated.next();
  // Not awaited, so that the change is announced while the request is still open. The list may
  // then be older than the change, which is why a second request follows.
  const list = link.RequestTasks();
  server.push({ type: "NotifyTasksChanged", Id: 5 });
  await list;
  await link.OnTasksChanged.next();
  expect(server.packages.filter(({ type }) => type === "RequestTasks")).toHaveLength(2);
});

test("while a logoff waits, the office's news is neither confirmed nor followed", async () => {
  login();
  await link.OnAuthenticated.next();
  session.LogoffPending = true;
  server.push({ type: "NotifyTasksChanged", Id: 5 });
  // Makes sure that the notice has arrived. The scan after it would be preceded by a Result or a
  // RequestTasks, had the link reacted to it.
  await link.OnRawReceive.next();
  await scan(1);
  expect(server.packages.map(({ type }) => type)).toEqual(["Login", "Response", "HardwareCode", "Scan"]);
});

test("the tutorial shows a healthy link that sends nothing", async () => {
  session.InTutorialMode = true;
  login();
  // In the tutorial `send` resolves with undefined, even where a typed answer is expected.
  expect(await scan(1)).toBeUndefined();
  expect([link.IsAuthenticated, link.LastConnectionError, link.SendQueueIdle]).toEqual([
    true,
    "All OK",
    true,
  ]);
  expect(server.addresses).toEqual([]);
});
