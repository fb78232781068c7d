/** How many packings the clients and addresses of the practice tasks still have. */
import {
  EoPackageBalance,
  EoPackageBalanceList,
  EoPackageBalances,
} from "../../lookupTables/EoPackageBalances";
import type { EoTask } from "../../tasks/EoTask";

/** Spreads the numbers; any other gives other balances. */
const defaultSeed = 13;

export function clientBalances(tasks: readonly EoTask[], seed = defaultSeed): EoPackageBalances[] {
  const taskIds = new Map<string, number[]>();
  for (const { TaskId, Details } of tasks) {
    const { Name } = Details.Client;
    taskIds.set(Name, [...(taskIds.get(Name) ?? []), TaskId]);
  }
  return [...taskIds.values()].map((ids, i) => {
    const balances = [100, 6, 5].map((packing, k) => EoPackageBalance.new(packing, (i * seed - 3 * k) % 20));
    return EoPackageBalances.new(100 + i, 0, ids, new EoPackageBalanceList(...balances), Date.now());
  });
}

export function addressBalances(tasks: readonly EoTask[], seed = defaultSeed): EoPackageBalance[] {
  const firstTasks = new Map<string, EoTask>();
  for (const task of tasks) {
    const address = String(task.Details.Address);
    if (!firstTasks.has(address)) firstTasks.set(address, task);
  }
  return [...firstTasks.values()].map(({ TaskId }, i) =>
    EoPackageBalance.new([6, 7, 100][(i * seed) % 3], (i * seed) % 20, TaskId),
  );
}
