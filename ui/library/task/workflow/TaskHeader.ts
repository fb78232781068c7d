/*
 * Lays out the menu and buttons around the pages of a stop and decides what the next-step button
 * does. update() gathers the state of page and stop, draws the menu and passes that state to
 * updateNextStep(), which stores its decision for a later tap. The rules are functions in
 * nextStep, one for a stop being worked on and one for the other cases, while the position in the
 * flow is kept here between calls. A tap carries out the stored decision, whereas gotoNext() and
 * gotoNextTaskHandlingPage() decide afresh. The actions are handed in by step name, so this class
 * needn't know how a page opens.
 */
import { isAndroid, isNativeShell } from "../../../../lib/helpers/platform";
import { $ } from "../../../helpers/elements";
import { endPress } from "../../../helpers/gestures";
import { kvoUILib } from "../../../kvoUILib";
import { askToLeaveGoods, tellUnscannedGoods } from "../goods/leavingGoods";
import type { TaskController } from "../TaskController";
import { layOutMenu, orderOfPages } from "./menuLayout";
import {
  canGoOn,
  determineActionStarted,
  determineActionsNotStarted,
  type NextStep,
  offersProblem,
  type Step,
  type StepOfFlow,
} from "./nextStep";
import type { StopQuestions } from "./StopQuestions";
import { canTakePictures, isOfOtherRide, isReview, readOutlook } from "./stopReader";
import * as menus from "./taskMenus";
import type { ITaskStateInfo } from "./taskStateInfo";

type Workflow = Pick<
  TaskController,
  "Session" | "Txt" | "TxtAll" | "collectTaskStateInfo" | "getTaskTypeText" | "inBackground"
>;

/**
 * The satisfies clause makes a Step without a caption a compile error, and as const keeps the
 * literal keys with which #captionOf indexes Txt.
 */
const captions = {
  taskDetails: "TaskHeaderCaptionTaskDetails",
  taskForm: "TaskHeaderCaptionTaskForm",
  signature: "TaskHeaderCaptionSignature",
  colli: "TaskHeaderCaptionColli",
  photos: "TaskHeaderCaptionPictures",
  packaging: "TaskHeaderCaptionPackaging",
  finish: "TaskHeaderCaptionCompleteTask",
  accept: "TaskHeaderCaptionAcceptTask",
  start: "TaskHeaderCaptionStartTask",
  change: "TaskHeaderCaptionChangeTask",
  nextStop: "TaskHeaderCaptionNextTask",
  taskList: "TaskHeaderCaptionTaskList",
} as const satisfies Record<Step, string>;

/** The buttons above and below each page of a stop: the ways to the others, and the one next step. */
export class TaskHeader {
  /**
   * Null until the first update that finds a stop; until then a tap on the button does nothing.
   */
  #next: NextStep | null = null;
  /**
   * Goes into determineActionStarted and is replaced by the index that it returns.
   */
  #flowIndex = 0;

  constructor(
    private readonly task: Workflow,
    private readonly questions: StopQuestions,
    private readonly actions: Readonly<Record<Step, () => unknown>>,
  ) {}

  /**
   * Listens on the app element and looks up from the target, so a touch on something inside the
   * button counts as well.
   */
  listen() {
    const isNext = ({ target }: Event) => (target as Element).closest(".btnTaskNext") !== null;
    $(".app")
      .on("vtap", (tap) => {
        if (isNext(tap)) this.#act(this.#next);
      })
      .on("pointerdown", (touch) => {
        // Only the primary pointer with its main button acts this early, and only when the step
        // opens the form. Other steps wait for the vtap above.
        if (!touch.isPrimary || touch.button !== 0 || !isNext(touch) || !this.#beginsTyping) return;
        endPress();
        this.#act(this.#next);
      });
  }

  /** There the keyboard comes up only for what the driver touches, not for what follows later. */
  get #beginsTyping(): boolean {
    // False only in the native shell on Android; a browser on Android still needs the touch.
    const needsTouch = !isNativeShell() || !isAndroid();
    // With unscanned goods the step refuses or asks first, so no field would be ready for typing.
    return needsTouch && this.#next?.does === "taskForm" && !this.#next.unscannedGoods;
  }

  /** The driver begins a stop, or is done with it. */
  forgetFlow() {
    // Without this reset the next stop would begin at the position that the last one had reached.
    this.#flowIndex = 0;
  }

  /** Shows what the page and the stop need now. */
  update(canSignFreightNote: boolean) {
    const { Session } = this.task;
    const page = kvoUILib.CurrentPage;
    const needs = {
      page,
      info: this.task.collectTaskStateInfo(),
      tracksGoods: this.#tracksGoods,
      canTakePictures: canTakePictures(Session),
      canRecordPackaging: Session.OperatorSettings.Item.PackagingEnabled,
      canSignFreightNote,
      showsAllPictures: page === "photos" && kvoUILib.PagePictures.ShowingAllPictures,
    };
    menus.showMenu(layOutMenu(needs));
    // Without a stop the menu is still drawn, as not started and with 0 goods; only the ordering
    // of the page buttons is skipped.
    menus.markStarted(needs.info?.isStarted === true);
    menus.showGoodsCount(needs.info?.consolidatedTask.totalNumberOfGoods() ?? 0);
    if (needs.info) menus.orderPageButtons(orderOfPages(needs));
    this.updateNextStep(needs.info);
  }

  updateNextStep(info = this.task.collectTaskStateInfo()) {
    if (!info) return;
    const before = this.#next?.does;
    const next = this.#decide(info);
    this.#next = next;
    // Guards the button only when its action changes under the driver's finger, for example from
    // photos to finish. The first decision has no predecessor and needs no guard.
    if (before && before !== next.does) menus.guardNextButton();
    // The caption follows says while a tap follows does, so the two may name different steps.
    menus.showNextButton(this.#captionOf(next.says, info), canGoOn(next));
    menus.showProblemButton(this.#isWork(info) && offersProblem(info));
    menus.showWarning(this.#warning(info));
  }

  /** Does at once what the button would do, but leaves the end of the stop to the driver. */
  gotoNext() {
    const info = this.task.collectTaskStateInfo();
    const next = info && this.#decide(info);
    // Without a stop next is empty; that passes this test, and #act ignores it.
    if (next?.does !== "finish") this.#act(next);
  }

  /** Leads the driver on in the stop that he has just begun or taken up again, and never ends it by that. */
  gotoNextTaskHandlingPage() {
    const info = this.task.collectTaskStateInfo();
    // Skips #decide on purpose: on the details page that would treat even a started stop as not
    // being worked on.
    const next = info && this.#decideStarted(info);
    // A finish step leads to the form instead. With unscanned goods he stays where he is, and no
    // message appears.
    if (next?.does && !next.unscannedGoods) this.actions[next.does === "finish" ? "taskForm" : next.does]();
  }

  /** Nothing is left to do or to ask. */
  get isFinishNext(): boolean {
    // Reads the stored decision, so it is as current as the last updateNextStep().
    return this.#next?.does === "finish" && !this.#next.unscannedGoods;
  }

  get #tracksGoods(): boolean {
    return this.task.Session.CompanySettings.Item.RegistrationModuleTrackingEnabled;
  }

  #isWork({ currentPage, isStarted }: ITaskStateInfo): boolean {
    // A started stop doesn't count as work on its details page or in review; there #decide uses
    // the rules for stops not started.
    return isStarted && currentPage !== "taskDetails" && !isReview(this.task.Session);
  }

  #decide(info: ITaskStateInfo): NextStep {
    if (this.#isWork(info)) return this.#decideStarted(info);
    return determineActionsNotStarted(info, readOutlook(this.task.Session, info.consolidatedTask));
  }

  #decideStarted(info: ITaskStateInfo): StepOfFlow {
    const next = determineActionStarted({
      info,
      tracksGoods: this.#tracksGoods,
      canTakePictures: canTakePictures(this.task.Session),
      flowIndex: this.#flowIndex,
    });
    // Deciding therefore changes state: a later call starts from the index stored here.
    this.#flowIndex = next.flowIndex;
    return next;
  }

  #captionOf(step: Step, { task }: ITaskStateInfo): string {
    const caption = this.task.Txt[captions[step]];
    return step === "start" ? `${caption} (${this.task.getTaskTypeText(task)})` : caption;
  }

  /** Why the driver can't begin here. */
  #warning({ currentPage, consolidatedTask }: ITaskStateInfo): string {
    const { Session, TxtAll } = this.task;
    const texts = TxtAll.controllers.TaskDetailsPage;
    if (currentPage !== "taskDetails" || isReview(Session)) return "";
    // The ride is checked before the order of stops, so a stop of another ride never gets the text
    // about other tasks first.
    if (isOfOtherRide(Session, consolidatedTask)) {
      return Session.Rides.Started ? texts.TaskIsNotPartOfCurrentRide : texts.StartRideBeforeStartingTask;
    }
    const { canStart } = readOutlook(Session, consolidatedTask);
    // A stop that isn't accepted yet gets no warning, even when it can't start.
    return consolidatedTask.IsAccepted && !canStart ? texts.OtherTasksFirst : "";
  }

  #act(next: NextStep | null) {
    // Unscanned goods take precedence over does, so a step that names a page still doesn't open it
    // before they are dealt with.
    if (next?.unscannedGoods === "refuse") tellUnscannedGoods(this.task);
    else if (next?.unscannedGoods === "ask") void this.#leaveGoods();
    else if (next?.does) this.actions[next.does]();
  }

  async #leaveGoods() {
    const leaves = await askToLeaveGoods(this.task, this.questions);
    // The stop may have changed while the question was open, so the step is decided again from
    // fresh state rather than taken from before the answer.
    const info = leaves && this.task.collectTaskStateInfo();
    if (info) this.#act(this.#decide(info));
  }
}
