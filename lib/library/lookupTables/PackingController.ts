/*
 * Fetches the company's packing lists when the settings show another sequence than the stored one,
 * and looks packings up by id. requestPackingList does the comparing, gets the answer through
 * fetchRecord and replaces both lists and their Sequence together before it stores and tells. The
 * inherited `fetching` flag keeps a second request out while one is on its way.
 */
import { mayBeMistake } from "../../base/OfficeRecord";
import { dayMs } from "../../helpers/dates";
import type { CompanySettingsController } from "../session/companySettings/CompanySettingsController";
import { type EoPacking, EoPackingList, EoPackingState, EoQVResponsePackingList } from "./EoPacking";
import { OnPackingListsChangedEvent } from "./EventTypes";
import { VersionedRecordController, type VersionedRecordSession } from "./VersionedRecordController";

/** The server keeps no version of its lists: they are fetched each time, and drivers add no packings to tasks. */
const withoutVersion = -2;

type PackingSession = VersionedRecordSession & {
  readonly CompanySettings: Pick<CompanySettingsController, "setRegistrationEmballage">;
};

/** Keeps the company's packings. */
export class PackingController extends VersionedRecordController<EoPackingList, EoPackingState> {
  declare readonly Session: PackingSession;

  readonly OnChanged = new OnPackingListsChangedEvent(this, this);

  constructor(session: PackingSession) {
    super(EoPackingState, session, EoPackingList);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    this.requestAtNewVersions("PackingListSequence", () => this.requestPackingList());
  }

  get PackingList(): EoPacking[] {
    return this.Item.PackingList;
  }

  get PackagingForGoodEditing(): EoPacking[] {
    return this.Item.PackagingForGoodEditing;
  }

  HasPackagingInPackingList(id: number): boolean {
    return this.lookupPackaging(id) !== undefined;
  }

  lookupPackaging(id: number): EoPacking | undefined {
    return this.PackingList.find((packing) => packing.Id === id);
  }

  /** Also finds what only a single good can be packed in. */
  lookupPackagingForName(id: number): EoPacking | undefined {
    return this.lookupPackaging(id) ?? this.PackagingForGoodEditing.find((packing) => packing.Id === id);
  }

  async requestPackingList(): Promise<void> {
    const { CompanySettings } = this.Session;
    const { PackingListSequence } = CompanySettings.Item;
    if (this.fetching) return;
    // For a server without versions the comparison is skipped, so a stored Sequence of -2 does not
    // prevent a new fetch. With 7 in both places the method stops here.
    if (PackingListSequence === withoutVersion) CompanySettings.setRegistrationEmballage(false);
    else if (PackingListSequence === this.Item.Sequence) return;

    const answer = await this.fetchRecord("RequestPackingList", EoQVResponsePackingList);
    // Returns with the stored lists untouched and does not clear `fetching` itself. That is left
    // to fetchRecord's retry or to a new connection.
    if (!answer) return;
    const isEmptied = this.PackingList.length > 0 && answer.PackingList.Items.length === 0;
    if (mayBeMistake(this, isEmptied, dayMs)) {
      // NaN equals no number, not even itself, so the sequences differ at the next comparison and
      // the list can be fetched again once `fetching` is cleared. Until then the old packings stay
      // in use.
      this.Item.Sequence = Number.NaN;
      return this.persistSessionData();
    }
    this.Item.PackingList = answer.PackingList.Items;
    this.Item.PackagingForGoodEditing = answer.PackagingForGoodEditing.Items;
    this.Item.Sequence = answer.Sequence;
    // Cleared before the waiting below, so that a newer sequence that comes in while this one is
    // being stored can still start its own request.
    this.fetching = false;
    await this.persistSessionData();
    this.OnChanged.triggerEvent(this.Item);
    await CompanySettings.persistSessionData();
  }
}
