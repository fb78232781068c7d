import { debugLog } from "../../helpers/debugLog";
import type { ActivityEngineController } from "./ActivityEngineController";
import { noActivity } from "./Period";

type Engine = Pick<
  ActivityEngineController,
  "log" | "PersistedState" | "Session" | "shouldActivitiesBeEnabledForCurrentUser"
>;

/** Notes how a driver's hours begin, for an office that wonders about them. It finds a step in the log by its number. */
export class EngineSteps {
  #runState = "";

  constructor(private readonly engine: Engine) {}

  /** Why hours are registered or not, once for each change of that, while the office has switched the tag on. */
  logRunStateParams(shouldRun: boolean) {
    const {
      LogoffPending,
      Location,
      OperationMode,
      Operators,
      OperatorSettings,
      SessionDataLoaded,
      Started,
    } = this.engine.Session;
    const params = {
      SessionStarted: Started,
      SessionDataLoaded,
      OperationMode,
      LogoffPending,
      shouldActivitiesBeEnabledForCurrentUser: this.engine.shouldActivitiesBeEnabledForCurrentUser(),
      ActivitiesEnabled: OperatorSettings.Item.ActivitiesEnabled,
      Count: Operators.Items.length,
      LocationStarted: Location.Started,
    };
    const state = JSON.stringify([shouldRun ? "hours are registered" : "no hours are registered", params]);
    if (state === this.#runState) return;
    debugLog("SHIFT", () => {
      this.#runState = state;
      return state;
    });
  }

  logBeginning(continuesShift: boolean) {
    const { engine } = this;
    if (engine.Session.Location.DrivingDumb) {
      engine.log("[R008] Operator IS currently driving, setting new state -->", engine.PersistedState);
    } else if (continuesShift) {
      engine.log("[R007] Operator is currently NOT driving");
      engine.log(
        "[R010] setting new state and now asking current activity question -->",
        engine.PersistedState,
      );
    } else engine.log("[R008] Operator is currently NOT driving, now asking current activity question");
  }

  /** What he has answered to the question what he does now. */
  logAnswer(activityId: number) {
    const { engine } = this;
    const { Activities } = engine.Session;
    engine.log(
      `[R011] User selected current activity: #${activityId}, ${Activities.getActivityName(activityId)}`,
    );
    const what =
      activityId === noActivity
        ? "DOES indicates End-of-Shift, updating state -->"
        : "does NOT indicates End-of-Shift, updating state and now asking previous activity question -->";
    engine.log(`[R013] current activityId ${what}`, engine.PersistedState);
    const activity = Activities.LookupActivity(activityId);
    if (activity?.Driving) {
      engine.log("[R049] new activity IS a driving activity, now forcing smart driving state");
    } else if (activity) {
      engine.log("[R050] new activity is NOT a driving activity, now forcing smart stopped state");
    }
  }
}
