import type { CompanyBasedEntity } from "../../base/CompanyBasedEntity";
import type { PersistedEntityBase } from "../../base/PersistedEntityBase";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { HasCompanySettings, Session } from "../../base/Session";
import { SessionSingleCompanyBasedEntity } from "../../base/SessionSingleCompanyBasedEntity";
import { orLater } from "../../base/UnstoredRecords";
import type { RecordClass } from "../../helpers/fieldRegistry";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { EoCompanySettings } from "../session/companySettings/EoCompanySettings";
import { type SettingName, whenSettingsChange } from "../session/companySettings/whenSettingsChange";

/** What these records need of the session. */
export type VersionedRecordSession = Session & HasCompanySettings<EoCompanySettings> & HasQuorva;

/** Owns one record of the company, of which the company settings tell the newest version (its `Sequence`). */
export abstract class VersionedRecordController<
  T extends CompanyBasedEntity,
  State extends PersistedEntityBase,
> extends SessionSingleCompanyBasedEntity<T, State> {
  declare readonly Session: VersionedRecordSession;

  /** A request is on its way, or the server has answered that it has nothing for this connection. */
  protected fetching = false;
  #request = async () => {};

  /** `request` decides by itself whether there is anything to ask for. */
  protected requestAtNewVersions(sequenceKey: SettingName, request: () => Promise<void>) {
    const { Quorva } = this.Session;
    this.#request = request;
    whenSettingsChange(this.Session, [sequenceKey], this, request);
    // What was on its way is lost with its connection.
    Quorva.OnConnectionInfo.subscribeToEvent(this, () => {
      this.fetching = false;
    });
    Quorva.OnAuthenticated.subscribeToEvent(this, async () => {
      if (await this.sessionIsReady()) await request();
    });
  }

  protected async fetchRecord<Answer extends QuorvaMsgEntityBase>(
    requestType: string,
    answerType: RecordClass<Answer>,
  ): Promise<Answer | undefined> {
    this.fetching = true;
    if (!(await this.sessionIsReady())) return undefined;
    return this.orAskAgain(this.Session.Quorva.sendRequest(requestType, answerType), () => {
      this.fetching = false;
      return this.#request();
    });
  }

  /** On a full device the record counts from now on and is stored later. */
  override async persistSessionData(): Promise<void> {
    await orLater(super.persistSessionData());
  }

  protected async storeDefaults(): Promise<void> {
    this._Item = new this.ItemConstructor();
    await this.persistSessionData();
  }
}
