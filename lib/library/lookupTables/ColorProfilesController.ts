import type { Session } from "../../base/Session";
import { EoColorProfile, EoColorProfilesState, EoQVResponseColorProfile } from "./EoColorProfile";
import { OnColorProfilesChangedEvent } from "./EventTypes";
import { VersionedRecordController, type VersionedRecordSession } from "./VersionedRecordController";

/** The session as the colour profile sees it. */
export interface ColorProfilesSession extends VersionedRecordSession {
  readonly CompanySettings: Session["CompanySettings"] & {
    readonly Item: { readonly ColorProfileSequence: number };
  };
}

/** Keeps the colours that the company gave the app. */
export class ColorProfilesController extends VersionedRecordController<EoColorProfile, EoColorProfilesState> {
  declare readonly Session: ColorProfilesSession;

  readonly OnColorProfilesChanged = new OnColorProfilesChangedEvent(this, this);

  constructor(session: ColorProfilesSession) {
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
