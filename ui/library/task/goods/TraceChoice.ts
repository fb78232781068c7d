import { kvoUILib } from "../../../kvoUILib";
import type { StopQuestions } from "../workflow/StopQuestions";
import type { ColliPage } from "./ColliPage";
import type { GoodsScanner } from "./GoodsScanner";
import type { SelectedGood } from "./goodsView";
import { getPreviousTraceTypeId } from "./scanRules";

/** Lets the driver say what else is the matter with a good, such as damage. */
export class TraceChoice {
  constructor(
    private readonly page: Pick<ColliPage, "Session" | "Task" | "Txt" | "canSetTraceTypes">,
    private readonly questions: StopQuestions,
    private readonly scanner: Pick<GoodsScanner, "choose" | "awaitNext">,
  ) {}

  async showAlternativeTraceDialog({ taskId, goodId }: SelectedGood): Promise<void> {
    const { CompanySettings, Traces, TraceTypes } = this.page.Session;
    const task = this.page.Task();
    const good = task?.subTaskByTaskId(taskId)?.Goods.findByGoodId(goodId);
    if (!this.page.canSetTraceTypes || !task || !good) return;
    const present = getPreviousTraceTypeId(good, Traces.getPreparedScanInfo());
    // Goods that go back to their sender keep that result.
    if (present > 0 && present === CompanySettings.Item.TraceTypeIdReturns) return;
    const { FirstTask } = task;
    const alternatives = Traces.giveTraceTypesForTask(FirstTask.Details, true, false, false);
    const hasAlternative = alternatives.some(({ TraceTypeId }) => TraceTypeId === present);
    const isAddedHere = goodId < 0;
    const usualId = isAddedHere
      ? Traces.giveTraceTypeIdUnknownForTask(FirstTask)
      : Traces.giveDefaultTraceTypeIdForTask(FirstTask);
    const question = kvoUILib.Notifications.showSelectList({
      containerCssId: "activityList",
      headerTitle: this.page.Txt.AlternativeScanDialogTitle,
      title: good.Barcode,
      // The usual result comes by a scan, but from another one it is the way back.
      collection: TraceTypes.Items.filter(
        (type) => alternatives.includes(type) || (hasAlternative && type.TraceTypeId === usualId),
      ),
      columnPropertyNames: ["Title"],
    });
    const chosen = await this.questions.ask(question);
    if (chosen) await this.scanner.choose(taskId, goodId, chosen.TraceTypeId);
    else this.scanner.awaitNext();
  }
}
