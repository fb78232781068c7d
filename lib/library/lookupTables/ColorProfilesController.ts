import { EoColorProfile, EoColorProfilesState, EoQVResponseColorProfile } from "./EoColorProfile";
import { OnColorProfilesChangedEvent } from "./EventTypes";
import { VersionedRecordController, type VersionedRecordSession } from "./VersionedRecordController";

/** Keeps the colours that the company gave the app. */
export class ColorProfilesController extends VersionedRecordController<EoColorProfile, EoColorProfilesState> {
  readonly OnColorProfilesChanged = new OnColorProfilesChangedEvent(this, this);

  constructor(session: VersionedRecordSession) {
    super(EoColorProfilesState, session, EoColorProfile);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.requestAtNewVersions("ColorProfileSequence", () => this.requestColorProfiles());
  }

  /** The tutorial shows the app's own colours. */
  override async loadSessionTutorialData(): Promise<void> {
    await this.clearSession();
    this.Item.Id = 4;
  }

  async requestColorProfiles(): Promise<void> {
    const { CompanySettings } = this.Session;
    const { ColorProfileSequence } = CompanySettings.Item;
    if (ColorProfileSequence <= 0) return this.storeDefaults();
    if (ColorProfileSequence === this.Item.Sequence || this.fetching) return;

    const answer = await this.fetchRecord("RequestColorProfile", EoQVResponseColorProfile);
    if (answer?.Success !== "irSuccess") return;
    this.Item.Data = answer.Data;
    this.Item.Sequence = answer.Sequence;
    this.fetching = false;
    await this.persistSessionData();
    this.OnColorProfilesChanged.triggerEvent(this.Item);
    await CompanySettings.persistSessionData();
  }
}
