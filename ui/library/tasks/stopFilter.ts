import type { EoConsolidatedTask } from "../../../lib/library/tasks/EoConsolidatedTask";
import type { EoTask } from "../../../lib/library/tasks/EoTask";

/** The beginning of the label that a good without a barcode of its own gets; its id follows. */
const ownLabel = "zqg";

/** Whether the stop has to do with what the driver types or scans. */
export function concerns({ Tasks }: EoConsolidatedTask, filter: string): boolean {
  const wanted = filter.toLowerCase();
  const contain = (...texts: readonly unknown[]) =>
    texts.some((text) => text && String(text).toLowerCase().includes(wanted));
  const goodId = wanted.startsWith(ownLabel) ? Number.parseInt(wanted.slice(ownLabel.length), 10) : undefined;
  return Tasks.some(
    (task) =>
      contain(...textsOf(task)) ||
      task.Goods.Items.some(
        (good) =>
          good.GoodId === goodId ||
          contain(good.Notes, good.Contents) ||
          good.Barcode.trim().toLowerCase() === wanted,
      ),
  );
}

function textsOf({ Details }: EoTask): unknown[] {
  const { Address, Client, Instructions, OrderId, ReferenceOur, ReferenceYour, TaskId } = Details;
  const { City, Contact, Country, Name, Phone, PostalCode, Premise, Street } = Address;
  const place = [Contact, City, Name, Country, Phone, PostalCode, Premise, Street];
  return [
    ...place,
    Client.Name,
    Client.Phone,
    Instructions,
    ReferenceOur,
    ReferenceYour,
    TaskId,
    `${OrderId}`,
  ];
}
