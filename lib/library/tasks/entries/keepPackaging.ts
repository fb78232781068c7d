/**
 * Where the company counts packaging by address, each order of a stop holds a part of what the driver has counted there.
 * What has changed hands stays the same when the office withdraws one of the orders, or moves it to another address.
 */

import { change } from "../../../helpers/make";
import { sameContent } from "../../../helpers/sameContent";
import type { EoCompanySettings } from "../../session/companySettings/EoCompanySettings";
import type { EoTask } from "../records/EoTask";
import type { Stop } from "./stopHeir";
import { isWorkedOn } from "./workingCopy";

export type PackagingCount = Pick<
  EoCompanySettings,
  "AddressPackageBalancesEnabled" | "PackageBalancesEnabled"
>;

export const countsByAddress = (settings: PackagingCount) =>
  settings.AddressPackageBalancesEnabled && !settings.PackageBalancesEnabled;

/** Gives the parts of orders that have left the driver's stop to the one with which it goes on. Answers what has changed. */
export function keepPackaging(
  former: readonly Stop[],
  stops: readonly Stop[],
  heir: EoTask | undefined,
): EoTask[] {
  if (!heir || !isWorkedOn(heir)) return [];
  const [before = [], now = []] = [former, stops].map(
    (all) => all.find(({ Tasks }) => Tasks.includes(heir))?.Tasks,
  );
  const left = before.filter((task) => !now.includes(task) && hasCounted(task));
  for (const task of left) passOn(task, heir);
  return left.length ? [heir, ...left] : [];
}

/** What is only planned goes with the order. */
const hasCounted = (task: EoTask) =>
  isWorkedOn(task) && !sameContent(task.Storage.PackageTransactions, task.Details.PackageTransactions);

/** Nothing stays with the order: when the office gives it back, the sum is still that of the driver. */
function passOn(from: EoTask, to: EoTask) {
  const heirs = to.Storage.PackageTransactions.Items;
  for (const part of from.Storage.PackageTransactions.Items) {
    // What belongs to a good goes with it.
    if (part.GoodId) continue;
    const own = heirs.find(({ GoodId, PackingId }) => !GoodId && PackingId === part.PackingId);
    if (own) {
      own.TransferIn += part.TransferIn;
      own.TransferOut += part.TransferOut;
    } else heirs.push(part.clone());
    change(part, { TransferIn: 0, TransferOut: 0 });
  }
}
