import { mayBeMistake } from "../../base/OfficeRecord";
import { assignNonObjectProperties } from "../../helpers/serialization";
import { quorvaSupportsActivities } from "../../helpers/serverCapabilities";
import type { HasActivityEngine } from "../activityEngine/HasActivityEngine";
import {
  EoOperatorSettings,
  EoOperatorSettingsState,
  EoQVResponseSettingsOperator,
} from "./EoOperatorSettings";
import { OnOperatorSettingChangedEvent } from "./EventTypes";
import { VersionedRecordController, type VersionedRecordSession } from "./VersionedRecordController";

/** A shift that runs while the office switches hours off goes on for so long: its end would take what he has yet to say. */
const hoursMs = 10 * 60_000;

type OperatorSettingsSession = VersionedRecordSession & HasActivityEngine;

/** Keeps what the office lets the logged-in driver do with the app. */
export class OperatorSettingsController extends VersionedRecordController<
  EoOperatorSettings,
  EoOperatorSettingsState
> {
  declare readonly Session: OperatorSettingsSession;

  readonly OnOperatorSettingChanged = new OnOperatorSettingChangedEvent(this, this);

  constructor(session: OperatorSettingsSession) {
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
    const areEnding = this.Item.ActivitiesEnabled && !answer.ActivitiesEnabled;
    // Who hasn't begun his shift has nothing to lose, and may wait for it: without a position he works only without hours.
    if (mayBeMistake(this, areEnding && this.Session.ActivityEngine.isOperational, hoursMs)) {
      answer.ActivitiesEnabled = true;
      answer.Sequence = Number.NaN;
      this.execOnceWithinInSession("HoursOff", hoursMs, () => this.requestOperatorSettings());
    }
    const changes: [name: string, oldValue: unknown, newValue: unknown][] = [];
    assignNonObjectProperties(true, answer, this.Item, (...change) => changes.push(change));
    this.fetching = false;
    await this.persistSessionData();
    for (const change of changes) this.OnOperatorSettingChanged.triggerEvent(this.Item, ...change);
  }
}
