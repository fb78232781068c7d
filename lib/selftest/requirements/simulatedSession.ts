import { settings } from "../../settings";
import type { ZQDataSet } from "../backEnd/ZQDataSet";
import type { TestRequirementBase } from "../runner/TestRequirementBase";
import { ChangeDataStoreEndpoint } from "./ChangeDataStoreEndpoint";
import { Session } from "./Session";
import { SimulateRuzAndQuorva } from "./SimulateRuzAndQuorva";

/**
 * A driver who has logged in to the virtual back-end, on a store of the test's own. Without `recreate` the test goes on
 * where the one before it has left all three with `leaveActive`.
 */
export function simulatedSession(
  recreate: boolean,
  leaveActive: boolean,
  prepareDataCallback?: (data: ZQDataSet) => void,
): TestRequirementBase[] {
  const { companyId, userName, password } = settings.testDriver;
  const company = {
    DefaultEndPoint: [settings.simulatedServer.host, 5263] as const,
    CompanyId: companyId,
    DontClearStateBefore: !recreate,
    DontClearStateAfter: leaveActive,
  };
  return [
    new ChangeDataStoreEndpoint(
      recreate ? "recreate" : "openOnly",
      leaveActive ? "leaveActive" : "deleteAndRestore",
      true,
      recreate,
    ),
    new SimulateRuzAndQuorva(company, undefined, prepareDataCallback),
    new Session(companyId, userName, password, recreate, leaveActive),
  ];
}
