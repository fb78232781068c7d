/** Which goods of a stop show on the goods page, and as what. */
import { EoTraceType } from "../../../../lib/library/lookupTables/EoTraceType";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { ScannedBarcodeResult } from "../../../../lib/library/traces/ScannedBarcodeResult";
import { type ColliScanResult, doesGoodAlreadyHaveTrace } from "./scanRules";

/** With more goods to scan than these, the page shows only the one that was scanned last. */
export const maxListViewItemCount = 30;

/** The good that the driver has before him. */
export interface SelectedGood {
  readonly taskId: number;
  readonly goodId: number;
  readonly mark?: ColliScanResult;
}

export interface GoodsFacts {
  readonly stop: EoConsolidatedTask;
  /** All results that the company has, and those that count at this stop. */
  readonly traceTypes: readonly EoTraceType[];
  readonly availableTraceTypes: readonly EoTraceType[];
  /** The last scan, as long as its result can still be changed. */
  readonly preparedScan: ScannedBarcodeResult | null;
  readonly numberOfItemsScanned: number;
  readonly selected: SelectedGood | null;
  /** Scanned a moment ago: the driver still looks for them where they were. */
  readonly justScanned: ReadonlySet<number>;
  readonly hidesScanned: boolean;
  readonly hidesLongList: boolean;
}

export interface GoodRow {
  readonly good: EoTaskGood;
  readonly task: EoTask;
  /** Nothing where the good was never scanned, or where the company gives scans no results. */
  readonly traceType: EoTraceType | undefined;
  readonly isScanned: boolean;
  readonly selected: SelectedGood | undefined;
}

export interface OrderOfGoods {
  readonly task: EoTask;
  readonly rows: readonly GoodRow[];
}

export const unscannedGoodsAboveMax = ({ stop, numberOfItemsScanned }: GoodsFacts) =>
  stop.totalNumberOfGoods() - numberOfItemsScanned > maxListViewItemCount;

/** One good at a time shows, and before the first scan none. */
export const isSingleGoodView = (facts: GoodsFacts) => facts.hidesLongList && unscannedGoodsAboveMax(facts);

/** The goods that show, under their orders. An order of which none shows is left out. */
export function ordersOfGoods(facts: GoodsFacts): OrderOfGoods[] {
  const isSingle = isSingleGoodView(facts);
  const shows = (row: GoodRow) => row.selected !== undefined || !(isSingle || isFiltered(row, facts));
  return facts.stop.Tasks.map((task) => ({
    task,
    rows: task.Goods.Items.map((good) => rowOf(task, good, facts)).filter(shows),
  })).filter(({ rows }) => rows.length > 0);
}

const isFiltered = ({ good, isScanned }: GoodRow, { hidesScanned, justScanned }: GoodsFacts) =>
  hidesScanned && isScanned && !justScanned.has(good.GoodId);

function rowOf(task: EoTask, good: EoTaskGood, facts: GoodsFacts): GoodRow {
  const { availableTraceTypes, preparedScan, selected, stop, traceTypes } = facts;
  const isPrepared = preparedScan?.GoodId === good.GoodId && preparedScan.TraceTypeId > 0;
  const traceType = isPrepared
    ? traceTypes.find((type) => type.TraceTypeId === preparedScan.TraceTypeId)
    : TraceTypeForGood(good, traceTypes);
  return {
    good,
    task,
    traceType,
    isScanned:
      traceType && availableTraceTypes.length
        ? doesGoodAlreadyHaveTrace(traceType, availableTraceTypes)
        : isPrepared || stop.hasScanned(good.GoodId),
    selected: selected?.goodId === good.GoodId && selected.taskId === task.TaskId ? selected : undefined,
  };
}

/** By what the good looks like where the office no longer lists its result. */
export function TraceTypeForGood(
  { TraceColor, TracePercentage, TraceTypeId }: EoTaskGood,
  traceTypes: readonly EoTraceType[],
): EoTraceType | undefined {
  const listed =
    traceTypes.find((type) => type.TraceTypeId === TraceTypeId) ??
    traceTypes.find((type) => type.Color === TraceColor && type.Percentage === TracePercentage);
  if (listed || !(TraceColor || TracePercentage)) return listed;
  return EoTraceType.new({
    TraceTypeId: 0,
    Description: "",
    Percentage: TracePercentage ?? 0,
    Color: TraceColor ?? 0,
  });
}

/** Its six digits, as a style sheet has them. */
export const ConvertColor = (color: number) => (color & 0xffffff).toString(16).padStart(6, "0");
