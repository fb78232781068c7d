import { dayMs } from "../helpers/dates";
import type { RecordClass } from "../helpers/fieldRegistry";
import { quorvaHasSequenceFix } from "../helpers/serverCapabilities";
import type { CompanyBasedLookupEntity } from "./CompanyBasedLookupEntity";
import type { EntityBase } from "./EntityBase";
import { OnChangedEvent } from "./events";
import { ItemCollectionEntityBase } from "./ItemCollectionEntityBase";
import { KVOError, messageOf } from "./KVOError";
import { mayBeMistake } from "./OfficeRecord";
import type { PersistedEntityBase } from "./PersistedEntityBase";
import type { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import type { CompanySettingsRecord, Session } from "./Session";
import { SessionControllerBase } from "./SessionControllerBase";
import {
  assignOwner,
  companyFilter,
  isOfUser,
  mayStore,
  ownerFilter,
  requireCompany,
  requireUser,
} from "./sessionRows";

const requestDelayMs = 5000;
/** Of the server, until the company's settings are here. */
const unknownVersion = "0.0.0.0";

/**
 * Keeps one of the company's reference tables in step with the server: the list is requested when the
 * company settings report a new sequence number, and after every login of the link.
 */
export class SessionCompanyBasedLookupEntity<
  T extends EntityBase,
  Table extends CompanyBasedLookupEntity<T>,
  State extends PersistedEntityBase = PersistedEntityBase,
> extends SessionControllerBase<State> {
  /** Raised once the table is stored, or the device has no room for it. */
  readonly OnChanged = new OnChangedEvent<T>(this, this);
  protected _Item: Table;
  #requests = 0;

  /**
   * @param companySettingsSequenceKey the company setting with the table's sequence number; empty for none
   * @param responseProperty the answer's field that holds the list; by default its first list of records
   */
  constructor(
    persistedStateConstructor: RecordClass<State>,
    session: Session,
    readonly ItemConstructor: RecordClass<Table>,
    private readonly companySettingsSequenceKey: string,
    private readonly requestMsgType: string,
    private readonly responseTypeConstructor: RecordClass<QuorvaMsgEntityBase>,
    private readonly responseProperty?: string,
  ) {
    super(persistedStateConstructor, session);
    this._Item = new ItemConstructor();
  }

  get Item(): Table {
    return this._Item;
  }

  get Items(): T[] {
    return this.Item.Items;
  }

  get Clone(): T[] {
    return this.Items.map((item) => item.clone());
  }

  get Count(): number {
    return this.Items.length;
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.Session.CompanySettings.OnCompanySettingChanged.subscribeToEvent(this, this.#whenSettingChanged);
    this.Session.Quorva.OnAuthenticated.subscribeToEvent(this, this.#whenAuthenticated);
  }

  override async clearSession(): Promise<void> {
    await super.clearSession();
    this._Item = new this.ItemConstructor();
  }

  async loadSessionTutorialData(): Promise<void> {
    const [table] = await this.Session.loadTutorialRecords(this.ItemConstructor);
    if (!table) return;
    await this.clearSession();
    this._Item = table;
  }

  async loadSessionData(): Promise<void> {
    const { InTutorialMode, User, CompanySettings } = this.Session;
    if (InTutorialMode) return this.loadSessionTutorialData();
    const stored = User.Item.IsPersisted && CompanySettings.Item.IsPersisted ? await this.#loadTable() : null;
    if (stored) this._Item = stored;
    else await this.clearSession();
  }

  async persistSessionData(): Promise<void> {
    if (!mayStore(this.Session)) return;
    requireUser(this.Session);
    requireCompany(this.Session);
    assignOwner(this.Item, this.Session);
    // Replaced, since a row that could not be loaded would stay beside the new one.
    const owner = ownerFilter(this.Item, this.Session);
    await this.Session.DataStore.replaceWithCollection(this.ItemConstructor, owner, [this.Item]);
  }

  /** Whether the list is still to come: the company has one, or its settings don't say yet. */
  get IsAwaited(): boolean {
    const settings = this.Session.CompanySettings.Item;
    if (this.Count > 0) return false;
    if (settings.VersionKarvo === unknownVersion || this.#requests > 0) return true;
    const hasList = Reflect.get(settings, this.companySettingsSequenceKey) !== 0;
    return hasList && this.shouldRequestEntities(settings.VersionKarvo) && !this.#isUpToDate(settings);
  }

  /** For whoever can't go on without the list. Everybody else gets it some seconds after the login. */
  async requestIfAwaited(): Promise<void> {
    if (this.IsAwaited && this.#requests === 0) await this.requestEntitiesFromQuorva();
  }

  /** Whether a server of this version has the table; subclasses add their own gate. */
  shouldRequestEntities(_versionKarvo: string): boolean {
    return this.companySettingsSequenceKey !== "";
  }

  /** Returns the list to store; subclasses may sort it or leave items out. */
  whenNewListReceivedFromQuorva(newList: T[]): T[] {
    return newList;
  }

  async requestEntitiesFromQuorva(): Promise<void> {
    if (!this.shouldRequestEntities(this.Session.CompanySettings.Item.VersionKarvo)) return;
    this.cancelTimer("lookup");
    this.#requests += 1;
    try {
      const request = this.Session.Quorva.sendRequest(this.requestMsgType, this.responseTypeConstructor);
      const answer = await this.orAskAgain(request, () => this.requestEntitiesFromQuorva());
      await this.handleNewQuorvaResponse(answer, dayMs);
    } finally {
      this.#requests -= 1;
    }
  }

  /** `patienceMs`: for so long the office has to list nothing before the table loses its rows. */
  async handleNewQuorvaResponse(answer?: QuorvaMsgEntityBase, patienceMs = 0): Promise<void> {
    if (!this.#acceptsAnswers) return;
    const received = firstCollection<T>(answer, this.responseProperty);
    const isEmptied = this.Count > 0 && received?.Items.length === 0;
    const keepsRows = mayBeMistake(this, isEmptied, patienceMs);
    if (received && !keepsRows) this.Item.Items = this.whenNewListReceivedFromQuorva(received.Items);
    await this.storeAndTell();
  }

  /** Settles as the store answers. `changed` are the rows of which others hear; by default all. */
  protected async storeAndTell(changed?: T[]): Promise<void> {
    try {
      await this.persistSessionData();
    } finally {
      // A full device can't keep the list, but works with it until the app ends. The next start asks again.
      this.OnChanged.triggerEvent(changed ?? this.Items);
    }
  }

  /** During and after a logoff there is no one left whose list it would be. */
  get #acceptsAnswers(): boolean {
    return !this.Session.LogoffPending && this.Session.User.Item.IsPersisted;
  }

  async #loadTable(): Promise<Table | null> {
    try {
      const { DataStore } = this.Session;
      const ofCompany = await DataStore.loadCollection(this.ItemConstructor, companyFilter(this.Session));
      return ofCompany.find((table) => isOfUser(table, this.Session)) ?? null;
    } catch (error) {
      const message = `${this.ItemConstructor.name} object can not be loaded, message: ${messageOf(error)}`;
      throw new KVOError(message);
    }
  }

  readonly #whenSettingChanged = (
    settings: CompanySettingsRecord,
    name: string,
    oldValue: unknown,
    newValue: unknown,
  ) => {
    if (name === "VersionKarvo") return this.#askWhenVersionIsKnown(settings);
    if (name !== this.companySettingsSequenceKey) return;
    // The old number is put back until the list is here: a restart in between must ask again.
    Reflect.set(settings, name, oldValue);
    if (newValue === 0 || !this.shouldRequestEntities(settings.VersionKarvo)) return;
    return this.#takeOverSequence(settings, name, newValue);
  };

  /**
   * At a first login nothing was known of the server when the link was up, and a list without a number is told by no
   * other change.
   */
  #askWhenVersionIsKnown({ VersionKarvo }: CompanySettingsRecord) {
    if (this.Count > 0 || !this.shouldRequestEntities(VersionKarvo)) return;
    this.rescheduleTimerInSession("lookup", requestDelayMs, () => {
      if (this.Count === 0 && this.#requests === 0) return this.requestEntitiesFromQuorva();
    });
  }

  async #takeOverSequence(settings: CompanySettingsRecord, name: string, newValue: unknown) {
    await this.requestEntitiesFromQuorva();
    if (!this.#acceptsAnswers) return;
    Reflect.set(settings, name, newValue);
    await this.Session.CompanySettings.persistSessionData();
  }

  readonly #whenAuthenticated = async () => {
    if (!(await this.sessionIsReady())) return;
    const settings = this.Session.CompanySettings.Item;
    if (this.#isUpToDate(settings) || !this.shouldRequestEntities(settings.VersionKarvo)) return;
    this.rescheduleTimerInSession("lookup", requestDelayMs, () => this.requestEntitiesFromQuorva());
  };

  #isUpToDate(settings: CompanySettingsRecord): boolean {
    const { Sequence } = this.Item;
    // The numbers of older servers say nothing.
    if (!Sequence || !quorvaHasSequenceFix(settings.VersionKarvo)) return false;
    return Sequence === Reflect.get(settings, this.companySettingsSequenceKey);
  }
}

function firstCollection<T>(answer: object = {}, property?: string): ItemCollectionEntityBase<T> | undefined {
  // In the order in which the fields were declared, which is not that of the registry.
  for (const [name, value] of Object.entries(answer)) {
    if (property && name !== property) continue;
    if (value instanceof ItemCollectionEntityBase) return value;
  }
  return undefined;
}
