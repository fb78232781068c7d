import type { HasStore } from "../../base/Session";
import { dayMs } from "../../helpers/dates";
import { addActivityLog } from "../../helpers/debugLog";
import type { HasLocation } from "../location/HasLocation";
import type { ActivityEngineController } from "./ActivityEngineController";
import { EoActivityHistory } from "./EoActivityHistory";

type Engine = Pick<
  ActivityEngineController,
  "ActivityInfo" | "inBackground" | "Items" | "rescheduleTimerInSession"
> & {
  readonly Session: HasStore & HasLocation & { readonly Started: boolean };
};

const windowMs = 30_000;
const keptMs = 4 * dayMs;
/** Who has no line for days has hundreds; earlier rows have the others. */
const newestUnsent = 50;

/** Keeps on the device what was known of the driver in the last days, in case his hours turn out wrong. */
export class ActivityHistory {
  #lastRow = 0;
  #lastUnsent = "";

  constructor(private readonly engine: Engine) {}

  /** Adds a row unless there has just been one, or nobody is logged in. */
  readonly note = () => {
    if (!this.engine.Session.Started) return;
    if (Date.now() - this.#lastRow >= windowMs) this.add();
    else this.engine.rescheduleTimerInSession("doLog", windowMs, this.note);
  };

  add() {
    const { ActivityInfo: info, Items, Session } = this.engine;
    this.#lastRow = Date.now();
    const row = new EoActivityHistory();
    row.ActivityId = info.CurrentActivityId;
    row.PrevActivityId = info.PrevActivityId;
    row.ActivityExplicit = info.CurrentExplicit;
    row.PrevActivityExplicit = info.PrevExplicit;
    row.SmartDriving = info.DrivingSmartState === "DRIVING";
    row.DumbDriving = info.DrivingDumb;
    const unsent = JSON.stringify(Items.slice(-newestUnsent).map((event) => event.toJSON()));
    row.UnsentActivities = unsent === this.#lastUnsent ? "unchanged" : unsent;
    this.#lastUnsent = unsent;
    if (Session.Location.LastPosition) row.Position = Session.Location.LastPosition;
    this.engine.inBackground(Session.DataStore.persistObject(row), "storing the activity history");
    const { ActivityId, PrevActivityId, ActivityExplicit, PrevActivityExplicit } = row;
    const values = [ActivityId, PrevActivityId, ActivityExplicit, PrevActivityExplicit];
    addActivityLog(["storeCurrentActivityHistory", ...values, row.SmartDriving, row.DumbDriving].join(" "));
  }

  purge() {
    const { DataStore } = this.engine.Session;
    const old = DataStore.deleteObjectsByTypeAndFilter(EoActivityHistory, [
      ["Time", "<", Date.now() - keptMs],
    ]);
    this.engine.inBackground(old, "deleting the old activity history");
  }
}
