/*
 * Asks the server for the package balances of tasks and merges the answers into the session's
 * stored list. Events of the consolidated tasks lead to RequestPackageBalancesForTask, which may
 * decline, and from there to requestEntitiesFromQuorva. The answer does not come back through that
 * call: Quorva.OnPackageBalancesChanged hands it to #takeOver, which merges, stores and at last
 * confirms it. The awaited task ids and the MomentRefreshed of the records together keep a stop
 * from being asked for again too soon.
 */
import { LogLevel } from "../../base/ILogging";
import type { Session } from "../../base/Session";
import { SessionCompanyBasedLookupEntity } from "../../base/SessionCompanyBasedLookupEntity";
import { quorvaSupportsPackageBalances } from "../../helpers/serverCapabilities";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { HasTasks } from "../tasks/HasTasks";
import type { EoTaskAddress } from "../tasks/records/EoTaskAddress";
import type { EoConsolidatedTask } from "../tasks/stops/EoConsolidatedTask";
import type { HasStops } from "../tasks/stops/HasStops";
import {
  type EoPackageBalances,
  EoPackageBalancesList,
  EoPackageBalancesState,
  EoQVResponsePackagesBalance,
} from "./EoPackageBalances";

const refreshIntervalMs = 15_000;

type PackageBalancesSession = Session &
  HasQuorva & {
    readonly Tasks: Pick<HasTasks["Tasks"], "Items">;
    readonly ConsolidatedTasks: Pick<
      HasStops["ConsolidatedTasks"],
      "Current" | "OnCurrentTaskAssignmentChanged" | "OnCurrentTaskChanged" | "OnTaskStarted"
    >;
  };

/** Keeps how many packings the clients and addresses of the driver's tasks still have. */
export class PackageBalancesController extends SessionCompanyBasedLookupEntity<
  EoPackageBalances,
  EoPackageBalancesList,
  EoPackageBalancesState
> {
  declare readonly Session: PackageBalancesSession;

  /** The tasks whose balances are on their way. */
  readonly #awaited = new Set<number>();

  constructor(session: PackageBalancesSession) {
    super(
      EoPackageBalancesState,
      session,
      EoPackageBalancesList,
      "",
      "RequestPackagesBalance",
      EoQVResponsePackagesBalance,
    );
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { ConsolidatedTasks, Quorva } = this.Session;
    const refresh = (stop: EoConsolidatedTask) => void this.RequestPackageBalancesForTask(stop);
    ConsolidatedTasks.OnTaskStarted.subscribeToEvent(this, refresh);
    ConsolidatedTasks.OnCurrentTaskChanged.subscribeToEvent(this, refresh);
    // The event's own argument is not used. The stop is read from Current at that moment, and
    // without a current stop nothing is asked.
    ConsolidatedTasks.OnCurrentTaskAssignmentChanged.subscribeToEvent(this, () => {
      this.RequestPackageBalancesForCurrentTask();
    });
    Quorva.OnPackageBalancesChanged.subscribeToEvent(this, this.#takeOver);
  }

  override async loadSessionData(): Promise<void> {
    await super.loadSessionData();
    // Listeners hear of the stored balances as well, not only of new answers. The result is not
    // awaited here.
    this.runAsyncInSession("Triggering Package balances changed event", "FlowLogic", LogLevel.Normal, () =>
      this.OnChanged.triggerEvent(this.Items),
    );
  }

  override async clearSession(): Promise<void> {
    await this.stop();
    await super.clearSession();
  }

  /**
   * requestEntitiesFromQuorva checks this too, so a false answer stops the requests of each
   * trigger in this class.
   */
  override shouldRequestEntities(versionKarvo: string): boolean {
    return quorvaSupportsPackageBalances(versionKarvo);
  }

  /** Without ids it asks for all tasks of the list. Resolves before the answer is there. */
  override async requestEntitiesFromQuorva(taskIds?: readonly number[]): Promise<void> {
    const { CompanySettings, Quorva, Tasks } = this.Session;
    if (!this.shouldRequestEntities(CompanySettings.Item.VersionKarvo)) return;
    // The filter applies only when the caller gave no ids: a list with the tasks 12, -3 and 0 asks
    // for 12 alone. An empty array from the caller is not replaced by the whole list, it ends at
    // the next line.
    const ids = taskIds ?? Tasks.Items.map(({ TaskId }) => TaskId).filter((id) => id > 0);
    if (!ids.length) return;
    // Marked before the request leaves, so that a second event for the same stop finds the ids and
    // asks nothing.
    for (const id of ids) this.#awaited.add(id);
    // The promise is handled here and not returned, so a failed request ends in the log and does
    // not reach the caller.
    Quorva.RequestPackageBalances(ids)
      .catch((reason) =>
        this.debugLogText("DataCommunications", LogLevel.Normal, `No package balances: ${reason}`),
      )
      .finally(() => {
        // Runs after a failure too. Otherwise RequestPackageBalancesForTask would go on refusing
        // these tasks.
        for (const id of ids) this.#awaited.delete(id);
      });
  }

  RequestPackageBalancesForCurrentTask(): boolean {
    const { Current } = this.Session.ConsolidatedTasks;
    return Current ? this.RequestPackageBalancesForTask(Current) : false;
  }

  /**
   * Answers whether it asked: not again for balances that are on their way or just came, and not for a task that the app
   * made.
   */
  RequestPackageBalancesForTask({ TaskId, Tasks }: EoConsolidatedTask): boolean {
    // The next login asks for all tasks. Until then each change of the stop would leave one more request in the queue.
    const { InTutorialMode, Quorva } = this.Session;
    if (TaskId < 0 || InTutorialMode || !Quorva.IsAuthenticated || this.#awaited.has(TaskId)) return false;
    const refreshed = this.Items.filter(({ TaskIds }) => TaskIds.includes(TaskId));
    // The newest record of the task counts: with records of 20 and 5 seconds ago the age is 5
    // seconds and nothing is asked. Without a record the result is 0, which is so long ago that
    // the request goes out.
    const lastRefresh = Math.max(0, ...refreshed.map(({ MomentRefreshed }) => MomentRefreshed));
    // In either direction: the clock may have been set back since.
    if (Math.abs(Date.now() - lastRefresh) <= refreshIntervalMs) return false;
    // A stop can combine several tasks, and their ids go into one request.
    void this.requestEntitiesFromQuorva(Tasks.map((task) => task.TaskId));
    return true;
  }

  /**
   * A ClientId of 0 means that the balances belong to an address, so those are passed over even
   * when they list the task.
   */
  PackageBalancesClientForTaskId(taskId: number): EoPackageBalances | undefined {
    return this.Items.find(({ ClientId, TaskIds }) => ClientId !== 0 && TaskIds.includes(taskId));
  }

  PackageBalancesForAddress(address: EoTaskAddress): EoPackageBalances | undefined {
    return this.Items.find((balances) => balances.isOfAddress(address));
  }

  /**
   * An arrow function in a field, so that `this` still holds when initialize passes it on as a
   * bare callback. The confirmation comes last: when the session is not ready or storing fails,
   * the answer stays unconfirmed.
   */
  readonly #takeOver = async (answer: EoQVResponsePackagesBalance) => {
    if (!(await this.sessionIsReady())) return;
    const { Quorva, Tasks } = this.Session;
    // Kept apart because the merge takes clients and addresses in one list, while storeAndTell
    // gets those of the clients only.
    const ofClients = answer.ClientBalancesList.Items;
    this.Item.updatePackageBalances([...ofClients, ...answer.AddressBalancesList.Items], Tasks.Items);
    await this.storeAndTell(ofClients);
    Quorva.confirmServerPackage(answer);
  };
}
