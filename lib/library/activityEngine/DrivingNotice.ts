import { orLater } from "../../base/UnstoredRecords";
import type { ActivityEngineController } from "./ActivityEngineController";
import type { Shift } from "./Shift";
import { traceStep } from "./trace";

type Engine = Pick<
  ActivityEngineController,
  "inBackground" | "log" | "OnDrivingDumbDetected" | "OnStoppedDumbDetected" | "persistState" | "Session"
>;

/** Whether he drives: the interface hears it from his phone, and his phone from him. */
export class DrivingNotice {
  constructor(
    private readonly engine: Engine,
    private readonly shift: Shift,
  ) {}

  /** While he drives or works on a task he may not choose himself what he does. */
  tell() {
    const { engine } = this;
    const { ConsolidatedTasks, Location } = engine.Session;
    traceStep("driving notice", Location.DrivingDumb);
    this.shift.allowChoice(!Location.DrivingDumb && !ConsolidatedTasks.HaveCurrentStartedTask);
    void orLater(engine.persistState());
    if (Location.DrivingDumb) engine.OnDrivingDumbDetected.triggerEvent();
    else engine.OnStoppedDumbDetected.triggerEvent();
  }

  /** Who says in the app what he does stands, whatever his positions say. */
  stands() {
    const { engine } = this;
    engine.log("Forcing stopped driving status");
    const forced = engine.Session.Location.forceSmartDrivingState(false);
    engine.inBackground(forced, "forceDrivingStatusAfterActivitySelection");
    this.tell();
  }
}
