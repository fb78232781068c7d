/** Runs in the page: the whole library without a screen, on the device's own store. */
import { kvoLibConstructor } from "../../lib/library/kvoLibConstructor";
import type { EoTaskGood } from "../../lib/library/tasks/EoTaskGood";
import { settings } from "../../lib/settings";
import { tablesOnDevice } from "../../lib/testing/companyTables";
import { LocalObjectStore } from "../../ui/base/LocalObjectStore";

/** What a driver enters at a stop. */
export interface Entries {
  form: { Name: string; Comment: string; ReferenceOur: string };
  /** He corrects the first good. */
  good?: Partial<EoTaskGood>;
  /** Barcode of a good that nobody had announced. */
  extra?: string;
}

const session = kvoLibConstructor("Karvo_Mobile");
await session.initialize({ dataStoreInitializer: (name, owner) => new LocalObjectStore(name, owner) });

const driver = {
  async logIn(lookupServer: string) {
    settings.lookupServers.fill(lookupServer);
    const { companyId, userName, password } = settings.testDriver;
    await session.start(companyId, userName, password);
  },

  tables: () => tablesOnDevice(session),

  async workThrough(taskId: number, { form, good, extra }: Entries) {
    const stops = session.ConsolidatedTasks;
    await stops.acceptConsolidatedTask(taskId);
    const stop = await stops.startCurrentConsolidatedTask(true);
    Object.assign(stop.Storage.Completion, form);
    Object.assign(stop.Storage.Goods.Items[0] ?? {}, good);
    if (extra) await session.Traces.addColli(extra, -1, taskId);
    await stop.persist();
    await stops.completeCurrentConsolidatedTask();
  },

  isAllSent: () => !session.DirtyObjectInfo.HaveUnsentItems(true),
  session,
};

export type DriversPage = typeof driver;
Object.assign(globalThis, { driver });
