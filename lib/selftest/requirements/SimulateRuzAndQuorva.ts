import { setSimulatedZQState, simulatedZQState } from "../backEnd/simulateZQRequest";
import { type ZQData, ZQDataSet } from "../backEnd/ZQDataSet";
import type { ZQSimulationSettings } from "../backEnd/ZQSimulationSettings";
import { ZQStateController } from "../backEnd/ZQStateController";
import { type Preparation, TestRequirementBase } from "../runner/TestRequirementBase";

/** The company's servers, simulated in this page in place of the network. */
export class SimulateRuzAndQuorva extends TestRequirementBase {
  constructor(
    private readonly settings: ZQSimulationSettings,
    /** In place of what the company has otherwise. */
    private readonly data?: Partial<ZQData>,
    private readonly prepareDataCallback?: (data: ZQDataSet) => void,
  ) {
    super(
      "Virtual ZQ Session",
      "Replaces all actual communications with a virtualized Ruz & Quorva session",
      [["@karvoeu/kvolib/helpers/ajax", "@karvoeu/kvolib/tests/mockModules/ajax"]],
      30_000,
      30_000,
    );
  }

  override async prepare(): Promise<Preparation> {
    if (this.settings.DontClearStateBefore && simulatedZQState) {
      simulatedZQState.Settings = this.settings;
      return undefined;
    }
    const data = new ZQDataSet(this.settings, this.data, this.prepareDataCallback);
    setSimulatedZQState(new ZQStateController(this.settings, data));
    return undefined;
  }

  override async cleanup(): Promise<void> {
    if (!this.settings.DontClearStateAfter) setSimulatedZQState(null);
  }
}
