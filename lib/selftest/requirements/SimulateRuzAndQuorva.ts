import type { ZQData, ZQDataSet } from "../backEnd/ZQDataSet";
import type { ZQSimulationSettings } from "../backEnd/ZQSimulationSettings";
import { TestRequirementBase } from "../runner/TestRequirementBase";

/** The virtual back-end in place of the network. */
export class SimulateRuzAndQuorva extends TestRequirementBase {
  constructor(
    readonly settings: ZQSimulationSettings,
    /** Replaces members of the default data set. */
    readonly data?: Partial<ZQData>,
    readonly prepareDataCallback?: (data: ZQDataSet) => void,
  ) {
    super(
      "Virtual ZQ Session",
      "Replaces all actual communications with a virtualized Ruz & Quorva session",
      [["@karvoeu/kvolib/helpers/ajax", "@karvoeu/kvolib/tests/mockModules/ajax"]],
      30_000,
      30_000,
    );
  }
}
