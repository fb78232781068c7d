import type { EoTaskAddress } from "../tasks/records/EoTaskAddress";
import type { EoPackageBalances } from "./EoPackageBalances";

/** What the balances need of a task. */
export interface TaskPlace {
  readonly TaskId: number;
  readonly Details: { readonly Address: EoTaskAddress };
}

/** Each answer writes all records, and a slow phone stands still for as long as that takes. */
const keptOfOthers = 1000;

/**
 * The stored records in their order, with what was received; new ones stand at the end. Of customers without a task on
 * the list only the newest stay.
 */
export function mergePackageBalances(
  stored: readonly EoPackageBalances[],
  received: readonly EoPackageBalances[],
  tasks: readonly TaskPlace[],
): EoPackageBalances[] {
  const merged = [...stored];
  const currentIds = new Set(tasks.map(({ TaskId }) => TaskId).filter((id) => id > 0));
  for (const balances of oncePerAddress(received, tasks)) {
    const known = merged.find((other) => haveSameOwner(other, balances));
    if (known) {
      const ids = new Set([...known.TaskIds, ...balances.TaskIds]);
      known.TaskIds = [...ids].filter((id) => currentIds.has(id));
      known.Balances = balances.Balances;
    } else merged.push(balances);
    (known ?? balances).MomentRefreshed = Date.now();
  }
  const others = merged.filter(({ TaskIds }) => !TaskIds.some((id) => currentIds.has(id)));
  const oldest = others.sort((a, b) => b.MomentRefreshed - a.MomentRefreshed).slice(keptOfOthers);
  const isOld = new Set(oldest);
  return merged.filter((balances) => !isOld.has(balances));
}

/** Several tasks may take place at one address, and each brings its balances. */
function oncePerAddress(received: readonly EoPackageBalances[], tasks: readonly TaskPlace[]) {
  const chosen: EoPackageBalances[] = [];
  for (const balances of received) {
    const taskId = balances.TaskIdForAddressBalancesLookup;
    const place = taskId ? tasks.find(({ TaskId }) => TaskId === taskId)?.Details.Address : undefined;
    if (place) balances.Address = place.clone();
    const isNew = !taskId || !chosen.some((other) => haveSameOwner(other, balances));
    // Without a client and an address they are nobody's.
    if (isNew && (balances.ClientId || !balances.Address.isEmpty())) chosen.push(balances);
  }
  return chosen;
}

function haveSameOwner(a: EoPackageBalances, b: EoPackageBalances): boolean {
  return a.ClientId || b.ClientId ? a.ClientId === b.ClientId : a.isOfAddress(b.Address);
}
