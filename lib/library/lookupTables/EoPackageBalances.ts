import { CompanyBasedLookupEntity } from "../../base/CompanyBasedLookupEntity";
import { EntityBase } from "../../base/EntityBase";
import { persisted } from "../../base/entityRegistry";
import { ItemCollectionEntityBase, itemsOf } from "../../base/ItemCollectionEntityBase";
import { PersistedEntityBase } from "../../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, registered } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";
import { EoTaskAddress } from "../tasks/records/EoTaskAddress";
import { mergePackageBalances, type TaskPlace } from "./mergePackageBalances";

/** A field that keeps its value, whatever is written to it. */
function always(value: number) {
  return (prototype: object, name: string) => {
    Object.defineProperty(prototype, name, { get: () => value, set: () => {} });
  };
}

/** How many of one packing a client or an address still has to give back. */
@persisted
export class EoPackageBalance extends EntityBase {
  #packageId = 0;
  #packageType = 0;

  @field("int") Balance = 0;
  /** In the balance of an address: the task that takes place there. */
  @field("int") TaskId = 0;

  static new(fields: Partial<EoPackageBalance>): EoPackageBalance {
    return make(EoPackageBalance, fields);
  }

  @field("int")
  get PackageId(): number {
    return this.#packageId || this.#packageType;
  }

  set PackageId(id: number) {
    this.#packageId = id;
  }

  /** The same under the name that the server uses for addresses. */
  @field("int")
  get PackageType(): number {
    return this.PackageId;
  }

  set PackageType(id: number) {
    this.#packageType = id;
  }
}

@persisted
@itemsOf(EoPackageBalance)
export class EoPackageBalanceList extends ItemCollectionEntityBase<EoPackageBalance> {
  constructor(...balances: EoPackageBalance[]) {
    super();
    this.Items = balances;
  }
}

/** The balances of a client, who has an id, or of an address. */
@persisted
export class EoPackageBalances extends EntityBase {
  @field("int") ClientId = 0;
  /** Where the address is that of a task: its id. */
  @field("int") TaskIdForAddressBalancesLookup = 0;
  @field(EoTaskAddress) Address = new EoTaskAddress();
  /** The tasks for which these balances count. */
  @field("int[]") TaskIds: number[] = [];
  @field(EoPackageBalanceList) Balances = new EoPackageBalanceList();
  /** Milliseconds since 1970. */
  @field("int") MomentRefreshed = 0;

  static new(fields: Partial<EoPackageBalances>): EoPackageBalances {
    return make(EoPackageBalances, fields);
  }

  isOfAddress(address: EoTaskAddress): boolean {
    return this.ClientId === 0 && !this.Address.isEmpty() && this.Address.isSameAddress(address);
  }
}

/** The device keeps one list, that of the company which was logged in last. */
@persisted
@itemsOf(EoPackageBalances)
export class EoPackageBalancesList extends CompanyBasedLookupEntity<EoPackageBalances> {
  @always(1) override Id!: number;

  /** Brings received balances in; `tasks` are all of the driver's list. */
  updatePackageBalances(received: readonly EoPackageBalances[], tasks: readonly TaskPlace[]) {
    this.Items = mergePackageBalances(this.Items, received, tasks);
  }
}

@persisted
export class EoPackageBalancesState extends PersistedEntityBase {}

@registered
export class EoQVResponsePackagesBalance extends QuorvaMsgEntityBase {
  @always(1) override Sequence!: number;
  @field() ClientBalancesList = new EoPackageBalancesList();
  /** One entry for each packing at each task's address. */
  @field() AddressPackageBalancesList = new EoPackageBalanceList();

  /** The same as one record an address, made anew at each read. */
  @field(EoPackageBalancesList)
  get AddressBalancesList(): EoPackageBalancesList {
    return make(EoPackageBalancesList, {
      Items: byTask(this.AddressPackageBalancesList.Items),
    });
  }
}

function byTask(balances: readonly EoPackageBalance[]): EoPackageBalances[] {
  const records = new Map<number, EoPackageBalances>();
  for (const balance of balances) {
    const { TaskId } = balance;
    const record =
      records.get(TaskId) ??
      EoPackageBalances.new({
        ClientId: 0,
        TaskIdForAddressBalancesLookup: TaskId,
        TaskIds: [TaskId],
        Balances: new EoPackageBalanceList(),
        MomentRefreshed: Date.now(),
      });
    record.Balances.Items.push(balance);
    records.set(TaskId, record);
  }
  return [...records.values()];
}
