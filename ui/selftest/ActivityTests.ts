import { Test, TestGroup } from "../../lib/selftest/runner/registration";
import { UITestGroupBase } from "./UITestGroupBase";

const [waiting, load] = [4, 9];
const colleague = { OperatorId: 2, UserId: 2, LoginName: "colleague", Name: "Mia Rijgraag" };

@TestGroup
export class ActivityTests extends UITestGroupBase {
  constructor() {
    super("Activities", "Integration tests for activities", false);
  }

  @Test({
    Name: "Continue shift",
    Description: "Continues a shift with a colleague and checks received data",
    MaxDurationMs: 120_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(true, false, ({ Operators }) => {
      Operators.push(...Operators.map((driver) => ({ ...driver, ...colleague })));
    }),
  })
  async ContinueShift() {
    await this.answerActivityStartupQuestions(true, waiting, load, colleague.OperatorId);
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
}
