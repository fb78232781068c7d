import { TestRequirementBase } from "../../lib/selftest/runner/TestRequirementBase";
import { kvoUILib } from "../kvoUILib";

/** What a test of the interface needs before it can run, prepared on the interface itself. */
export abstract class UITestRequirementBase extends TestRequirementBase {
  protected get UISession() {
    return kvoUILib;
  }
}
