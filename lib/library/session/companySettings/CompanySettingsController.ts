import type { Session } from "../../../base/Session";
import { SessionSinglePersistedEntity } from "../../../base/SessionSinglePersistedEntity";
import { requireUser } from "../../../base/sessionRows";
import { debugLog } from "../../../helpers/debugLog";
import type { HasOperatorSettings } from "../../lookupTables/HasOperatorSettings";
import { stringifyToJsonForLogging } from "../logging/loggingJson";
import type { Credentials } from "../SessionState";
import { EoCompanySettings } from "./EoCompanySettings";
import { EoCompanySettingsState } from "./EoCompanySettingsState";
import { EoQVResponseSettingsCompany } from "./EoQVResponseSettingsCompany";
import { OnCompanySettingChangedEvent } from "./EventTypes";
import { mergeSettings } from "./mergeSettings";

type CompanySettingsSession = Session & Pick<Credentials, "CompanyId"> & HasOperatorSettings;

const operatorSettingsSequence = "SettingsOperatorSequence";

/**
 * Keeps the settings of the driver's company in step with the server: after every login of the link it asks for
 * them and tells which changed. Read them through `Item` each time, since a login puts another record there.
 */
export class CompanySettingsController extends SessionSinglePersistedEntity<
  EoCompanySettings,
  EoCompanySettingsState
> {
  declare readonly Session: CompanySettingsSession;

  readonly OnCompanySettingChanged = new OnCompanySettingChangedEvent(this, this);

  constructor(session: CompanySettingsSession) {
    super(EoCompanySettingsState, session, EoCompanySettings);
  }

  override async initialize() {
    await super.initialize();
    this.Session.Quorva.OnAuthenticated.subscribeToEvent(this, this.#requestCompanySettings);
  }

  override async loadSessionData() {
    const { CompanyId } = this.Session;
    await super.loadSessionData([["CompanyLoginId", "==", CompanyId]]);
    this.#trace("loadSessionData", this.Item.CompanyLoginId, this.Item);
    this.Item.CompanyLoginId = CompanyId;
  }

  /** Stores the record also before the session's data are loaded: every other record needs its `Id`. */
  override async persistSessionData() {
    if (this.Session.InTutorialMode) return;
    requireUser(this.Session);
    this.updateAuthenticationProperties();
    this.#trace("persistSessionData", this.Item.CompanyLoginId, this.Item);
    await this.unstored.store([this.Item]);
  }

  getCompanySettingsForCompanyLoginId(companyLoginId: string): Promise<EoCompanySettings | null> {
    return this.Session.DataStore.loadObjectByCustomFilter(EoCompanySettings, [
      ["CompanyLoginId", "==", companyLoginId],
    ]);
  }

  /** Stores the version of the logo that was just received. */
  async SetLogoSequence(sequence: number) {
    this.Item.LogoSequence = sequence;
    await this.persistSessionData();
  }

  updateAuthenticationProperties() {
    this.Item.CompanyLoginId = this.Session.CompanyId;
  }

  /** Reaches the store with the next `persistSessionData`. */
  setRegistrationEmballage(mayAddPackings: boolean) {
    this.Item.RegistrationEmballage = mayAddPackings;
  }

  readonly #requestCompanySettings = async () => {
    const { State } = this.Session;
    const answer = await this.#askServer();
    if (!answer || State.IsOver) return;
    this.#trace("__requestCompanySettings newCompanySettings", answer);
    this.#takeOver(answer);
    await this.persistSessionData();
  };

  async #askServer(): Promise<EoQVResponseSettingsCompany | undefined> {
    const type = EoQVResponseSettingsCompany;
    const request = this.Session.Quorva.sendRequest("RequestSettingsCompany", type, true);
    return this.orAskAgain(request, this.#requestCompanySettings).catch(() => undefined);
  }

  #takeOver(answer: EoQVResponseSettingsCompany) {
    const settings = this.Item;
    const changes = mergeSettings(settings, answer);
    for (const { name, oldValue, newValue } of changes) {
      this.OnCompanySettingChanged.triggerEvent(settings, name, oldValue, newValue);
    }
    const { OperatorSettings, User } = this.Session;
    if (changes.some(({ name }) => name === operatorSettingsSequence)) return;
    if (OperatorSettings.Item.UserId === User.Item.Id) return;
    // The operator settings in memory are another driver's: this makes their owner ask for those of this one.
    this.#trace("__requestCompanySettings operator settings belong to another user");
    const sequence = settings.SettingsOperatorSequence;
    this.OnCompanySettingChanged.triggerEvent(settings, operatorSettingsSequence, 0, sequence);
  }

  #trace(...details: unknown[]) {
    debugLog("COMPANY", () => stringifyToJsonForLogging(details) ?? "");
  }
}
