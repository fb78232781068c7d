import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { continuationState, type TestRunOptions, testRunState } from "../../base/testRunState";
import { network } from "../../helpers/ajax/network";
import { LoggingController } from "../../library/session/logging/LoggingController";
import { LogHub } from "../../library/session/logging/LogHub";
import { SessionController } from "../../library/session/SessionController";
import { stubLocalStore } from "../../testing/localStore";
import { MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { deliver, finishedRuns, noteOf } from "./finishedRuns";
import { RegisterTestGroup, registeredTestGroups, Test } from "./registration";
import type { TestRunReport } from "./report";
import { runAllTests } from "./runAllTests";
import { stopRun } from "./stop";
import { TestGroupBase } from "./TestGroupBase";
import { type Preparation, TestRequirementBase } from "./TestRequirementBase";

let ofWindow: Map<string, string>;
let happened: string[];
let reload: () => void;
let report: TestRunReport | undefined;
let alerted: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "log").mockReturnValue();
  vi.spyOn(console, "table").mockReturnValue();
  ofWindow = stubLocalStore("sessionStorage");
  vi.stubGlobal("location", { hash: "", reload: () => reload() });
  registeredTestGroups.length = 0;
  happened = [];
  report = undefined;
  alerted = false;
  vi.stubGlobal("alert", (text: string) => {
    happened.push(text);
    alerted = true;
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Over as many lives of the page as the tests need, and the one that is the driver's again. Answers the report that goes out. */
async function runToEnd(options?: TestRunOptions) {
  const store = new MemoryStore();
  const receive = async (_id: string, _url: string, sent: unknown) => {
    report = structuredClone(sent) as TestRunReport;
    return {};
  };
  vi.spyOn(network, "postJsonRequest").mockImplementation(receive);
  let given: TestRunOptions | undefined = { ReportUrl: "https://reports.test", ...options };
  do {
    const starting = memorySession(store);
    await settle(10);
    const session = await starting;
    let isReloading = false;
    reload = () => {
      isReloading = true;
    };
    testRunState.IsRunning = false;
    void runAllTests(session, given).catch(() => {});
    given = undefined;
    while (!isReloading && !alerted) await settle(500);
  } while (!alerted && continuationState() !== "SessionContinuation");
  return report;
}

/** Each test of a report with its result and the first line of its reason. */
const outcome = (run: TestRunReport | undefined) =>
  run?.Groups.flatMap(({ Tests }) =>
    Tests.map(({ Name, Result, ErrorDescription }) =>
      [Name, Result, ErrorDescription?.match(/(?:#\d: )?(?:\w*Error: )?(.*)/)?.[0]]
        .filter(Boolean)
        .join(" | "),
    ),
  );

class Needs extends TestRequirementBase {
  constructor(
    name: string,
    private readonly onPrepare: () => Promise<Preparation> = async () => undefined,
    private readonly onCleanup: () => Promise<void> = async () => {},
    mockMap: [string, string][] = [],
  ) {
    super(name, "", mockMap, 30_000, 30_000);
  }
  override prepare() {
    happened.push(`prepare ${this.Name}`);
    return this.onPrepare();
  }
  override cleanup() {
    happened.push(`clean up ${this.Name}`);
    return this.onCleanup();
  }
}

test("groups run by name, over reloads of the page; the report tells what failed and why", async () => {
  class Later extends TestGroupBase {
    constructor() {
      super("B", "runs last");
    }
    @Test({ Name: "fails", Description: "" })
    async first() {
      this.expect({ b: 1, a: 2 }).toEqual({ a: 2, b: 1 });
      this.expect(1).isGreaterThen(2);
    }
    @Test({ Name: "is left out", Description: "", MaxDurationMs: 90_000 })
    async second() {}
  }
  class Earlier extends TestGroupBase {
    constructor() {
      super("A", "runs first");
    }
    @Test({ Name: "steps", Description: "", Steps: 3, Requirements: [new Needs("store")] })
    steps(step: number) {
      happened.push(`step ${step}`);
      return step === 1 ? undefined : "Reload";
    }
  }
  for (const group of [Later, Earlier]) RegisterTestGroup(group);
  const run = await runToEnd({ SkipTestsWithMaxDurationOverMs: 60_000, UnitTestIdentifier: "ours" });
  expect(outcome(run)).toEqual([
    "steps | Success",
    "fails | Failed | #0: KVOError: Expected value to be greater",
    "is left out | Skipped",
  ]);
  expect(run).toMatchObject({
    UnitTestIdentifier: "ours",
    Result: "Failed",
    SuccessCount: 1,
    FailureCount: 1,
    SkippedCount: 1,
  });
  expect(happened).toEqual([
    "prepare store",
    "step 0",
    "prepare store",
    "step 1",
    "step 2",
    "prepare store",
    "clean up store",
  ]);
  const lines = vi.mocked(console.log).mock.calls.map(String);
  expect(lines.filter((line) => /^(running|continuing) /.test(line))).toEqual([
    "running testgroup A",
    "running test steps",
    "continuing testgroup A",
    "continuing test steps",
    "continuing testgroup A",
    "continuing test steps",
    "running testgroup B",
    "running test fails",
    "running test is left out",
  ]);
  expect([...ofWindow.keys()]).toEqual([]);
});

const never = () => new Promise<never>(() => {});
const reloads = () => {
  reload();
  return never();
};
const fails = () => Promise.reject(new Error("broken"));
const failsOnce = vi.fn(async () => {});

test.each<[what: string, needs: Needs, step: () => unknown, outcome: string[]]>([
  [
    "a requirement fails",
    new Needs("X", fails),
    () => 0,
    [
      'tested | Failed | KVOError: Could not prepare requirement "X", reason: Error: broken',
      "next | Success",
    ],
  ],
  [
    "a requirement takes too long",
    new Needs("X", never),
    () => 0,
    [
      'tested | Failed | KVOError: Could not prepare requirement "X", reason: KVOError: Test requirement "X " did not complete within configured 30000 ms on prepare!',
      "next | Success",
    ],
  ],
  [
    "the device lacks what the test needs",
    new Needs("X", async () => "NotSupported"),
    () => 0,
    ["tested | NotSupported"],
  ],
  [
    "the device may fail",
    new Needs("X", async () => "AllowedToFail"),
    fails,
    ["tested | Still Incompatible | #0: Error: broken", "next | Success"],
  ],
  [
    "a step takes too long",
    new Needs("X"),
    never,
    ["tested | Failed | #0: KVOError: Test did not complete within configured 20000 ms!", "next | Success"],
  ],
  [
    "a step loses the page",
    new Needs("X"),
    reloads,
    ["tested | Failed | #0: KVOError: Test caused an unscheduled page reload!", "next | Success"],
  ],
  [
    "a requirement loses the page",
    new Needs("X", reloads),
    () => 0,
    ['tested | Failed | KVOError: Test requirement "X " caused a page reload on prepare!', "next | Success"],
  ],
  [
    "a cleanup fails once",
    new Needs("X", undefined, failsOnce.mockImplementationOnce(fails)),
    () => 0,
    [
      'tested | Failed | #0: KVOError: Could not cleanup requirement "X", reason: Error: broken',
      "next | Success",
    ],
  ],
  [
    "a cleanup fails for good",
    new Needs("X", undefined, fails),
    () => 0,
    ['tested | Failed | #0: KVOError: Could not cleanup requirement "X", reason: Error: broken'],
  ],
  [
    "a cleanup loses the page",
    new Needs("X", undefined, reloads),
    () => 0,
    ['tested | Failed | #0: KVOError: Test requirement "X " caused a page reload on cleanup!'],
  ],
])("%s: the report says so, and what was prepared is cleaned up", async (_, needs, step, expected) => {
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "");
    }
    @Test({ Name: "tested", Description: "", MaxDurationMs: 20_000, Requirements: [needs] })
    tested() {
      return step();
    }
    @Test({ Name: "next", Description: "" })
    next() {}
  }
  RegisterTestGroup(Group);
  expect(outcome(await runToEnd())).toEqual(expected);
  expect(happened.at(-1)).toBe("clean up X");
  expect([...ofWindow.keys()]).toEqual([]);
});

test("a wait ends with its own time, long before that of the test", async () => {
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "");
    }
    @Test({ Name: "waits", Description: "" })
    async waits() {
      await this.conditionToBecomeTrue(() => true, 0);
      await this.conditionToBecomeTrue(() => "not yet", 2000);
    }
  }
  RegisterTestGroup(Group);
  const run = await runToEnd();
  expect(outcome(run)).toEqual(["waits | Failed | #0: Test timed out, check set max duration!"]);
  expect(run?.Groups[0]?.Tests[0]?.ErrorDescription).toContain('Waited for () => "not yet"');
  expect(run?.TotalDurationMs).toBeLessThan(3000);
});

test("while somebody looks for a fault, only that test runs, and the page stays as it has left it", async () => {
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "");
    }
    @Test({ Name: "other", Description: "" })
    other() {
      happened.push("other");
    }
    @Test({ Name: "searched", Description: "", DebugTest: true, Requirements: [new Needs("store")] })
    searched() {
      return fails();
    }
  }
  RegisterTestGroup(Group);
  await runToEnd();
  expect(happened).toEqual(["prepare store", expect.stringMatching(/searched[\s\S]*Failed[\s\S]*broken/)]);
  expect([...ofWindow.keys()]).toEqual([]);
});

test("whoever watches the run over the remote log hub hears how it goes", async () => {
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "watched");
    }
    @Test({ Name: "fails", Description: "" })
    first() {
      throw "broken";
    }
    @Test({ Name: "is left out", Description: "", MaxDurationMs: 90_000 })
    second() {}
  }
  RegisterTestGroup(Group);
  const heard: unknown[][] = [];
  vi.spyOn(LogHub.prototype, "TestRunnerIsConnected", "get").mockReturnValue(true);
  vi.spyOn(LogHub.prototype, "tellTestRunner").mockImplementation((...call) => void heard.push(call));
  vi.spyOn(LogHub.prototype, "takeScreenshot").mockImplementation(async () => void heard.push(["look"]));
  await runToEnd({ SkipTestsWithMaxDurationOverMs: 60_000 });
  expect(heard).toEqual([
    ["startTestGroup", 0, "Group", "watched"],
    ["startTest", 0, "fails", ""],
    ["completedTest", "Failed", "#0: broken"],
    ["look"],
    ["startTest", 1, "is left out", ""],
    ["completedTestGroup", "Failed"],
    ["publishTestReport", expect.objectContaining({ Result: "Failed", SkippedCount: 1 })],
  ]);
});

test("a report that nobody takes, or that a fault keeps back, stays on the phone until it is read and delivered", async () => {
  stubLocalStore();
  vi.spyOn(SessionController.prototype, "stop").mockRejectedValueOnce(new Error("stuck"));
  await runToEnd({ UnitTestIdentifier: "stuck" });
  const post = vi.spyOn(network, "postJsonRequest").mockRejectedValue("offline");
  await runToEnd({ UnitTestIdentifier: "offline" });
  const waiting = () => finishedRuns().map(({ report }) => report.UnitTestIdentifier);
  expect(waiting()).toEqual(["stuck", "offline"]);

  post.mockResolvedValue({});
  for (const run of finishedRuns()) await deliver(run);
  expect(waiting()).toEqual(["stuck", "offline"]);
  for (const run of finishedRuns()) noteOf(run, { isRead: true });
  expect(waiting()).toEqual([]);
});

test("a report for which there is no server doesn't count as delivered", async () => {
  stubLocalStore();
  await runToEnd({ ReportUrl: "" });
  expect([report, finishedRuns()[0]?.isDelivered]).toEqual([undefined, undefined]);
});

test("whoever holds the phone can stop the run, whatever hangs; the report says so, and the test is cleaned up", async () => {
  const needs = new Needs("X");
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "");
    }
    @Test({ Name: "hangs", Description: "", Requirements: [needs] })
    hangs() {
      setTimeout(stopRun, 3000);
      return never();
    }
    @Test({ Name: "never runs", Description: "" })
    next() {}
  }
  RegisterTestGroup(Group);
  const run = await runToEnd();
  expect(outcome(run)).toEqual(["hangs | Failed | #0: KVOError: Stopped by the one who holds the phone"]);
  expect(run).toMatchObject({ Result: "Failed" });
  expect(happened.at(-1)).toBe("clean up X");
});

test("after a reload of the page a watched run goes on once its watcher is back", async () => {
  class Group extends TestGroupBase {
    constructor() {
      super("Group", "");
    }
    @Test({ Name: "reloads", Description: "", Steps: 2 })
    reloads(step: number) {
      return step ? undefined : "Reload";
    }
  }
  RegisterTestGroup(Group);
  let lineIsBack = 0;
  const start = vi.spyOn(LoggingController.prototype, "checkTestRegistration").mockImplementation(() => {
    lineIsBack = Date.now() + (start.mock.calls.length > 1 ? 4000 : 0);
  });
  const isConnected = () => Date.now() >= lineIsBack;
  vi.spyOn(LogHub.prototype, "TestRunnerIsConnected", "get").mockImplementation(isConnected);
  const heard: unknown[] = [];
  vi.spyOn(LogHub.prototype, "tellTestRunner").mockImplementation((what) => void heard.push(what));
  await runToEnd();
  expect(heard).toEqual([
    "startTestGroup",
    "startTest",
    "completedTest",
    "completedTestGroup",
    "publishTestReport",
  ]);
});
