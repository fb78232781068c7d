import { forgetTestRun, isUnderTest, type TestRunOptions } from "../../lib/base/testRunState";
import { reloadPage } from "../../lib/helpers/browser";
import type { SessionController } from "../../lib/library/session/SessionController";
import { uiTxt } from "../base/Translations";
import { chosenLanguageKey } from "../translations/chosenLanguage";

/**
 * A login with the reserved names starts the in-app tests, and a run that has reloaded the page goes on. The console,
 * and whoever drives the page from outside, finds them as `mTests`.
 */
export function offerInAppTests(ownSession: SessionController) {
  const runAllTests = async (session = ownSession, options?: TestRunOptions) => {
    const run = await loadTests();
    // The tests speak English.
    await run(session, options, () => {
      uiTxt.ChosenLanguageKey = chosenLanguageKey();
    });
  };
  ownSession.OnTestRun.subscribeToEvent(ownSession, (options) => runAllTests(ownSession, options));
  Object.assign(globalThis, { mTests: { runAllTests } });
}

/** Only now: no driver ever needs them. */
async function loadTests() {
  try {
    const runner = import("../../lib/selftest/runner/runAllTests");
    await import("./registerTests");
    return (await runner).runAllTests;
  } catch (error) {
    // Without a network a run can't go on. It must not keep the phone then.
    if (isUnderTest()) {
      forgetTestRun();
      reloadPage();
    }
    throw error;
  }
}
