/*
 * Drives two rides from start to end through the interface and checks what the simulated back-end
 * holds afterwards. `#completeRide` starts the ride with a mileage, completes its stops one after
 * the other, ends it with a second mileage and waits until everything is sent. Only then does it
 * compare, first the two ride reports, then each task on the device with the server's copy.
 */
import { KVOError } from "../../lib/base/KVOError";
import { currentUnixTimestamp, isoDateToUnixTimestamp } from "../../lib/helpers/dates";
import { RideEventType } from "../../lib/library/rides/EoQVChangeOfRide";
import { Test, TestGroup } from "../../lib/selftest/runner/registration";
import { UITestGroupBase } from "./UITestGroupBase";

const waiting = 4;

/** With a space in it at which no line breaks. */
const receiverAt = (taskId: number) => `Tess\u00a0Zeepbel ${taskId}`;
const reference = "Ref. AASDJH12";
const remarks = "No special conditions to report";

@TestGroup
export class RideTests extends UITestGroupBase {
  constructor() {
    super("Rides", "Integration tests for rides", false);
  }

  @Test({
    Name: "Completion of rides",
    Description: "Tests ride #1 by completing the tasks and checking the server data",
    MaxDurationMs: 120_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(true, true),
  })
  async CompletionOfRide1() {
    await this.answerActivityStartupQuestions(true, waiting);
    await this.#completeRide(1, [1, 2, 3, 4, 5], [100_000, 100_200]);
  }

  @Test({
    Name: "Completion of rides",
    Description: "Tests ride #2 by completing the tasks and checking the server data",
    MaxDurationMs: 120_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(false, false),
  })
  async CompletionOfRide2() {
    // Answers no startup questions, so it relies on a session in which they have been dealt with.
    // Its mileage begins at 100250, above the 100200 at which the first ride ended.
    await this.#completeRide(2, [12, 13, 14, 15, 16], [100_250, 100_400]);
  }

  async #completeRide(rideId: number, taskIds: number[], mileages: [start: number, end: number]) {
    await this.showPage("tasks");
    const start = await this.#tapAndTellMileage(`.startRideButton[data-ride-id="${rideId}"]`, mileages[0]);
    for (const taskId of taskIds) await this.#completeStop(taskId);
    const end = await this.#tapAndTellMileage(".endRideButton", mileages[1]);
    // `true` makes it wait for unsent data first; otherwise the check could pass before the end of
    // the ride is queued.
    await this.untilAllDataIsSent(true);
    await this.takeScreenshot();
    this.#expectReports(rideId, mileages, [start, end]);
    for (const taskId of taskIds) this.#expectCompleted(taskId);
  }

  /** The ride starts or ends with his answer to the first question. */
  async #tapAndTellMileage(rideButton: string, mileage: number): Promise<number> {
    await this.tap(rideButton);
    // Taken before the dialog is confirmed, so the time spent on entering the mileage counts
    // towards the tolerance in `#expectReports`.
    const moment = currentUnixTimestamp();
    await this.confirm();
    const { EnterMileageHeaderTitle, EnterMileageTitle } = this.Txt.RideController;
    await this.answerInputNotificationQuery(`${mileage}`, EnterMileageHeaderTitle, EnterMileageTitle);
    return moment;
  }

  async #completeStop(taskId: number) {
    await this.selectTaskListTask(taskId);
    // The first tap leads from the details to the form, the second one below from the form to the
    // question about problems.
    await this.clickTaskNextButton();
    await this.untilPageBecomesActive("taskForm");
    await this.enterTaskFormName(receiverAt(taskId));
    await this.enterTaskFormReferenceOur(reference);
    await this.enterTaskFormComment(remarks);
    await this.takeScreenshot();
    await this.clickTaskNextButton();
    await this.answerTaskProblemStateQuestion();
    await this.untilPageBecomesActive("tasks");
  }

  #expectReports(rideId: number, mileages: number[], moments: number[]) {
    // Reports of other rides stay out, and `toEqual` then demands exactly two, the start before
    // the end.
    const reports = this.ServerData.ChangeOfRides.filter(({ RideId }) => RideId === rideId);
    const driver = this.Session.User.CurrentUserOperatorId;
    this.expect(reports.map((report) => [report.EventType, report.MileageKms, report.OperatorId])).toEqual([
      [RideEventType.StartOfRide, mileages[0], driver],
      [RideEventType.EndOfRide, mileages[1], driver],
    ]);
    for (const [i, { Moment }] of reports.entries()) {
      this.expect(Math.abs(isoDateToUnixTimestamp(Moment) - (moments[i] ?? 0))).isLessThen(5000);
    }
  }

  /** The company has all that the driver has entered. */
  #expectCompleted(taskId: number) {
    const task = this.Session.Tasks.byTaskId(taskId);
    const received = this.ServerData.lookupTask(taskId);
    if (!task?.IsCompleted || !received) throw new KVOError(`Task ${taskId} is not completed`);
    const { Name, Comment } = received.Completion;
    this.expect([Name, received.ReferenceOur, Comment]).toEqual([receiverAt(taskId), reference, remarks]);
    // Clones, because the next lines make two fields alike just for the comparison: the sequence
    // is taken from the server, the position from the device.
    const [onDevice, onServer] = [task.Details.clone(), received.clone()];
    // The server counts its versions, and keeps the place elsewhere.
    onDevice.Sequence = onServer.Sequence;
    onServer.Completion.Position = onDevice.Completion.Position;
    this.expect(onServer).toEqual(onDevice);
    const sinceEnd = currentUnixTimestamp() - isoDateToUnixTimestamp(onDevice.Completion.DateTimeEnd);
    this.expect(sinceEnd).isLessThen(120_000);
  }
}
