/*
 * Takes a driver through the questions after his login as one who continues a shift with a
 * colleague, and compares the activity changes that the simulated back-end has received. The base
 * class answers the dialogs; the test itself only states the ids and polls `ServerData`.
 */
import { Test, TestGroup } from "../../lib/selftest/runner/registration";
import { addColleague, colleague, UITestGroupBase } from "./UITestGroupBase";

const [waiting, load] = [4, 9];

@TestGroup
export class ActivityTests extends UITestGroupBase {
  constructor() {
    super("Activities", "Integration tests for activities", false);
  }

  @Test({
    Name: "Continue shift",
    Description: "Continues a shift with a colleague and checks received data",
    MaxDurationMs: 120_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(true, false, addColleague),
  })
  async ContinueShift() {
    await this.answerActivityStartupQuestions(true, waiting, load, colleague.OperatorId);
    // Looks at the first two changes only, so that later ones do not disturb the comparison: 9
    // with colleague 2 has to come before 4 with colleague 2.
    const received = () =>
      this.ServerData.ActivityChanges.slice(0, 2).map(({ ActivityId, OperatorIdSecond }) => [
        ActivityId,
        OperatorIdSecond,
      ]);
    await this.conditionToBecomeTrue(() => received().length === 2);
    this.expect(received()).toEqual([
      [load, colleague.OperatorId],
      [waiting, colleague.OperatorId],
    ]);
  }

  /** A driver logs in, and is still there when the next group begins. */
  @Test({
    Name: "",
    Description: "",
    MaxDurationMs: 120_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(true, true),
  })
  SometTest() {}
}
