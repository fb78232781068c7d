import type { EoTask } from "../../../lib/library/tasks/records/EoTask";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { Row } from "./taskListView";

/** Whether something has to do with what the driver types or scans, written plainly. */
export type Search = (wanted: string) => boolean;

/** Letters that stand for others without being made of them and a sign. */
const plainLetters: Readonly<Record<string, string>> = { ł: "l", ı: "i", ø: "o", đ: "d", ß: "ss" };

/** As it is typed in a hurry: who looks for "lodz" finds Łódź. */
const plainly = (text: string): string =>
  text
    .toLowerCase()
    .normalize("NFD")
    .replace(/\p{M}/gu, "")
    .replace(/[łıøđß]/g, (letter) => plainLetters[letter] ?? letter);

/** The beginning of the label that a good without a barcode of its own gets; its id follows. */
const ownLabel = "zqg";

/**
 * Looks through the stop, and through the words that its row shows. What there is to find is put together at the first
 * letter and kept for the next ones: a driver with hundreds of stops sees the answer as he types.
 */
export function searchIn({ Tasks }: EoConsolidatedTask, words: string): Search {
  let texts: string | undefined;
  let barcodes: string | undefined;
  return (wanted) => {
    texts ??= plainly([words, ...Tasks.flatMap(textsOf)].join("\n"));
    if (texts.includes(wanted)) return true;
    barcodes ??= plainly(
      `\n${goodsOf(Tasks)
        .map(({ Barcode }) => Barcode.trim())
        .join("\n")}\n`,
    );
    return barcodes.includes(`\n${wanted}\n`) || (wanted.startsWith(ownLabel) && hasGood(Tasks, wanted));
  };
}

/** What the filter hides: the stops that have nothing to do with it, and the headings of rides that have no other. */
export function rowsWithout(rows: readonly Row[], filter: string): ReadonlySet<Row> {
  const wanted = plainly(filter);
  const stops = rows.filter((row) => row.type === "stop");
  const found = new Set(wanted ? stops.filter((row) => row.concerns(wanted)) : stops);
  const rides = new Set([...found].map(({ stop }) => stop.RideId));
  return new Set(
    rows.filter((row) =>
      row.type === "stop" ? !found.has(row) : row.type === "ride" && !rides.has(row.ride.RideId),
    ),
  );
}

const goodsOf = (tasks: readonly EoTask[]) => tasks.flatMap(({ Goods }) => Goods.Items);

function hasGood(tasks: readonly EoTask[], label: string): boolean {
  const id = Number.parseInt(label.slice(ownLabel.length), 10);
  return goodsOf(tasks).some(({ GoodId }) => GoodId === id);
}

function textsOf({ Details, Goods }: EoTask): unknown[] {
  const { Address, Client, Instructions, OrderId, ReferenceOur, ReferenceYour, TaskId } = Details;
  const { City, Contact, Country, Name, Phone, PostalCode, Premise, Street } = Address;
  return [
    ...[Contact, City, Name, Country, Phone, PostalCode, Premise, Street, Client.Name, Client.Phone],
    ...[Instructions, ReferenceOur, ReferenceYour, TaskId, OrderId],
    ...Goods.Items.flatMap(({ Notes, Contents }) => [Notes, Contents]),
  ];
}
