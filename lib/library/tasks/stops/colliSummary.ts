/** Sums up goods in rows for the driver. */
import { sortCollection } from "../../../helpers/sorting";
import { isNullEmptyOrWhiteSpace } from "../../../helpers/strings";
import type { EoTaskGood } from "../records/EoTaskGood";
import { EoColliSummary } from "./EoColliSummary";

/** One row for each packing; the interface names the one with the empty text. */
export function sumByPacking(goods: readonly EoTaskGood[]): EoColliSummary[] {
  return sumBy(goods, ({ Packing }) => (isNullEmptyOrWhiteSpace(Packing) ? "" : Packing));
}

/** One row for each packing with its contents. */
export function sumByPackingAndContents(
  goods: readonly EoTaskGood[],
  unknownPacking = "(onbekende verpakking)",
): EoColliSummary[] {
  return sumBy(goods, ({ Packing, Contents }) => {
    const packing = isNullEmptyOrWhiteSpace(Packing) ? unknownPacking : Packing;
    return isNullEmptyOrWhiteSpace(Contents) ? packing : `${packing}, ${Contents}`;
  });
}

function sumBy(goods: readonly EoTaskGood[], textOf: (good: EoTaskGood) => string): EoColliSummary[] {
  const rows = new Map<string, EoColliSummary>();
  for (const good of goods) {
    const text = textOf(good);
    const row = rows.get(text) ?? EoColliSummary.new({ Packing: text, Parts: 0 });
    rows.set(text, row);
    row.Parts += good.Parts;
  }
  const sorted = [...rows.values()];
  sortCollection(sorted, (one, other) => one.Packing.toLowerCase() <= other.Packing.toLowerCase());
  return sorted;
}
