import { KVOError } from "../../base/KVOError";
import { simulatedZQState } from "../backEnd/simulateZQRequest";
import { tablesOfCompany, tablesOnDevice } from "../companyTables";
import { simulatedSession } from "../requirements/simulatedSession";
import { Test, TestGroup } from "../runner/registration";
import { TestGroupBase } from "../runner/TestGroupBase";

@TestGroup
export class QuorvaTests extends TestGroupBase {
  constructor() {
    super("Quorva", "Tests the communication handling for Ruz and Quorva");
  }

  @Test({
    Name: "Initial connection",
    Description: "Connects user to Quorva and checks received data",
    MaxDurationMs: 30_000,
    Requirements: simulatedSession(true, false),
  })
  async initialConnection() {
    const { Quorva, Tasks } = this.Session;
    await this.conditionToBecomeTrue(
      () => Tasks.Count > 0 && Quorva.IsAuthenticated && !Quorva.haveQueuedTransmissions(),
    );
    await this.delayMilliseconds(1000);
    await this.takeScreenshot();
    this.#expectSameTables();
  }

  #expectSameTables() {
    if (!simulatedZQState) throw new KVOError("No virtual back-end runs");
    const ofCompany = tablesOfCompany(simulatedZQState.Data);
    const onDevice = tablesOnDevice(this.Session);
    // Logos come when a page wants to show them.
    const others = Object.keys(ofCompany).filter((name) => name !== "logos");
    const different = others.filter((name) => ofCompany[name] !== onDevice[name]);
    if (different.length) throw new KVOError(`Not as the company has them: ${different.join(", ")}`);
  }
}
