import { Delegate, PromiseDelegate } from "../base/events";
import type { ILoggingTransport } from "../base/ILogging";
import { KVOError } from "../base/KVOError";
import type { DirtyObject, DirtyObjectsInfoKey, Session } from "../base/Session";
import { make } from "../helpers/make";
import { EoCompanySettings } from "../library/session/companySettings/EoCompanySettings";
import { EoDirtyObjectInfo } from "../library/session/EoDirtyObjectInfo";
import { EoUser } from "../library/session/user/EoUser";
import { FakeDataStore } from "./fakeDataStore";
import { FakeServerLink } from "./fakeServerLink";

/** The log of a test: every entry that the controllers' levels let pass. */
export class FakeLog implements ILoggingTransport {
  readonly entries: { title: string; text?: string; obj?: unknown }[] = [];
  readonly exceptions: { title: string; error: unknown; location: string }[] = [];

  logTxt(title: string, text: string) {
    this.entries.push({ title, text });
  }
  logObj(title: string, obj: unknown) {
    this.entries.push({ title, obj });
  }
  logException(title: string, error: unknown, location: string) {
    const isExpected = error instanceof KVOError && error.skipLogging;
    if (!isExpected) this.exceptions.push({ title, error, location });
  }
}

function emptyCounters() {
  const counters = (): DirtyObject => ({ CountSendReady: 0, CountHeldBack: 0, CountUnacknowledged: 0 });
  const groups = Object.keys(new EoDirtyObjectInfo()) as DirtyObjectsInfoKey[];
  return Object.fromEntries(groups.map((group) => [group, counters()])) as Record<
    DirtyObjectsInfoKey,
    DirtyObject
  >;
}

/** A running session in memory: a driver (`Id` 7) of a company (`Id` 3) is logged in and his data are loaded. */
export class FakeSession implements Session {
  State = { IsOver: false };
  Initialized = true;
  Started = true;
  SessionDataLoaded = true;
  InTutorialMode = false;
  InDebugMode = false;
  LogoffPending = false;
  FeatureFlags: Session["FeatureFlags"] = {};
  DirtyObjectInfo = emptyCounters();
  readonly LoggingTransportHandler = new FakeLog();
  readonly Quorva = new FakeServerLink();

  readonly User = {
    Item: make(EoUser, { Id: 7, Username: "driver", CompanyLoginId: "1001" }),
  };
  readonly CompanySettings = {
    Item: make(EoCompanySettings, { Id: 3, VersionKarvo: "2055.4.99.#0" }),
    OnCompanySettingChanged: new Delegate<
      [settings: EoCompanySettings, name: string, oldValue: unknown, newValue: unknown]
    >("CompanySettings"),
    /** What was stored, newest last. */
    stored: [] as Partial<EoCompanySettings>[],
    async persistSessionData() {
      this.stored.push({ ...this.Item });
    },
  };

  readonly OnSessionDataLoaded = new Delegate(this);
  readonly OnStopping = new Delegate(this);
  readonly OnStopped = new Delegate(this);
  readonly OnApplicationResume = new Delegate(this);
  readonly OnReturnToFront = new Delegate<[awayMs: number]>(this);
  readonly OnUpkeep = new Delegate(this);
  readonly OnCatastrophicFailure = new Delegate<[failure: unknown]>(this);
  readonly OnDeviceFull = new Delegate(this);
  hasUnstoredWork = false;
  readonly OnHandleStopRequest = new PromiseDelegate(this);

  /** Pass the store of an earlier session to test a restart. */
  constructor(readonly DataStore = new FakeDataStore()) {}

  async whenReady() {
    if (!this.SessionDataLoaded) await this.OnSessionDataLoaded.next();
  }

  scheduleDirtyObjectsInfoEvent() {}
  /** Nobody practises, unless the test says what on. */
  loadTutorialRecords: Session["loadTutorialRecords"] = async () => [];

  /** As the settings' owner does it: the new value is in the record before the event. */
  changeSetting(name: string, newValue: unknown) {
    const { Item, OnCompanySettingChanged } = this.CompanySettings;
    const oldValue: unknown = Reflect.get(Item, name);
    Reflect.set(Item, name, newValue);
    OnCompanySettingChanged.triggerEvent(Item, name, oldValue, newValue);
  }
}
