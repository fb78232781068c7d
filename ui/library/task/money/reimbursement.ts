/** What a stop costs the customer, or what he gets back: to the cent, so that the rows add up to the total. */
import type { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { fillText } from "../../../helpers/fillText";

/** Packings of one kind that are handed over or, with a total below 0, taken back. */
export interface PackingInfo {
  readonly description: string;
  readonly count: number;
  /** The deposit on each. */
  readonly itemAmount: number;
  readonly totalAmount: number;
}

export interface OrderMoney {
  readonly orderId: number;
  readonly cashOnDelivery: number;
  readonly packings: readonly PackingInfo[];
}

interface Wordings {
  readonly DeliverTaskTitle: string;
  readonly PickupTaskTitle: string;
}

type PaidTask = Pick<EoTask, "PackageTransactions"> & {
  readonly Details: Pick<EoTask["Details"], "CashOnDelivery" | "OrderId">;
};

export function reimbursementOf(
  tasks: readonly PaidTask[],
  packingOf: (packingId: number) => EoPacking | undefined,
  texts: Wordings,
) {
  const orders = tasks.map((task) => ({
    orderId: task.Details.OrderId,
    cashOnDelivery: toCent(task.Details.CashOnDelivery),
    packings: getTaskPackingInfoList(task, packingOf, texts),
  }));
  const amounts = orders.flatMap(({ cashOnDelivery, packings }) => [
    cashOnDelivery,
    ...packings.map(({ totalAmount }) => totalAmount),
  ]);
  return {
    /** Those that have anything to show. */
    orders: orders.filter(({ cashOnDelivery, packings }) => cashOnDelivery > 0 || packings.length > 0),
    /** What the driver gets; below 0 what he pays. */
    total: toCent(amounts.reduce((sum, amount) => sum + amount, 0)),
  };
}

const toCent = (amount: number) => Math.round(amount * 100) / 100;

/** Only what has a deposit, in the order of the descriptions. */
export function getTaskPackingInfoList(
  { PackageTransactions }: PaidTask,
  packingOf: (packingId: number) => EoPacking | undefined,
  { DeliverTaskTitle, PickupTaskTitle }: Wordings,
): PackingInfo[] {
  return PackageTransactions.Items.flatMap(({ PackingId, TransferIn, TransferOut }) => {
    const { Amount = 0, Name = "" } = packingOf(PackingId) ?? {};
    const row = (text: string, count: number, sign: 1 | -1) => ({
      description: fillText(text, [Name]),
      count,
      itemAmount: Amount,
      totalAmount: sign * toCent(Amount * count),
    });
    return Amount > 0 ? [row(DeliverTaskTitle, TransferOut, 1), row(PickupTaskTitle, TransferIn, -1)] : [];
  })
    .filter(({ count }) => count > 0)
    .sort(
      (one, other) =>
        Number(one.description > other.description) - Number(one.description < other.description),
    );
}
