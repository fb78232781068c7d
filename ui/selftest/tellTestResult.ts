/*
 * Shows a notification for each finished test run that has not been read yet, then tells the
 * worker that the run is over and tries to deliver the reports. `resultOf` turns a run into title
 * and text.
 */
import {
  deliver,
  type FinishedRun,
  finishedRuns,
  isWaiting,
  noteOf,
} from "../../lib/selftest/runner/finishedRuns";
import { fillText } from "../helpers/fillText";
import { kvoUILib } from "../kvoUILib";
import { testRunTexts } from "./testRunTexts";
import { forgetTestScripts } from "./testScripts";

/** After a run: whoever holds the phone reads how it went, and a report that nobody has taken yet is sent. */
export async function tellTestResult() {
  for (const run of finishedRuns().filter(({ isRead }) => !isRead)) {
    kvoUILib.Notifications.showNotification({
      headerTitle: testRunTexts().running,
      ...resultOf(run),
      // Marked only when the message is read, so an unread result shows again at the next call.
      onMessageRead: () => noteOf(run, { isRead: true }),
    });
  }
  await forgetTestScripts();
  // The next start tries again.
  for (const run of finishedRuns()) await deliver(run).catch(() => {});
}

function resultOf(run: FinishedRun) {
  const texts = testRunTexts();
  const namesOf = (result: string) =>
    run.report.Groups.flatMap(({ Name: group, Tests }) =>
      Tests.filter(({ Result }) => Result === result).map(({ Name }) => `${group}, ${Name}`),
    );
  // Two passed and one failed give 2 and 3 for the title; a test with another result counts in
  // neither number.
  const [passed, failed] = [namesOf("Success"), namesOf("Failed")];
  const isDelivered = run.isDelivered || run.isPublished;
  const ofReport = isWaiting(run) ? texts.waiting : isDelivered ? texts.delivered : texts.nowhere;
  return {
    title: fillText(texts.passed, [passed.length, passed.length + failed.length]),
    content: [...(failed.length ? [texts.failed, ...failed, ""] : []), ofReport].join("\n"),
  };
}
