import { messageOf } from "../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../lib/base/whileSessionLasts";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { whyNoRides } from "../../../lib/library/rides/rideRules";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { whileFree } from "../../helpers/whileFree";
import { kvoUILib } from "../../kvoUILib";
import { rideKindOf } from "./listPlan";
import type { TasksPage } from "./TasksPage";

type List = Pick<
  TasksPage,
  "Session" | "Txt" | "SelectedTask" | "acceptTask" | "selectTask" | "inBackground" | "log"
>;

const { depotRideStart, depotRideEnd } = TaskTypesIdEx;

/** Starts and ends the rides as the driver taps on his list, with the work at the depots that belongs to them. */
export class RideFlow {
  readonly #once = whileFree();

  constructor(private readonly list: List) {}

  // Start

  startTapped(rideId: number): Promise<void> {
    return this.#once(async () => {
      const { CompanySettings, Rides, User } = this.list.Session;
      if (whyNoRides(CompanySettings.Item.VersionKarvo, User.CurrentUserOperatorId))
        return this.#tellNoRides();
      Rides.setStartingRideId(rideId);
      const first = this.#stopsOf(rideId)[0];
      const kind = first ? rideKindOf(first, CompanySettings.Item.EnableTraceTypeDepotLoad) : "";
      if (kind === "isLastMile" && !this.#startsBeforeScanning)
        return this.startLastMileScanning(rideId, true);
      if (!(await this.StartRide(rideId))) return;
      await this.#workAtDepot(rideId, depotRideStart);
      if (kind === "isLastMile") await this.startLastMileScanning(rideId);
    });
  }

  #tellNoRides() {
    const { startRideConfirmTitle: headerTitle, NoRidesText: content } = this.list.Txt;
    kvoUILib.Notifications.showNotification({ headerTitle, content });
  }

  get #startsBeforeScanning(): boolean {
    return this.list.Session.FeatureFlags.useLegacyRideStartBeforeDepotLoadScanning === true;
  }

  /** Answers whether the ride runs now. */
  async StartRide(rideId: number): Promise<boolean> {
    const { Questionnaires, Rides } = this.list.Session;
    if (Rides.Started) return false;
    const runs = () => Rides.currentRideId === rideId;
    try {
      if (await this.#mayStart(rideId)) Rides.startup(rideId);
    } finally {
      Questionnaires.settleAnswers("StartOfRide", runs());
    }
    if (runs()) this.DisplayRideNotes(rideId);
    return runs();
  }

  async #mayStart(rideId: number): Promise<boolean> {
    const { Session } = this.list;
    const hook = ["Tasks", "StartRide"];
    const questionnaires = Session.Questionnaires.triggerHook(hook, { RideId: rideId }, "StartOfRide");
    return (await whileSessionLasts(Session, questionnaires)) && (await this.#confirmStart(rideId)) === true;
  }

  /** When the office withdraws the ride, the question goes with it. */
  async #confirmStart(rideId: number): Promise<boolean | undefined> {
    const { startRideConfirmTitle, startRideConfirmText } = this.list.Txt;
    const question = confirmation(startRideConfirmTitle, startRideConfirmText);
    const check = () => {
      if (!this.#stopsOf(rideId).length) question.cancel();
    };
    const answer = question.answer();
    const stopChecking = this.list.Session.ConsolidatedTasks.OnTasksChanged.subscribeToEvent(null, check);
    // It may have gone while he answered the office's questions.
    check();
    return answer.finally(stopChecking);
  }

  /** Lets the driver scan what the ride takes along. With `skipWhenCompleted` he goes on where he has done so. */
  async startLastMileScanning(rideId: number, skipWhenCompleted = false): Promise<void> {
    const stops = this.#stopsOf(rideId);
    const isLeft = (stop: EoConsolidatedTask) =>
      stop.TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning && !stop.IsCompleted;
    const stop = stops.find(isLeft) ?? stops[0];
    if (!stop) return;
    if (stop.IsCompleted && skipWhenCompleted) return this.startAfterScanning(stop);
    await kvoUILib.Task.startTaskScanningNow(await this.#take(stop));
  }

  /** The ride that the driver asked to start begins once its load is scanned. */
  async startAfterScanning({ RideId, TaskTypeIdEx }: EoConsolidatedTask): Promise<void> {
    const { Rides } = this.list.Session;
    const isAwaited = TaskTypeIdEx === TaskTypesIdEx.depotLoadScanning && Rides.startingRideId === RideId;
    if (!isAwaited || this.#startsBeforeScanning || Rides.currentRideId) return;
    try {
      await this.StartRide(RideId);
    } catch (error) {
      this.list.log(`TasksPage.__OnTaskCompleted StartRide(${RideId}) exception: ${messageOf(error)}`);
      throw error;
    }
  }

  // End

  endTapped(rideId: number): Promise<void> {
    return this.#once(async () => {
      const { endRideConfirmTitle, endRideConfirmText } = this.list.Txt;
      if (!(await confirmation(endRideConfirmTitle, endRideConfirmText).answer())) return;
      await this.#workAtDepot(rideId, depotRideEnd);
      // The work at the depot takes its time: the next driver may be on his own ride by now.
      if (this.list.Session.Rides.currentRideId !== rideId) return;
      this.list.SelectedTask = null;
      // It goes on until the driver has told the odometer reading.
      this.list.inBackground(this.list.Session.Rides.stopRide(), "ending a ride");
    });
  }

  // What both need

  #stopsOf(rideId: number): EoConsolidatedTask[] {
    return this.list.Session.ConsolidatedTasks.Items.filter(({ RideId }) => RideId === rideId);
  }

  #take({ TaskId }: EoConsolidatedTask): Promise<EoConsolidatedTask> {
    return this.list.acceptTask(this.list.selectTask(TaskId));
  }

  /**
   * A shuttle's stops at the depots are done as soon as it starts or ends, and only once, however often he tries. The
   * office may have put a customer's before or behind them, and a company's own type of stop can have their number.
   */
  async #workAtDepot(rideId: number, type: TaskTypesIdEx): Promise<void> {
    const isAtDepot = (stop: EoConsolidatedTask) => stop.isFakeTask() && stop.TaskTypeIdEx === type;
    const stop = this.#stopsOf(rideId).find(isAtDepot);
    if (stop && !stop.IsCompleted) await kvoUILib.Task.startAndCompleteTaskNow(await this.#take(stop));
  }

  DisplayRideNotes(rideId: number) {
    const content = this.list.Session.RidesList.byRideId(rideId)?.Notes;
    if (!content) return;
    kvoUILib.Notifications.showNotification({
      headerTitle: this.list.Txt.RideNotes,
      content,
      canClose: true,
    });
  }

  navigate(rideId: number, end: "AddressStart" | "AddressEnd") {
    const ride = this.list.Session.RidesList.byRideId(rideId);
    if (ride) void kvoUILib.Task.startNavigation(ride[end]);
  }
}

const confirmation = (headerTitle: string, content: string) =>
  kvoUILib.Notifications.askForConfirmation({ headerTitle, content });
