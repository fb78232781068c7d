import type { RecordClass } from "../helpers/fieldRegistry";
import type { EntityBase } from "./EntityBase";
import type { Delegate, IDelegate, PromiseDelegate } from "./events";
import type { ILoggingTransport, Logger } from "./ILogging";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";

/** The groups in which the session counts what still has to reach the server. */
export type DirtyObjectsInfoKey =
  | "ChatMessageSend"
  | "ChatMessageRead"
  | "Tasks"
  | "Traces"
  | "StorePositions"
  | "RefuellingStops"
  | "Rides"
  | "ActivityEvents"
  | "Pictures"
  | "Questionnaire"
  | "QuestionnaireAnswer";

export interface DirtyObject {
  CountSendReady: number;
  CountHeldBack: number;
  CountUnacknowledged: number;
}

/** The server's standard answer to a message. */
export interface QuorvaResult extends QuorvaMsgEntityBase {
  Success: string;
  ErrorMessage: string;
  readonly IsSuccessfull: boolean;
}

export type CompanySettingsRecord = PersistedEntityBase & { VersionKarvo: string };

/** One driver's session. Whoever waits for something keeps the one with which he began, and asks it whether to go on. */
export interface SessionLife {
  /** It ends or has ended: whoever still works for it goes no further, also when the next driver is logged in by now. */
  readonly IsOver: boolean;
}

/** The life of a driver's session, from his login to his logoff. */
export interface HasLife {
  readonly State: SessionLife;
  readonly Initialized: boolean;
  readonly Started: boolean;
  readonly SessionDataLoaded: boolean;
  readonly InTutorialMode: boolean;
  readonly LogoffPending: boolean;

  readonly OnSessionDataLoaded: Delegate<[]>;
  readonly OnStopping: Delegate<[]>;
  readonly OnStopped: Delegate<[]>;
  readonly OnApplicationResume: Delegate<[]>;
  readonly OnReturnToFront: Delegate<[awayMs: number]>;
  /** Once a day, and not while the driver waits for his stops: the time to delete what has grown old. */
  readonly OnUpkeep: Delegate<[]>;
  readonly OnHandleStopRequest: PromiseDelegate<[], unknown>;

  /** Resolves once the logged-in user's data are loaded; rejects with an `EndedError` when his session ends first. */
  whenReady(logger?: Logger | null): Promise<void>;
}

export interface HasLog {
  readonly InDebugMode: boolean;
  readonly LoggingTransportHandler: ILoggingTransport;
}

export interface HasFeatureFlags {
  readonly FeatureFlags: {
    useOldExecOnceEvery?: boolean;
    disableHandleIrFailureAsDone?: boolean;
    createNewRecordsInReplaceWithCollection?: boolean;
    dumpDataKey?: string;
    dumpDataTables?: string[];
  };
}

/** Work that blocks the page for a moment: the driver sees that he has to wait. */
export interface HasLongTasks {
  /** Whether such work may run now. */
  readonly LongRunningTasksAllowed: boolean;
  readonly OnLongProcessEnd: Delegate;
  startLongRunningTask(): void;
  stopLongRunningTask(): void;
}

export interface HasStore {
  readonly DataStore: DataStore;
  readonly OnCatastrophicFailure: Delegate<[failure: unknown]>;
  readonly OnDeviceFull: Delegate;
  /** While it is true, a restart of the app loses or repeats what the driver did: the store lacks the last of it. */
  readonly hasUnstoredWork: boolean;
}

export interface HasUser {
  readonly User: { readonly Item: PersistedEntityBase & { Username: string; CompanyLoginId: string } };
}

/** Name the record where you need more of it: `HasCompanySettings<EoCompanySettings>`. */
export interface HasCompanySettings<Settings extends CompanySettingsRecord = CompanySettingsRecord> {
  readonly CompanySettings: {
    readonly Item: Settings;
    readonly OnCompanySettingChanged: IDelegate<
      [settings: Settings, name: string, oldValue: unknown, newValue: unknown]
    >;
    persistSessionData(): Promise<void>;
  };
}

export interface HasLink {
  readonly Quorva: ServerLink;
}

export interface HasTutorial {
  /** What the tutorial has in place of the stored rows of this class, made anew each time. */
  loadTutorialRecords<T extends EntityBase>(type: RecordClass<T>): Promise<T[]>;
}

/** How much of the driver's work the server has yet to confirm. */
export interface HasUnsentCounters {
  readonly DirtyObjectInfo: Record<DirtyObjectsInfoKey, DirtyObject>;
  scheduleDirtyObjectsInfoEvent(): void;
}

/**
 * What every controller may ask of the session. A part that needs less names the ports it needs, one that needs
 * another area adds that area's port: `HasLife & HasTasks`. So nothing in `lib/base` depends on a controller.
 */
export interface Session
  extends HasLife,
    HasLog,
    HasFeatureFlags,
    HasStore,
    HasUser,
    HasCompanySettings,
    HasLink,
    HasTutorial,
    HasUnsentCounters {}

export interface ServerLink {
  readonly IsAuthenticated: boolean;
  readonly OnAuthenticated: IDelegate<[connectionMethod: string]>;
  readonly OnConnectionFailure: Delegate<
    [isServerFault: boolean, errorMessage: string, requireNextAddress: boolean]
  >;
  readonly OnRawSend: Delegate<[frame: string]>;
  readonly OnRawReceive: Delegate<[frame: string]>;
  isQueuedForTransmission(reference: string): boolean;
  send<T extends QuorvaMsgEntityBase>(
    requestPackage: QuorvaMsgEntityBase,
    reference: string | undefined,
    skipID: boolean,
    neverRetry: boolean,
    needsToBeAuthenticated: boolean,
    returnTypeConstructor?: RecordClass<T>,
    upfront?: boolean,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<T>;
  /** Asks for data. In tutorial mode there is no answer. With retry the request outlives a failed connection. */
  sendRequest<T extends QuorvaMsgEntityBase>(
    type: string,
    returnTypeConstructor: RecordClass<T>,
    upFront?: boolean,
    parameterNames?: readonly string[],
    parameterValues?: readonly unknown[],
    withRetry?: boolean,
    setCancelCallback?: (cancel: () => void) => void,
  ): Promise<T | undefined>;
}

export type FilterOperator = "==" | "!=" | "<" | "<=" | ">" | ">=";
/** Conditions on named columns that must all hold. */
export type DataFilter = [column: string, operator: FilterOperator, value: unknown][];
export type DataOrder = [column: string, direction: "ASC" | "DESC"][];

/** The local store, through which every controller loads and keeps its records. */
export interface DataStore {
  /** A new entity has its `Id` afterwards. */
  persistObject(entity: EntityBase): Promise<void>;
  persistCollection(entities: EntityBase[]): Promise<void>;
  deleteObject(entity: EntityBase): Promise<void>;
  deleteCollection(entities: EntityBase[]): Promise<void>;
  deleteObjectsByTypeAndFilter(type: RecordClass, filter: DataFilter): Promise<void>;
  loadObject<T extends EntityBase>(type: RecordClass<T>, key: number): Promise<T | null>;
  loadObjectByCustomFilter<T extends EntityBase>(type: RecordClass<T>, filter: DataFilter): Promise<T | null>;
  loadCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter?: DataFilter,
    sortBy?: DataOrder,
    limit?: number,
  ): Promise<T[]>;
  /** An empty list changes nothing, also where rows match the filter. */
  replaceWithCollection<T extends EntityBase>(
    type: RecordClass<T>,
    filter: DataFilter,
    items: T[],
  ): Promise<void>;
}
