/** Where the driver stands with his stop, read from the session and the page that shows. */
import { canMakeAndSendBinaryPhotos } from "../../../../lib/helpers/platform";
import type { SessionController } from "../../../../lib/library/session/SessionController";
import { SessionOperationMode } from "../../../../lib/library/session/SessionOperationMode";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { kvoUILib } from "../../../kvoUILib";
import { UIPagesTask } from "../../../pages";
import type { Outlook } from "./nextStep";
import { type ITaskStateInfo, taskStateInfo } from "./taskStateInfo";

/** Null while the driver looks at no stop. */
export function readTaskStateInfo(session: SessionController): ITaskStateInfo | null {
  const { CompanySettings, ConsolidatedTasks, OperatorSettings, Pictures, ProblemStates, Traces } = session;
  const stop = ConsolidatedTasks.Current;
  if (!stop) return null;
  return taskStateInfo({
    stop,
    isStartedStop: ConsolidatedTasks.CurrentTaskIsCurrentStartedTask,
    currentPage: kvoUILib.CurrentPage,
    company: CompanySettings.Item,
    operator: OperatorSettings.Item,
    canTakePictures: canTakePictures(session),
    havePicture: Pictures.HasPicturesForTaskId(stop.TaskId),
    haveProblemStates: ProblemStates.HaveProblemStates,
    preparedScan: Traces.getPreparedScanInfo(),
    traceTypes: Traces.traceTypesOfScanned(stop.FirstTask),
  });
}

/** A page of the stop on which he works shows; the pictures page can be about all his pictures. */
export function isAtStartedStop({ ConsolidatedTasks }: SessionController): boolean {
  const { CurrentPage, PagePictures } = kvoUILib;
  const isOfStop =
    CurrentPage === "photos" ? !PagePictures.ShowingAllPictures : UIPagesTask.includes(CurrentPage);
  return isOfStop && ConsolidatedTasks.CurrentTaskIsCurrentStartedTask;
}

/** He may, and his device can. */
export const canTakePictures = ({ OperatorSettings }: SessionController) =>
  OperatorSettings.Item.CameraEnabled && canMakeAndSendBinaryPhotos();

/** He may look at the plan but not work. */
export const isReview = ({ OperationMode }: SessionController) =>
  OperationMode !== SessionOperationMode.Normal;

export const isOfOtherRide = ({ Rides }: SessionController, { RideId }: EoConsolidatedTask) =>
  RideId !== 0 && RideId !== Rides.currentRideId;

export function readOutlook(session: SessionController, stop: EoConsolidatedTask): Outlook {
  const { ConsolidatedTasks } = session;
  const { HideOldTasks } = kvoUILib.PageTasks;
  return {
    isPreview: isReview(session) || isOfOtherRide(session, stop),
    hasNextStop: ConsolidatedTasks.getNextUncompletedTask(stop, HideOldTasks) !== null,
    canStart: ConsolidatedTasks.canStartConsolidatedTask(stop.TaskId, true),
  };
}
