import { KVOError } from "../../base/KVOError";
import { testRunSubstitutes } from "../../base/testRunState";
import { canUseObjectDatabase } from "../../helpers/platform";
import { hasLegacyStore, type LegacyKind } from "../../library/dataStore/legacyStores";
import type { SessionController } from "../../library/session/SessionController";
import { sessionStore } from "../../platform/storage";
import { type Preparation, TestRequirementBase } from "../runner/TestRequirementBase";

export type StoreType = "ObjectDatabase" | LegacyKind;
/** "default" is the kind that drivers have. */
export type EndPointType = "default" | StoreType;

/**
 * A store of the test's own in place of the driver's, also after a reload of the page. Each step asks anew for the
 * session: whoever was given up finds none, and leaves the driver's store alone.
 */
export class ChangeDataStoreEndpoint extends TestRequirementBase {
  constructor(
    /** Whether the test begins with an empty store or with what an earlier one has left in it. */
    private readonly prepareTask: "recreate" | "openOnly" = "recreate",
    private readonly cleanupTask: "deleteAndRestore" | "leaveActive" = "deleteAndRestore",
    private readonly alwaysDeleteAndRestoreOnFailure = true,
    /** Also when the store is in use already. */
    private readonly alwaysStopActiveSession = true,
    private readonly endPointType: EndPointType = "default",
    private readonly endPointName = "Karvo_Mobile_Test",
  ) {
    super(
      "Change to datastore endpoint",
      "Switches the datastore to a different endpoint",
      [],
      60_000,
      60_000,
    );
  }

  override async prepare(): Promise<Preparation> {
    if (!this.#isSupported()) return "NotSupported";
    const isInUse = this.#isInUse();
    if (!isInUse || this.alwaysStopActiveSession) await this.Session.stop();
    if (!isInUse) await this.#switch();
    else if (this.prepareTask === "openOnly") return undefined;
    if (this.prepareTask === "recreate") {
      await deleteTestStore(this.Session);
      await this.#open();
    }
    await loadDevice(this.Session);
    return undefined;
  }

  override async cleanup(onFailure: boolean): Promise<void> {
    const isOver = onFailure && this.alwaysDeleteAndRestoreOnFailure;
    if (isOver || this.cleanupTask === "deleteAndRestore") await returnToOwnStore(this.Session);
  }

  /** Found out beforehand: a store that can't be opened may leave the driver's where the test's is expected. */
  #isSupported(): boolean {
    if (this.endPointType === "default") return true;
    if (this.endPointType === "ObjectDatabase") return canUseObjectDatabase();
    return hasLegacyStore(this.endPointType);
  }

  get #method() {
    return this.endPointType === "default" ? "GracefullyDegradate" : this.endPointType;
  }

  #isInUse(): boolean {
    const { DataStore } = this.Session;
    const isSameType =
      this.endPointType === "default"
        ? DataStore.IsDefaultDataStoreType
        : DataStore.dataStoreType === this.endPointType;
    return isSameType && DataStore.dataStoreName === this.endPointName;
  }

  /** Only a store that can be opened is written down for the next start of the page. */
  async #switch() {
    try {
      await this.#open();
    } catch (error) {
      await returnToOwnStore(this.Session);
      throw error;
    }
    const { dataStoreName } = this.Session.DataStore;
    sessionStore()?.setItem(testRunSubstitutes.dataStore, dataStoreName);
    sessionStore()?.setItem(testRunSubstitutes.dataStoreMethod, this.#method);
  }

  async #open() {
    const isOpen = await this.Session.DataStore.initialize(this.endPointName, this.#method);
    if (!isOpen) throw new KVOError(`The test's data store "${this.endPointName}" could not be opened`);
  }
}

/** Deletes the test's store and opens the driver's. Does nothing where that is open. */
export async function returnToOwnStore(session: SessionController) {
  const { DataStore, DataStoreName } = session;
  sessionStore()?.removeItem(testRunSubstitutes.dataStore);
  sessionStore()?.removeItem(testRunSubstitutes.dataStoreMethod);
  if (DataStore.dataStoreName === DataStoreName) return;
  await session.stop();
  try {
    await deleteTestStore(session);
  } finally {
    await DataStore.initialize(DataStoreName);
    await loadDevice(session);
  }
}

/** The driver's may be open again by now, with all his unsent work. */
async function deleteTestStore({ DataStore, DataStoreName }: SessionController) {
  if (DataStore.dataStoreName === DataStoreName)
    throw new KVOError("No test deletes the driver's data store");
  // The test's could not be opened, and whichever was open before still is.
  if (!DataStore.dataStoreName) return;
  await DataStore.deleteStore();
}

/** What the device keeps whoever is logged in. */
async function loadDevice({ GlobalSettings, Users }: SessionController) {
  await GlobalSettings.loadSessionData();
  await Users.loadSessionData();
}
