import { fieldsOf, type RecordClass } from "../helpers/fieldRegistry";
import { sameContent } from "../helpers/sameContent";
import { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import type { EntityBase } from "./EntityBase";
import { NotificationDelegate } from "./events";
import { LibControllerBase } from "./LibControllerBase";
import { PersistedEntityBase } from "./PersistedEntityBase";
import type { Session, SessionLife } from "./Session";
import { userFilter } from "./sessionRows";
import { orLater, UnstoredRecords } from "./UnstoredRecords";

/**
 * The base of every controller that the session drives: started with the app, loaded at a login, cleared at a logoff.
 * It keeps one state record, shared by all users of the device or, where the record's class carries a user, one for each.
 */
export abstract class SessionControllerBase<
  State extends PersistedEntityBase = PersistedEntityBase,
> extends LibControllerBase {
  /** Raised by the session when this controller's load at a login has ended, also when it failed. */
  readonly OnSessionDataLoaded = new NotificationDelegate(this, this);

  protected readonly unstored = new UnstoredRecords(this);
  protected _PersistedState: State;
  readonly #stateShouldHaveUser: boolean;
  #stateHasUser = false;
  /** `Id` of the user who was logged in when the state was loaded. */
  #stateUserId?: number;
  #stateSession?: SessionLife;
  /** The store has a new state, or none: there is nothing to clear. Each start clears all controllers. */
  #isStoredClear = false;
  #initialized = false;
  /** Not yet on their way to the store. */
  readonly #recordsOfState: PersistedEntityBase[] = [];
  #storing?: Promise<void>;

  constructor(
    private readonly persistedStateConstructor: RecordClass<State>,
    session: Session,
  ) {
    super(session);
    this._PersistedState = new persistedStateConstructor();
    this.#stateShouldHaveUser = this._PersistedState instanceof CompanyBasedQVRetryableEntity;
    if (this.#stateShouldHaveUser) session.OnSessionDataLoaded.subscribeToEvent(this, this.#loadStateOfUser);
  }

  /** While it is true, a restart of the app loses or repeats what the driver did: the store lacks the last of it. */
  get hasUnstoredWork(): boolean {
    return !this.unstored.isEmpty;
  }

  /** While it is true, a restart loses work for good: nobody but this page has it. */
  get hasWorkOfItsOwn(): boolean {
    return this.unstored.hasUnsent;
  }

  /** When the oldest change was made that the server doesn't have yet; nothing when it has all. */
  get UnsentSince(): number | undefined {
    return undefined;
  }

  /** For rows that somebody else deletes: what is still to be stored of them would bring them back. */
  forgetUnstored(type: RecordClass, where: Readonly<Record<string, unknown>>) {
    const values = Object.entries(where);
    this.unstored.forget(
      (record) =>
        record instanceof type && values.every(([name, value]) => Reflect.get(record, name) === value),
    );
  }

  abstract loadSessionData(): Promise<void>;
  abstract loadSessionTutorialData(): Promise<void>;
  abstract persistSessionData(): Promise<void>;

  /**
   * Loads the state record. A controller whose state belongs to a user runs this again at every login,
   * so whatever a subclass does here must bear being repeated.
   */
  async initialize(): Promise<void> {
    if (this.#stateShouldHaveUser && !this.#stateHasUser) return;
    await this.loadState();
  }

  /** That of a user is loaded once in his session; a subclass may do it earlier, with his other data. */
  protected async loadState(): Promise<void> {
    const { InTutorialMode, State } = this.Session;
    if (this.#stateSession === State) return;
    const userId = this.Session.User.Item.Id;
    const newestFirst = await this.#storedStates();
    const unstored = this.unstored
      .of(this.persistedStateConstructor)
      .find((state) => !(state instanceof CompanyBasedQVRetryableEntity) || state.UserId === userId);
    // A real driver may have the key of the practising one.
    this._PersistedState =
      (InTutorialMode ? undefined : unstored) ?? newestFirst[0] ?? new this.persistedStateConstructor();
    this.#isStoredClear = newestFirst.every((state) => this.#isClear(state)) && !unstored;
    this.#stateUserId = userId;
    if (this.#stateShouldHaveUser) this.#stateSession = State;
    this.#initialized = true;
  }

  /** Most controllers have nothing to remember: each start of the app would read all their tables in vain. */
  async #storedStates(): Promise<State[]> {
    const stateClass = this.persistedStateConstructor;
    if (fieldsOf(stateClass).fields.length === fieldsOf(PersistedEntityBase).fields.length) return [];
    return this.Session.DataStore.loadCollection(stateClass, this.#stateFilter(), [["Id", "DESC"]]);
  }

  get Initialized(): boolean {
    return this.#initialized;
  }

  get PersistedState(): State {
    return this._PersistedState;
  }

  /** Copies the fields of the given record; the state object itself stays. */
  set PersistedState(state: State) {
    this._PersistedState.assign(state);
  }

  async clearPersistedState(): Promise<void> {
    this.unstored.forget((record) => record === this._PersistedState);
    this._PersistedState = new this.persistedStateConstructor();
    if (!this.#isStoredClear) await this.persistState();
  }

  #isClear(state: State): boolean {
    const { Id, InternalUniqueId } = state;
    return sameContent(state, Object.assign(new this.persistedStateConstructor(), { Id, InternalUniqueId }));
  }

  persistState(): Promise<void> {
    return this.#storeState([]);
  }

  /**
   * Stores the state together with records of which it knows, once for all that happens in a turn: after a restart none
   * is missing, and none is taken for a new one. The store reports what it refuses.
   */
  protected persistWithState(...records: PersistedEntityBase[]): Promise<void> {
    this.#recordsOfState.push(...records);
    if (!this.#storing) {
      this.#storing = Promise.resolve().then(() => {
        this.#storing = undefined;
        return this.#storeState(this.#recordsOfState.splice(0));
      });
    }
    return this.#storing;
  }

  /** Whether the device has all that came so far. */
  async isAllStored(): Promise<boolean> {
    // The store answers in the order in which it was asked.
    await orLater(this.persistState());
    return !this.unstored.hasRefused;
  }

  async #storeState(records: readonly PersistedEntityBase[]): Promise<void> {
    if (!this.Session.Initialized || this.Session.InTutorialMode) return;
    this.#isStoredClear = false;
    const state = this._PersistedState;
    if (state instanceof CompanyBasedQVRetryableEntity) {
      // Until this user's own state is loaded, the one in memory may be that of whoever was logged in before.
      if (this.#stateUserId !== this.Session.User.Item.Id) return this.unstored.store(records);
      state.UserId = this.#stateUserId;
    }
    const { DataStore } = this.Session;
    // What the store has refused so far comes before.
    const refused = this.unstored.of(PersistedEntityBase).filter((record) => record !== state);
    const all = records.length ? [state, ...new Set([...refused, ...records])] : [state];
    await this.unstored.store(all, () =>
      DataStore.replaceWithCollection<EntityBase>(this.persistedStateConstructor, this.#stateFilter(), all),
    );
  }

  async stop(): Promise<void> {
    this.endWorkOfSession();
  }

  /** Succeeds on a full phone too, or the next driver would find the last one's data. */
  async clearSession(): Promise<void> {
    await orLater(this.clearPersistedState());
  }

  allowStopSessionRequest(): boolean {
    return true;
  }

  /** Waits for the data of the logged-in user. Answers false when the session ends first: nobody is left to work for. */
  protected async sessionIsReady(): Promise<boolean> {
    try {
      await this.Session.whenReady(this);
      return !this.Session.State.IsOver;
    } catch {
      return false;
    }
  }

  readonly #loadStateOfUser = () => {
    this.#stateHasUser = true;
    return this.initialize();
  };

  #stateFilter() {
    return this.#stateShouldHaveUser ? userFilter(this.Session) : [];
  }
}
