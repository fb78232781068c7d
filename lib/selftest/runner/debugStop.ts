import { delayMilliseconds } from "../../helpers/timers";
import { sessionStore } from "../../platform/storage";
import type { TestGroupRegistration, TestRegistration } from "./registration";
import type { TestReport } from "./report";

/** While a fault is looked for, the tests with that mark in the group registered last; otherwise all. */
export function testsToRun(groups: readonly TestGroupRegistration[]): TestGroupRegistration[] {
  const isDebugged = ({ DebugTest }: TestRegistration) => Boolean(DebugTest);
  const debugged = groups.findLast(({ Tests }) => Tests.some(isDebugged));
  return debugged ? [{ ...debugged, Tests: debugged.Tests.filter(isDebugged) }] : [...groups];
}

/** The page stays as the test has left it, so that somebody can look at it; its next start is the driver's own. */
export async function stopForDebugging({ Name, Description, Result, ErrorDescription }: TestReport) {
  sessionStore()?.clear();
  await delayMilliseconds(500);
  const paragraphs = ["* TEST DEBUGGING *", `${Name}\r\n${Description}`, `Test result: ${Result}`];
  if (ErrorDescription) paragraphs.push(ErrorDescription);
  alert(paragraphs.join("\r\n\r\n"));
  await new Promise(() => {});
}
