import { LogLevel } from "../../base/ILogging";
import { KVOError, RefusedError } from "../../base/KVOError";
import { SessionMultipleEntity } from "../../base/SessionMultipleEntity";
import { DeleteDirectory } from "../../helpers/files";
import { change } from "../../helpers/make";
import { whenSettingsChange } from "../session/companySettings/whenSettingsChange";
import { EoLogo, EoLogosState, EoQVResponseLogo } from "./EoLogo";
import { OnLogosChangedEvent } from "./EventTypes";
import type { LogosSession } from "./LogosSession";
import { logoDataUrl, logoFolder, logoPath, readLogoUrl, writeLogo } from "./logoFiles";
import { deleteUnusedLogos, findLogo, storeLogo } from "./logoRecords";

const lookupDelayMs = 2000;
const connectionCheckMs = 1000;

interface PendingFetch {
  readonly logo: Promise<EoLogo>;
  /** Nobody who waits for it wants events. */
  skipEvents: boolean;
}

/**
 * Gets the logos of the company and of its tasks when they are needed, each once in a session, and keeps their
 * pictures on the device. `Items` are those of this session.
 */
export class LogosController extends SessionMultipleEntity<EoLogo, EoLogosState> {
  declare readonly Session: LogosSession;

  readonly OnLogoChanged = new OnLogosChangedEvent(this, this);
  /** Raised after `OnLogoChanged` when it is the company's own. */
  readonly OnDefaultLogoChanged = new OnLogosChangedEvent(this, this);

  readonly #pending = new Map<number, PendingFetch>();
  /** Each task list names them again. */
  readonly #refused = new Set<number>();

  constructor(session: LogosSession) {
    super(EoLogosState, session, EoLogo);
  }

  get DefaultLogo(): EoLogo | undefined {
    return this.byLogoId(this.Session.CompanySettings.Item.LogoId);
  }

  byLogoId(logoId: number): EoLogo | undefined {
    return this.Items.find((logo) => logo.LogoId === logoId);
  }

  override async initialize(): Promise<void> {
    await super.initialize();
    const { Tasks, OnStopped } = this.Session;
    whenSettingsChange(this.Session, ["LogoId", "LogoSequence"], this, () => this.#takeOverCompanyLogo());
    Tasks.OnTasksChanged.subscribeToEvent(this, (tasks, receivedByQuorva) => {
      if (receivedByQuorva) for (const { Details } of tasks) this.#prepare(Details.LogoId, Details.LogoSeq);
    });
    OnStopped.subscribeToEvent(this, () => {
      this.cancelTimers("Fetch_Logo_Delay_");
      this.#forgetSession();
    });
  }

  async loadSessionData(): Promise<void> {
    const { InTutorialMode, User, CompanySettings, State } = this.Session;
    const { IsPersisted, LogoId, LogoSequence } = CompanySettings.Item;
    if (InTutorialMode || !User.Item.IsPersisted || !IsPersisted || LogoId <= 0) return this.clearSession();
    // Nobody waits for it: the driver sees his stops first.
    this.rescheduleTimerInSession("CompanyLogo", lookupDelayMs, async () => {
      this.log("Looking up companylogo");
      await deleteUnusedLogos(this.Session, (text) => this.#logFlow(text));
      if (LogoSequence > 0 && !State.IsOver) this.#prepare(LogoId, LogoSequence);
    });
  }

  /** The tutorial's company has no logos. */
  loadSessionTutorialData(): Promise<void> {
    return this.clearSession();
  }

  /** Each logo is stored when it arrives. */
  async persistSessionData(): Promise<void> {}

  override async clearSession(): Promise<void> {
    this.#forgetSession();
    await super.clearSession();
  }

  /** The logo with its `Url`. A newer version of a logo that this session has already shown comes with the next one. */
  lookupOrFetchLogo(logoId: number, sequence: number, skipEvents = false): Promise<EoLogo> {
    this.logInsane("lookupOrFetchLogo", logoId);
    const pending = this.#pending.get(logoId);
    if (pending) {
      pending.skipEvents &&= skipEvents;
      return pending.logo;
    }
    const known = this.byLogoId(logoId);
    // One without is left over from a fetch that failed.
    if (known?.Url) return Promise.resolve(known);

    const fetch = { logo: this.#loadOrRequest(logoId, sequence), skipEvents };
    this.#pending.set(logoId, fetch);
    const end = () => {
      if (this.#pending.get(logoId) === fetch) this.#pending.delete(logoId);
    };
    fetch.logo.then(end, (error) => {
      if (error instanceof RefusedError) this.#refused.add(logoId);
      this.debugLogException("FlowLogic", error, `lookupOrFetchLogo ${logoId}`);
      end();
    });
    return fetch.logo;
  }

  /** Never fails: a company without logos has no folder either. */
  async deleteCompanyLogoDir(companyId: string): Promise<void> {
    const folder = logoFolder(companyId);
    this.log("deleting company logo directory");
    await DeleteDirectory(folder).catch(() => this.#logFlow(`Could not delete logo directory: ${folder}`));
  }

  /** Another company's logos have the same numbers. */
  #forgetSession() {
    this.#pending.clear();
    this.#refused.clear();
    this.replaceCollection([]);
  }

  /** For those who learn by event that the logo is there; a failure is in the log already. */
  #prepare(logoId: number, sequence: number) {
    if (logoId > 0 && !this.#refused.has(logoId)) this.lookupOrFetchLogo(logoId, sequence).catch(() => {});
  }

  async #takeOverCompanyLogo(): Promise<void> {
    const { CompanySettings } = this.Session;
    const { LogoId, LogoSequence } = CompanySettings.Item;
    if (LogoId <= 0 || LogoSequence <= 0) {
      this.replaceCollection([]);
      return;
    }
    await this.lookupOrFetchLogo(LogoId, LogoSequence);
    await CompanySettings.persistSessionData();
  }

  async #loadOrRequest(logoId: number, sequence: number): Promise<EoLogo> {
    const stored = await findLogo(this.Session, logoId, sequence);
    if (!stored) return this.requestEntitiesFromQuorva(logoId);
    return this.#loadFileUrlAndPersist(this.#use(logoId, stored.Sequence));
  }

  async requestEntitiesFromQuorva(logoId: number, isRepeated = false): Promise<EoLogo> {
    this.logInsane("requestEntitiesFromQuorva", logoId);
    const { Quorva } = this.Session;
    while (!this.Session.Started || !Quorva.IsAuthenticated) {
      await this.rescheduleTimerPromise(`Fetch_Logo_Delay_${logoId}`, connectionCheckMs);
    }
    const answer = await Quorva.sendRequest(
      "RequestLogo",
      EoQVResponseLogo,
      false,
      ["LogoId"],
      [logoId],
      true,
    );
    if (!answer) throw new KVOError(`Logo ${logoId} was not answered`);
    return this.handleNewQuorvaResponse(answer, isRepeated);
  }

  async handleNewQuorvaResponse(answer: EoQVResponseLogo, isRepeated = false): Promise<EoLogo> {
    const logo = this.#use(answer.LogoId, answer.Sequence);
    logo.Url = logoDataUrl(answer.Data);
    try {
      await storeLogo(this.Session, logo);
      await writeLogo(this.#pathOf(logo), answer.Data);
    } catch (error) {
      this.debugLogException("DataStorage", error, "handleNewQuorvaResponse");
      return this.#announce(logo);
    }
    const { CompanySettings } = this.Session;
    if (CompanySettings.Item.LogoId === logo.LogoId) {
      this.inBackground(CompanySettings.SetLogoSequence(logo.Sequence), "SetLogoSequence");
    }
    return this.#loadFileUrlAndPersist(logo, isRepeated);
  }

  /** A file that can't be read is asked for again, once; after that the data in memory have to do. */
  async #loadFileUrlAndPersist(logo: EoLogo, isRepeated = false): Promise<EoLogo> {
    try {
      logo.Url = await readLogoUrl(this.#pathOf(logo));
    } catch {
      if (!isRepeated) return this.requestEntitiesFromQuorva(logo.LogoId, true);
    }
    // Only when it was last used, which a full device may forget.
    this.inBackground(storeLogo(this.Session, logo), "storing when a logo was used");
    return this.#announce(logo);
  }

  #announce(logo: EoLogo): EoLogo {
    const fetch = this.#pending.get(logo.LogoId);
    if (!fetch || fetch.skipEvents) return logo;
    this.OnLogoChanged.triggerEvent(logo);
    if (logo.LogoId === this.Session.CompanySettings.Item.LogoId)
      this.OnDefaultLogoChanged.triggerEvent(logo);
    return logo;
  }

  /** The session's record of the logo, marked as used now. */
  #use(LogoId: number, Sequence: number): EoLogo {
    const logo = this.byLogoId(LogoId) ?? new EoLogo();
    if (!this.Items.includes(logo)) this.Items.push(logo);
    const CompanyId = this.Session.CompanySettings.Item.Id;
    return change(logo, { LogoId, Sequence, CompanyId, LastUsed: Date.now() });
  }

  #pathOf({ LogoId }: EoLogo): string {
    return logoPath(this.Session.CompanyId, LogoId);
  }

  #logFlow(text: string) {
    this.debugLogText("FlowLogic", LogLevel.Normal, text);
  }
}
