import { messageOf } from "../../lib/base/KVOError";
import {
  continuationState,
  finishedTestRunsKey,
  forgetTestRun,
  isUnderTest,
  type TestRunOptions,
  testRunState,
} from "../../lib/base/testRunState";
import { reloadPage } from "../../lib/helpers/browser";
import type { SessionController } from "../../lib/library/session/SessionController";
import { localStore } from "../../lib/platform/storage";
import { kvoUILib } from "../kvoUILib";

/**
 * A login with the reserved names starts the in-app tests, and a run that has reloaded the page goes on. The console,
 * and whoever drives the page from outside, finds them as `mTests`.
 */
export function offerInAppTests(ownSession: SessionController) {
  const runAllTests = async (session = ownSession, options?: TestRunOptions) => {
    const { runAllTests, showTestRun, keepTestScripts } = await loadTests();
    await keepTestScripts();
    const run = runAllTests(session, options);
    if (testRunState.IsRunning) showTestRun();
    await run;
  };
  ownSession.OnTestRun.subscribeToEvent(ownSession, (options) =>
    runAllTests(ownSession, options).catch(tellFailure),
  );
  const mTests = {
    runAllTests,
    get IsRunning() {
      return testRunState.IsRunning;
    },
    get ContinuationState() {
      return continuationState();
    },
  };
  Object.assign(globalThis, { mTests });
  if (isUnderTest()) void import("./testRunBar").then(({ showTestRun }) => showTestRun()).catch(() => {});
  else if (localStore()?.getItem(finishedTestRunsKey)) ownSession.OnInitialized.once(null, tellTestResult);
}

/** Only now: no driver ever needs them. */
async function loadTests() {
  try {
    return await import("./registerTests");
  } catch {
    // A run that can't go on must not keep the phone.
    if (isUnderTest()) {
      forgetTestRun();
      reloadPage();
    }
    throw new Error(kvoUILib.TxtAll.controllers.LoginPage.TxtLoginNotStarted);
  }
}

function tellFailure(error: unknown) {
  kvoUILib.Notifications.showNotification({ content: messageOf(error) });
}

/** Where it can't be loaded now, the next start tells it. */
async function tellTestResult() {
  const { tellTestResult } = await import("./tellTestResult");
  await tellTestResult();
}
