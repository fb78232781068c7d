import { orLater } from "../../base/UnstoredRecords";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { ActivityHistory } from "./ActivityHistory";
import type { Shift } from "./Shift";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  | "debugLogException"
  | "isOperational"
  | "log"
  | "OnDrivingDumbDetected"
  | "OnStoppedDumbDetected"
  | "persistState"
  | "Session"
>;

/** Tells the interface whether he drives, and with that whether he may choose himself what he does. */
export class DrivingNotice {
  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
    private readonly history: ActivityHistory,
  ) {}

  /** While he works on a task he may not. */
  allowChoice(isSuggested: boolean) {
    const { engine } = this;
    this.shift.allowChoice(isSuggested && !engine.Session.ConsolidatedTasks.HaveCurrentStartedTask);
    void orLater(engine.persistState());
  }

  drives(automatically: boolean) {
    traceStep("fireOnDrivingDumbDetected", automatically);
    this.allowChoice(!automatically);
    this.engine.OnDrivingDumbDetected.triggerEvent();
  }

  stands() {
    traceStep("fireOnStoppedDumbDetected");
    if (!this.engine.isOperational) return;
    this.allowChoice(true);
    this.history.add();
    this.engine.OnStoppedDumbDetected.triggerEvent();
  }

  /** What he says about himself counts more than what his positions say. */
  async force(isDriving: boolean, automatically: boolean) {
    const { engine } = this;
    const { BackgroundService, Location } = engine.Session;
    engine.log(isDriving ? "Forcing smart driving status" : "Forcing stopped driving status");
    try {
      // The phone may know already when he stopped; afterwards that would be no news.
      if (Location.DrivingDumb && !isDriving) await BackgroundService.takeRecordedEvents();
      await Location.forceSmartDrivingState(isDriving);
    } catch (error) {
      engine.debugLogException("CodeFramework", error, "forceDrivingStatusAfterActivitySelection");
    }
    // The phone may have told more meanwhile.
    if (Location.DrivingDumb !== isDriving) return;
    if (isDriving) this.drives(automatically);
    else this.stands();
  }
}
