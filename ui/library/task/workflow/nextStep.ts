/** What the one button for the next step offers: decided from where the driver is and what his stop still lacks. */
import { hasFlow, PAGES, RELEVANT_PAGES, readFlow, taskPages } from "./taskFlow";
import type { ITaskStateInfo } from "./taskStateInfo";

/** All that can come next. */
export type Step =
  | "taskDetails"
  | "taskForm"
  | "signature"
  | "colli"
  | "photos"
  | "packaging"
  | "finish"
  | "accept"
  | "start"
  | "change"
  | "nextStop"
  | "taskList";

export interface NextStep {
  /** What the button says. */
  readonly says: Step;
  /** What it does; null while the driver has something else to do first. */
  readonly does: Step | null;
  /** The goods page can't be left before all goods are scanned, or only when the driver says so. */
  readonly unscannedGoods?: "refuse" | "ask";
}

/** Whether a tap on the button does anything. */
export const canGoOn = ({ does, unscannedGoods }: NextStep) => does !== null || unscannedGoods !== undefined;

export interface StepOfFlow extends NextStep {
  readonly flowIndex: number;
}

/** The state of a stop, and what else counts for the next step there. */
export interface Situation {
  readonly info: ITaskStateInfo;
  readonly tracksGoods: boolean;
  readonly canTakePictures: boolean;
  /** Where in the stop's flow the driver goes on. */
  readonly flowIndex: number;
}

const offer = (step: Step): NextStep => ({ says: step, does: step });
const blocked = (step: Step): NextStep => ({ says: step, does: null });

const stepOfPage: Readonly<Record<PAGES, Step>> = {
  [PAGES.UNKNOWN]: "taskDetails",
  [PAGES.TASKFORM]: "taskForm",
  [PAGES.SIGNATURE]: "signature",
  [PAGES.COLLI]: "colli",
  [PAGES.PHOTOS]: "photos",
  [PAGES.PACKAGING]: "packaging",
  [PAGES.DONE]: "finish",
};

// A stop on which the driver doesn't work now

export interface Outlook {
  /** He may only look: at the whole plan, or at a stop of a ride that isn't his now. */
  readonly isPreview: boolean;
  readonly hasNextStop: boolean;
  readonly canStart: boolean;
}

export function determineActionsNotStarted(
  { task }: Pick<ITaskStateInfo, "task">,
  { isPreview, hasNextStop, canStart }: Outlook,
): NextStep {
  if (isPreview) return offer(hasNextStop ? "nextStop" : "taskList");
  if (!task.IsAccepted) return offer("accept");
  if (!canStart) return blocked("start");
  return offer(task.IsCompleted ? "change" : "start");
}

// The stop on which he works

export function determineActionStarted(situation: Situation): StepOfFlow {
  const { info, tracksGoods } = situation;
  const next = hasFlow(info.task.Details.Flow)
    ? determineActionsStartedWithFlow(situation)
    : { ...determineActionsStartedWithoutFlow(info, tracksGoods), flowIndex: situation.flowIndex };
  if (info.currentPage !== "colli" || !tracksGoods) return next;
  if (info.missingScans) return { ...next, says: "colli", unscannedGoods: "refuse" };
  return warnsOfScans(info) ? { ...next, unscannedGoods: "ask" } : next;
}

const warnsOfScans = ({ scanWarning, haveScans }: ITaskStateInfo) => scanWarning && !haveScans;

/** The office wants the pages in this order, and whatever is mandatory before the end. */
function determineActionsStartedWithFlow(situation: Situation): StepOfFlow {
  const { info, tracksGoods } = situation;
  const flow = workingFlow(info, tracksGoods);
  const here = taskPages.indexOf(info.currentPage);
  const flowIndex = giveNextTaskFlowPageIndex(flow, {
    ...situation,
    flowIndex: info.currentPage === "taskDetails" ? 0 : Math.max(situation.flowIndex, flow.indexOf(here) + 1),
  });
  const following = flow[flowIndex] ?? PAGES.DONE;
  const obligated = giveNextObligatedTaskFlowPageIndex(flow, info, tracksGoods);
  const isObligatedFirst =
    obligated !== PAGES.UNKNOWN &&
    (following === PAGES.DONE || flow.indexOf(obligated) < flow.indexOf(following));
  const next = isObligatedFirst ? obligated : following;
  // The button names what follows once the driver has done here what he must.
  const step = next === here ? blocked(stepOfPage[following]) : offer(stepOfPage[next]);
  return { ...step, flowIndex };
}

function workingFlow(info: ITaskStateInfo, tracksGoods: boolean): PAGES[] {
  const flow = readFlow(info.task.Details.Flow, tracksGoods);
  const needsGoods = tracksGoods && warnsOfScans(info) && !flow.includes(PAGES.COLLI);
  return needsGoods ? [...flow, PAGES.COLLI] : flow;
}

/** Where the flow goes on. A page on which there is nothing to do is passed, and isn't offered again. */
export function giveNextTaskFlowPageIndex(
  flow: readonly PAGES[],
  { info, canTakePictures, flowIndex }: Situation,
): number {
  const isNeedless = (page: PAGES) =>
    (page === PAGES.PHOTOS && !canTakePictures) || (page === PAGES.COLLI && info.haveScans);
  const next = flow.findIndex((page, i) => i >= flowIndex && !isNeedless(page));
  return next < 0 ? Math.max(flowIndex, flow.length) : next;
}

/** The first page on which something mandatory is missing, those of the flow before all others. */
export function giveNextObligatedTaskFlowPageIndex(
  flow: readonly PAGES[],
  info: ITaskStateInfo,
  tracksGoods: boolean,
): PAGES {
  const isObligated: Partial<Record<PAGES, boolean>> = {
    [PAGES.TASKFORM]: info.missingName,
    [PAGES.SIGNATURE]: info.missingSignature,
    [PAGES.COLLI]: tracksGoods && (warnsOfScans(info) || info.missingScans),
    [PAGES.PHOTOS]: info.missingPicture,
  };
  return [...flow, ...RELEVANT_PAGES].find((page) => isObligated[page]) ?? PAGES.UNKNOWN;
}

function determineActionsStartedWithoutFlow(info: ITaskStateInfo, tracksGoods: boolean): NextStep {
  const missing = determineMissingActions(info, tracksGoods);
  // From here the driver begins, and never with a picture.
  if (info.currentPage === "taskDetails" && (!missing || missing === "photos")) return offer("taskForm");
  if (!missing) return offer("finish");
  return missing === info.currentPage ? blocked(missing) : offer(missing);
}

/** The page on which the driver has to do something before he can finish. */
function determineMissingActions(info: ITaskStateInfo, tracksGoods: boolean): Step | undefined {
  if (info.missingPicture) return "photos";
  if (info.missingScans) return "colli";
  if (info.missingName) return "taskForm";
  if (info.missingSignature) return "signature";
  return tracksGoods && warnsOfScans(info) && info.currentPage !== "colli" ? "colli" : undefined;
}

/** Whether the driver can end the stop with a problem from this page. */
export const offersProblem = ({ consolidatedTask: stop, currentPage }: ITaskStateInfo) =>
  !stop.isSimpleTask() && !stop.isFakeTask() && currentPage !== "signature" && currentPage !== "photos";
