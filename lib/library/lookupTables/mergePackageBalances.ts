import { dayMs } from "../../helpers/dates";
import type { EoTaskAddress } from "../tasks/EoTaskAddress";
import type { EoPackageBalances } from "./EoPackageBalances";

/** What the balances need of a task. */
export interface TaskPlace {
  readonly TaskId: number;
  readonly Details: { readonly Address: EoTaskAddress };
}

/** All records are written at each answer: those of customers whom nobody visits any more would make that slow. */
const keptMs = 28 * dayMs;

/** The stored records in their order, with what was received; new ones stand at the end. */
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
  return merged.filter(
    ({ TaskIds, MomentRefreshed }) =>
      TaskIds.some((id) => currentIds.has(id)) || Date.now() - MomentRefreshed < keptMs,
  );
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
