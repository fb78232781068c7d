import { KVOError } from "../../base/KVOError";
import { testRunSubstitutes } from "../../base/testRunState";
import type { SessionController } from "../../library/session/SessionController";
import { sessionStore } from "../../platform/storage";
import { type Preparation, TestRequirementBase } from "../runner/TestRequirementBase";

/** "default" is the kind that drivers have. The last two exist no more. */
export type EndPointType = "default" | "ObjectDatabase" | "SqlDatabase" | "WebStorage";

/** A store of the test's own in place of the driver's, also after a reload of the page. */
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
    if (this.endPointType === "SqlDatabase" || this.endPointType === "WebStorage") return "NotSupported";
    const { Session } = this;
    const isInUse = this.#isInUse(Session);
    if (!isInUse || this.alwaysStopActiveSession) await Session.stop();
    if (!isInUse) await this.#switch(Session);
    else if (this.prepareTask === "openOnly") return undefined;
    if (this.prepareTask === "recreate") {
      await Session.DataStore.deleteStore();
      await this.#open(Session);
    }
    await loadDevice(Session);
    return undefined;
  }

  override async cleanup(onFailure: boolean): Promise<void> {
    const isOver = onFailure && this.alwaysDeleteAndRestoreOnFailure;
    if (isOver || this.cleanupTask === "deleteAndRestore") await returnToOwnStore(this.Session);
  }

  get #method() {
    return this.endPointType === "default" ? "GracefullyDegradate" : this.endPointType;
  }

  #isInUse({ DataStore }: SessionController): boolean {
    const isSameType =
      this.endPointType === "default"
        ? DataStore.IsDefaultDataStoreType
        : DataStore.dataStoreType === this.endPointType;
    return isSameType && DataStore.dataStoreName === this.endPointName;
  }

  /** Only a store that can be opened is written down for the next start of the page. */
  async #switch(session: SessionController) {
    try {
      await this.#open(session);
    } catch (error) {
      await returnToOwnStore(session);
      throw error;
    }
    sessionStore()?.setItem(testRunSubstitutes.dataStore, this.endPointName);
    sessionStore()?.setItem(testRunSubstitutes.dataStoreMethod, this.#method);
  }

  async #open({ DataStore }: SessionController) {
    const isOpen = await DataStore.initialize(this.endPointName, this.#method);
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
  await DataStore.deleteStore();
  await DataStore.initialize(DataStoreName);
  await loadDevice(session);
}

/** What the device keeps whoever is logged in. */
async function loadDevice({ GlobalSettings, Users }: SessionController) {
  await GlobalSettings.loadSessionData();
  await Users.loadSessionData();
}
