import type { EoTaskGood } from "./EoTaskGood";

/** What the packaging of goods adds up to for one packing. */
export interface SummedPackageTransaction {
  packingId: number;
  in: number;
  out: number;
}

/** The sums over the goods' own packaging, by packing id; a packing that comes and goes evenly is left out. */
export function SumPackageTransactions(goods: readonly EoTaskGood[]): SummedPackageTransaction[] {
  const sums = new Map<number, SummedPackageTransaction>();
  for (const { PackingId, TransferIn, TransferOut } of goods.flatMap(
    (good) => good.PackageTransactions.Items,
  )) {
    const sum = sums.get(PackingId) ?? { packingId: PackingId, in: 0, out: 0 };
    sums.set(PackingId, sum);
    sum.in += TransferIn;
    sum.out += TransferOut;
  }
  return [...sums.values()]
    .filter((sum) => sum.in !== sum.out)
    .sort((one, other) => one.packingId - other.packingId);
}
