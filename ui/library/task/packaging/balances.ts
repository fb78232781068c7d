/** How many packings the customers and addresses of a stop have, before and after what is done there. */
import { quorvaSupportsPackageBalances } from "../../../../lib/helpers/serverCapabilities";
import type { EoPackageBalances } from "../../../../lib/library/lookupTables/EoPackageBalances";
import type { HasTables } from "../../../../lib/library/lookupTables/HasTables";
import type { EoCompanySettings } from "../../../../lib/library/session/companySettings/EoCompanySettings";
import type { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import type { EoTaskPackageTransactions } from "../../../../lib/library/tasks/records/EoTaskPackageTransactions";

type MovingTask = Pick<EoTask, "TaskId" | "PackageTransactions" | "Details">;

/** Above 0 there is something to pick up, below 0 something to deliver. */
export interface PackingBalance {
  readonly packingId: number;
  readonly before: number;
  readonly after: number;
}

/** The balances of a client or of an address. */
export interface BalanceGroup {
  /** Empty for an address of which only the country is known. */
  readonly title: string;
  /** When the company last told them, in milliseconds since 1970; 0 for never. */
  readonly refreshedAt: number;
  readonly balances: readonly PackingBalance[];
}

type Settings = Pick<
  EoCompanySettings,
  "AddressPackageBalancesEnabled" | "PackageBalancesEnabled" | "VersionKarvo"
>;
type Records = Pick<
  HasTables["PackageBalances"],
  "PackageBalancesClientForTaskId" | "PackageBalancesForAddress"
>;

/** Clients first, then addresses, as far as the company keeps balances of them; each in the order of the tasks. */
export function balancesOfStop(
  tasks: readonly MovingTask[],
  { AddressPackageBalancesEnabled, PackageBalancesEnabled, VersionKarvo }: Settings,
  records: Records,
): BalanceGroup[] {
  if (!quorvaSupportsPackageBalances(VersionKarvo)) return [];
  const clients = groupBy(tasks, ({ Details }) => Details.Client.Name).map((group) =>
    balancesOf(group, group[0].Details.Client.Name, ({ TaskId }) =>
      records.PackageBalancesClientForTaskId(TaskId),
    ),
  );
  const addresses = groupBy(tasks, ({ Details }) => String(Details.Address)).map((group) => {
    const { City, Street } = group[0].Details.Address;
    return balancesOf(group, [Street, City].filter(Boolean).join(", "), ({ Details }) =>
      records.PackageBalancesForAddress(Details.Address),
    );
  });
  return [...(PackageBalancesEnabled ? clients : []), ...(AddressPackageBalancesEnabled ? addresses : [])];
}

type Group = [MovingTask, ...MovingTask[]];

function groupBy(tasks: readonly MovingTask[], keyOf: (task: MovingTask) => string): Group[] {
  const groups = new Map<string, Group>();
  for (const task of tasks) {
    const group = groups.get(keyOf(task));
    if (group) group.push(task);
    else groups.set(keyOf(task), [task]);
  }
  return [...groups.values()];
}

function balancesOf(
  tasks: Group,
  title: string,
  recordOf: (task: MovingTask) => EoPackageBalances | undefined,
): BalanceGroup {
  const record = tasks.map(recordOf).find(Boolean);
  const known = new Map(record?.Balances.Items.map(({ PackageId, Balance }) => [PackageId, Balance]));
  const moved = tasks.flatMap(({ PackageTransactions }) => PackageTransactions.Items);
  const packingIds = new Set([...known.keys(), ...moved.map(({ PackingId }) => PackingId)]);
  const balances = [...packingIds].map((packingId) => {
    const done = sum(tasks.map((task) => unitsLeftBehind(task.PackageTransactions, packingId)));
    const planned = sum(tasks.map((task) => unitsLeftBehind(task.Details.PackageTransactions, packingId)));
    // The company counts what it has planned as if it were done.
    const before = record ? (known.get(packingId) ?? 0) - planned : 0;
    return { packingId, before, after: before + done };
  });
  return { title, refreshedAt: record?.MomentRefreshed ?? 0, balances };
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

const unitsLeftBehind = ({ Items }: EoTaskPackageTransactions, packingId: number) =>
  sum(
    Items.map(({ PackingId, TransferIn, TransferOut }) =>
      PackingId === packingId ? TransferOut - TransferIn : 0,
    ),
  );
