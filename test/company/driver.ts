/** Runs in the page: the whole library without a screen, on the device's own store. */
import { kvoLibConstructor } from "../../lib/library/kvoLibConstructor";
import type { EoTaskCompletion } from "../../lib/library/tasks/records/EoTaskCompletion";
import type { EoTaskGood } from "../../lib/library/tasks/records/EoTaskGood";
import { EoTaskPackageTransaction } from "../../lib/library/tasks/records/EoTaskPackageTransaction";
import { tablesOnDevice } from "../../lib/selftest/companyTables";
import { settings } from "../../lib/settings";
import { LocalObjectStore } from "../../ui/library/dataStore/LocalObjectStore";

/** What a driver does at a stop; goods and packaging are those of its first task, or of the one that is named. */
export interface Entries {
  taskId?: number;
  form?: Partial<EoTaskCompletion>;
  /** He corrects the first good. */
  good?: Partial<EoTaskGood>;
  /** Barcode of a good that nobody had announced. */
  extra?: string;
  /** Barcode of a good that he scans. */
  scan?: string;
  packaging?: Partial<EoTaskPackageTransaction>;
}

const session = kvoLibConstructor("Karvo_Mobile");
await session.initialize({ dataStoreInitializer: (name, owner) => new LocalObjectStore(name, owner) });
const { ConsolidatedTasks: stops, Traces: traces } = session;

const driver = {
  async logIn(lookupServer: string) {
    settings.lookupServers.fill(lookupServer);
    const { companyId, userName, password } = settings.testDriver;
    await session.start(companyId, userName, password);
  },

  tables: () => tablesOnDevice(session),

  /** As the pages of the tasks do. */
  async showLogos() {
    const logos = session.Tasks.Items.map(({ Details }) => Details);
    await Promise.all(logos.map(({ LogoId, LogoSeq }) => session.Logos.lookupOrFetchLogo(LogoId, LogoSeq)));
  },

  async begin(taskId: number) {
    await stops.acceptConsolidatedTask(taskId);
    await stops.startCurrentConsolidatedTask(true);
  },

  /** Settles when the device has stored it. */
  async enter({ taskId, form, good, extra, scan, packaging }: Entries) {
    const stop = stops.Current;
    const task = stop?.subTaskByTaskId(taskId ?? stop.TaskId);
    if (!stop || !task) throw new Error(`He doesn't work at the stop of task ${taskId}.`);
    Object.assign(stop.Storage.Completion, form);
    Object.assign(task.Goods.Items[0] ?? {}, good);
    if (packaging) task.PackageTransactions.Items = [EoTaskPackageTransaction.new(packaging)];
    if (extra) await traces.addColli(extra, -1, task.TaskId);
    if (scan) {
      const found = traces.findGoodForScannedBarcode(scan);
      const { subTask, good, taskIdsConsolidated } = found;
      await traces.addScannedBarcode(scan, subTask?.TaskId, good?.GoodId, 0, taskIdsConsolidated);
    }
    await stop.persist();
  },

  complete: () => stops.completeCurrentConsolidatedTask(),

  isAllSent: () => !session.DirtyObjectInfo.HaveUnsentItems(true),
  session,
};

export type DriversPage = typeof driver;
Object.assign(globalThis, { driver });
