import type { Logger } from "../../../../lib/base/ILogging";
import { KVOError } from "../../../../lib/base/KVOError";
import { EoProblemState } from "../../../../lib/library/lookupTables/EoProblemState";
import { AskForProblemStatusOption } from "../../../../lib/library/session/companySettings/options";
import { kvoUILib } from "../../../kvoUILib";
import type { NotificationSelectListDefinition } from "../../notification/NotificationSelectListDefinition";
import type { TaskController } from "../TaskController";
import type { StopQuestions } from "./StopQuestions";

/** What the office gets when nobody was asked. */
const notAsked = -1;
const successful = 0;

interface OpenList {
  readonly dialog: NotificationSelectListDefinition<EoProblemState>;
  readonly mustBeProblem: boolean;
  isDropped: boolean;
}

/** Asks how the stop went, where the company wants to know it or something has gone wrong. */
export class ProblemStateQuestion {
  #open?: OpenList;

  constructor(
    private readonly task: Logger & Pick<TaskController, "Session" | "Txt" | "whenSettingsChange">,
    private readonly questions: StopQuestions,
  ) {}

  /** The company may change its list and its mind while the driver reads. */
  follow() {
    this.task.Session.ProblemStates.OnChanged.subscribeToEvent(this.task, () => {
      if (this.#open) Object.assign(this.#open.dialog.options, this.#choice(this.#open.mustBeProblem));
    });
    this.task.whenSettingsChange(["AskForProblemstatus"], () => {
      if (!this.#open || this.#open.mustBeProblem || this.#isAsked) return;
      this.#open.isDropped = true;
      this.#open.dialog.cancel();
    });
  }

  /** The id of the driver's choice. Fails when he goes back. */
  async determineProblemState(mustBeProblem: boolean): Promise<number> {
    if (!mustBeProblem && !this.#isWanted) return notAsked;
    const open = { dialog: this.#show(mustBeProblem), mustBeProblem, isDropped: false };
    this.#open = open;
    try {
      const chosen = await this.questions.ask(open.dialog);
      if (chosen) return chosen.Id;
    } catch (error) {
      if (open.isDropped) return notAsked;
      throw error;
    } finally {
      this.#open = undefined;
    }
    throw new KVOError("Cancelled", true);
  }

  get #isAsked(): boolean {
    return this.task.Session.CompanySettings.Item.AskForProblemstatus === AskForProblemStatusOption.Ask;
  }

  get #isWanted(): boolean {
    const { ConsolidatedTasks, ProblemStates } = this.task.Session;
    return this.#isAsked && ProblemStates.HaveProblemStates && !ConsolidatedTasks.Current?.isSimpleTask();
  }

  #show(mustBeProblem: boolean) {
    const { Txt } = this.task;
    return kvoUILib.Notifications.showSelectList({
      containerCssId: `problemStateSelection${mustBeProblem ? " NoSuccess" : ""}`,
      headerTitle: Txt.ChooseProblemStateCaption,
      ...this.#choice(mustBeProblem),
      columnPropertyNames: ["Name"],
      cancelCaption: Txt.ChooseProblemStateCancel,
      OKCaption: Txt.ChooseProblemStateOK,
    });
  }

  /** Where there is nothing to choose, only the office can help the driver on: its new list shows at once. */
  #choice(mustBeProblem: boolean) {
    const { Session, Txt } = this.task;
    const { ConsolidatedTasks, ProblemStates } = Session;
    const success = EoProblemState.new({ Id: successful, Name: Txt.ProblemStateSuccessfulCaption });
    const all = mustBeProblem ? ProblemStates.Items : [success, ...ProblemStates.Items];
    const disallowed = ConsolidatedTasks.Current?.DisallowedProblemStateIds ?? [];
    const collection = all.filter(({ Id }) => !disallowed.includes(Id));
    return { collection, title: collection.length ? Txt.ChooseProblemStateTitle : Txt.NoProblemStateTitle };
  }
}
