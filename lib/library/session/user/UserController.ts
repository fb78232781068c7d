import { KVOError } from "../../../base/KVOError";
import { SessionSinglePersistedEntity } from "../../../base/SessionSinglePersistedEntity";
import { mayStore } from "../../../base/sessionRows";
import { orLater } from "../../../base/UnstoredRecords";
import { settings } from "../../../settings";
import type { EoOperator } from "../../lookupTables/EoOperator";
import { isPasswordOf } from "../../lookupTables/operatorDigest";
import { simulatedSocket } from "../../quorva/simulatedServer";
import { EoQuorvaHost } from "../../ruz/EoQuorvaHost";
import { RememberPasswordOption } from "../companySettings/options";
import { deleteUser } from "./deleteUser";
import { EoUser } from "./EoUser";
import { EoUserState } from "./EoUserState";
import { forgetHosts, nextHost, takeHosts } from "./hostCache";
import type { UserSession } from "./UserSession";

const activityIntervalMs = 5000;

/** What the interface remembers of the user. */
type UserSetting =
  | "LastUIPage"
  | "LastTaskUIPage"
  | "PreferedNavigationApp"
  | "DarkMode"
  | "HideOldTasksChecked"
  | "HasSeenNewDocumentScannerNotification";

/** Keeps the record of the user who is logged in. What changes the host cache leaves the storing to its caller. */
export class UserController extends SessionSinglePersistedEntity<EoUser, EoUserState> {
  declare readonly Session: UserSession;

  constructor(session: UserSession) {
    super(EoUserState, session, EoUser);
  }

  override async initialize() {
    await super.initialize();
    this.Session.Quorva.OnRawReceive.subscribeToEvent(this, this.#whenServerSends);
    // He may work all day without a line.
    this.Session.OnSessionDataLoaded.subscribeToEvent(this, () => this.#rememberSession());
  }

  override async loadSessionData() {
    const { CompanyId, UserName } = this.Session;
    await super.loadSessionData([
      ["CompanyLoginId", "==", CompanyId],
      ["Username", "==", UserName],
    ]);
    this.updateAuthenticationProperties(false);
  }

  /** The session stores a new user itself, once the server has accepted him. */
  override async persistSessionData() {
    if (!this.Session.Started || !mayStore(this.Session)) return;
    this.updateAuthenticationProperties(false);
    if (!this.Item.IsPersisted) return;
    // First, since the list stores its own copy of this record.
    this.Session.Users.takeOver(this.Item);
    await this.unstored.store([this.Item]);
  }

  override async stop() {
    try {
      await this.persistSessionData();
    } finally {
      await super.stop();
    }
  }

  updateAuthenticationProperties(updatePassword: boolean) {
    const { CompanyId, UserName, Password, CompanySettings } = this.Session;
    this.Item.CompanyLoginId = CompanyId;
    this.Item.Username = UserName;
    if (updatePassword) this.Item.Password = Password;
    if (CompanySettings.Item.RememberPassword === RememberPasswordOption.Dont) this.Item.Password = "";
  }

  clearRuzCacheProperties() {
    forgetHosts(this.Item);
  }

  /** Answers whether the hosts are others than before. */
  updateRuzCacheProperties(hosts: EoQuorvaHost[]): boolean {
    return takeHosts(this.Item, hosts);
  }

  /** The host to log in on; nothing when no known host may be used. */
  getNextRuzHost(connectionFailed: boolean, skipTTLCheck: boolean): EoQuorvaHost | undefined {
    if (simulatedSocket()) return simulatedHost();
    return this.Session.SessionDataLoaded ? nextHost(this.Item, connectionFailed, skipTTLCheck) : undefined;
  }

  setLastUsedRuzHostIdx(index: number) {
    this.Item.LastUsedRuzHostIdx = index;
  }

  /** Names the user in messages to the server; 0 while that is not known. */
  get CurrentUserOperatorId(): number {
    if (!this.Item.IsPersisted) return 0;
    return this.Session.OperatorSettings.Item.OperatorId || (this.#operator?.OperatorId ?? 0);
  }

  /** As the company's list of drivers has him. */
  get #operator(): EoOperator | undefined {
    const { OperatorSettings, Operators } = this.Session;
    const { OperatorId } = OperatorSettings.Item;
    return OperatorId
      ? Operators.LookupOperator(OperatorId)
      : Operators.OperatorByLoginName(this.Item.Username);
  }

  /** Whether the device knows this as his password. Where it may not remember it, the company's list of drivers tells. */
  hasPassword(typed: string): boolean {
    const { Password } = this.Item;
    if (Password) return typed === Password;
    const operator = this.#operator;
    return operator !== undefined && isPasswordOf(operator, typed);
  }

  async setUserSetting<Name extends UserSetting>(name: Name, value: EoUser[Name]) {
    if (!this.Session.Started) throw new KVOError("No session active");
    if (typeof value !== typeof this.Item[name]) throw new KVOError("Invalid datatype");
    this.log(`Setting ${name} to ${value}`);
    if (value === this.Item[name]) return;
    this.Item[name] = value;
    await this.persistSessionData();
  }

  setCurrentTaskId(taskId: number) {
    this.Item.CurrentTaskId = taskId;
  }

  setStartedTaskId(taskId: number) {
    this.Item.StartedTaskId = taskId;
  }

  /** Removes a user who is not logged in from this device, and his company with its last user. */
  deleteUser(userId: number): Promise<void> {
    return deleteUser(this.Session, userId);
  }

  readonly #whenServerSends = () => {
    if (!this.#isInSession) return;
    this.execOnceEveryInSession("UpdateUserLastServerActivity", activityIntervalMs, () =>
      this.#updateServerActivity(),
    );
  };

  /** The server also sends before it has accepted the password, while the session ends and, it seems, in the tutorial. */
  get #isInSession(): boolean {
    return mayStore(this.Session) && !this.Session.LogoffPending && this.Item.IsPersisted;
  }

  #updateServerActivity() {
    if (!this.#isInSession) return;
    const { GlobalSettings, Password, Quorva } = this.Session;
    this.Item.Password = Password;
    this.Item.LastServerActivityTimestamp =
      Quorva.LastServerRXTimestamp ?? this.Item.LastServerActivityTimestamp;
    GlobalSettings.updateLastUserActivityTimestamp();
    this.#rememberSession();
    void orLater(this.persistSessionData());
  }

  /** After a restart it goes on. */
  #rememberSession() {
    if (!this.#isInSession) return;
    const { GlobalSettings } = this.Session;
    GlobalSettings.setLastUserId(this.Item.Id);
    GlobalSettings.updateLastUserProperties();
    this.log("Persisting last user for session restore");
    void orLater(GlobalSettings.persistSessionData());
  }
}

function simulatedHost(): EoQuorvaHost {
  const { hostCompanyId, host } = settings.simulatedServer;
  return EoQuorvaHost.new({ CompanyId: hostCompanyId, Host: host, TTL: 100_000 });
}
