import { assignNonObjectProperties } from "../../helpers/serialization";
import { quorvaSupportsActivities } from "../../helpers/serverCapabilities";
import {
  EoOperatorSettings,
  EoOperatorSettingsState,
  EoQVResponseSettingsOperator,
} from "./EoOperatorSettings";
import { OnOperatorSettingChangedEvent } from "./EventTypes";
import { VersionedRecordController, type VersionedRecordSession } from "./VersionedRecordController";

/** Keeps what the office lets the logged-in driver do with the app. */
export class OperatorSettingsController extends VersionedRecordController<
  EoOperatorSettings,
  EoOperatorSettingsState
> {
  readonly OnOperatorSettingChanged = new OnOperatorSettingChangedEvent(this, this);

  constructor(session: VersionedRecordSession) {
    super(EoOperatorSettingsState, session, EoOperatorSettings);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.requestAtNewVersions("SettingsOperatorSequence", () => this.requestOperatorSettings());
  }

  async requestOperatorSettings(): Promise<void> {
    const { VersionKarvo, SettingsOperatorSequence } = this.Session.CompanySettings.Item;
    if (!quorvaSupportsActivities(VersionKarvo)) return this.storeDefaults();
    if (SettingsOperatorSequence === this.Item.Sequence || this.fetching) return;

    const answer = await this.fetchRecord("RequestSettingsOperator", EoQVResponseSettingsOperator);
    if (!answer) return;
    const changes: [name: string, oldValue: unknown, newValue: unknown][] = [];
    assignNonObjectProperties(true, answer, this.Item, (...change) => changes.push(change));
    this.fetching = false;
    await this.persistSessionData();
    for (const change of changes) this.OnOperatorSettingChanged.triggerEvent(this.Item, ...change);
  }
}
