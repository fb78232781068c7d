import { SessionMultiplePersistedEntity } from "../../../base/SessionMultiplePersistedEntity";
import { mayStore } from "../../../base/sessionRows";
import { orLater } from "../../../base/UnstoredRecords";
import { dayMs } from "../../../helpers/dates";
import { RememberPasswordOption } from "../companySettings/options";
import { whenSettingsChange } from "../companySettings/whenSettingsChange";
import { EoUser } from "./EoUser";
import { EoUsersState } from "./EoUsersState";
import type { UserSession } from "./UserSession";

/**
 * Keeps all users of this device, whoever is logged in; a logoff changes nothing. The entry of the current user is a
 * copy, which follows each time his own record is stored.
 */
export class UsersController extends SessionMultiplePersistedEntity<EoUser, EoUsersState> {
  declare readonly Session: UserSession;

  constructor(session: UserSession) {
    super(EoUsersState, session, EoUser);
  }

  override async initialize() {
    await super.initialize();
    const rememberPassword = () => this.rememberPassword();
    whenSettingsChange(this.Session, ["RememberPassword"], this, rememberPassword);
    this.Session.OnSessionDataLoaded.subscribeToEvent(this, rememberPassword);
  }

  override loadSessionData() {
    return super.loadSessionData(0, [
      ["CompanyLoginId", "ASC"],
      ["Username", "ASC"],
    ]);
  }

  override async persistSessionData() {
    if (mayStore(this.Session)) await this.unstored.store(this.Items);
  }

  override async clearSession() {}

  ByUserId(userId: number): EoUser | undefined {
    return this.Items.find(({ Id }) => Id === userId);
  }

  LookupUserByIdentity(companyId: string, userName: string): EoUser | undefined {
    return this.Items.find((user) => user.CompanyLoginId === companyId && user.Username === userName);
  }

  LookupIsLastCompanyUserByUserId(userId: number): boolean {
    const companyId = this.ByUserId(userId)?.CompanyLoginId;
    return !this.Items.some((user) => user.Id !== userId && user.CompanyLoginId === companyId);
  }

  /** To be called whenever the device is tidied up. */
  noteUpkeep() {
    const [, latest = 0] = this.PersistedState.UpkeepMoments;
    if (Math.abs(Date.now() - latest) < dayMs / 2) return;
    this.PersistedState.UpkeepMoments = [latest, Date.now()];
    void orLater(this.persistState());
  }

  /** Whether he was deleted from this device, or hasn't worked with it for so many days. */
  hasLeft(userId: number, days: number): boolean {
    // Whom the store could not name is no stranger.
    if (this.lacksRows) return false;
    const user = this.ByUserId(userId);
    if (!user) return true;
    // A phone's clock may be years ahead for a while: he has left only if two days say so.
    const moment = Math.min(...this.PersistedState.UpkeepMoments);
    // A full phone may not have noted when it saw somebody, who then isn't known to be gone.
    const { LastServerActivityTimestamp: seen } = user;
    return seen > 0 && moment - seen > days * dayMs;
  }

  /** Brings the user's entry in step with his record. */
  takeOver(user: EoUser) {
    const entry = this.ByUserId(user.Id);
    if (entry) entry.assign(user);
    else this.Items.push(user.clone());
  }

  rememberPassword() {
    return this.setRememberPassword(this.Session.CompanySettings.Item.RememberPassword);
  }

  /** What one company allows counts for all its users on this device. */
  async setRememberPassword(value: number) {
    if (!this.Session.Started || !(await this.sessionIsReady())) return;
    const current = this.Session.User.Item;
    // The user of the tutorial isn't one of this device.
    if (this.Session.InTutorialMode || !current.IsPersisted) return;
    this.takeOver(current);
    const users = this.Items.filter((user) => user.CompanyLoginId === current.CompanyLoginId);
    for (const user of [...users, current]) {
      user.RememberPassword = value;
      if (value === RememberPasswordOption.Dont) user.Password = "";
    }
    await this.persistSessionData();
  }
}
