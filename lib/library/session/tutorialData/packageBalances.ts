/** How many packings the clients and addresses of the practice tasks still have. */
import {
  EoPackageBalance,
  EoPackageBalanceList,
  EoPackageBalances,
} from "../../lookupTables/EoPackageBalances";
import type { EoTask } from "../../tasks/records/EoTask";

/** Spreads the numbers; any other gives other balances. */
const defaultSeed = 13;

/**
 * Groups by client name. A Map keeps the order of insertion, so ClientId counts from 100 in the
 * order in which the clients first turn up in the tasks.
 */
export function clientBalances(tasks: readonly EoTask[], seed = defaultSeed): EoPackageBalances[] {
  const taskIds = new Map<string, number[]>();
  for (const { TaskId, Details } of tasks) {
    const { Name } = Details.Client;
    taskIds.set(Name, [...(taskIds.get(Name) ?? []), TaskId]);
  }
  return [...taskIds.values()].map((ids, i) => {
    // The remainder keeps the sign of its left side, so balances can be negative. With seed 13 the
    // first client gets 0, -3 and -6, the second 13, 10 and 7.
    const balances = [100, 6, 5].map((packing, k) =>
      EoPackageBalance.new({ PackageId: packing, Balance: (i * seed - 3 * k) % 20 }),
    );
    return EoPackageBalances.new({
      ClientId: 100 + i,
      TaskIdForAddressBalancesLookup: 0,
      TaskIds: ids,
      Balances: new EoPackageBalanceList(...balances),
      MomentRefreshed: Date.now(),
    });
  });
}

/**
 * One balance for each address, tied to the first task that goes there. The second address gets
 * packing 7 with balance 13. A seed divisible by 3 would give them all packing 6.
 */
export function addressBalances(tasks: readonly EoTask[], seed = defaultSeed): EoPackageBalance[] {
  const firstTasks = new Map<string, EoTask>();
  for (const task of tasks) {
    const address = String(task.Details.Address);
    if (!firstTasks.has(address)) firstTasks.set(address, task);
  }
  return [...firstTasks.values()].map(({ TaskId }, i) =>
    EoPackageBalance.new({ PackageId: [6, 7, 100][(i * seed) % 3], Balance: (i * seed) % 20, TaskId }),
  );
}
