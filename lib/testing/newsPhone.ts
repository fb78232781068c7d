import { vi } from "vitest";
import { CompanyBasedQVRetryableEntity } from "../base/CompanyBasedQVRetryableEntity";
import { EoQVResult } from "../base/EoQVResult";
import { KVOError } from "../base/KVOError";
import { PersistedEntityBase } from "../base/PersistedEntityBase";
import { QuorvaMsgEntityBase } from "../base/QuorvaMsgEntityBase";
import {
  PostItemSendAction,
  QuorvaRetryableMsgDefinitionBase,
} from "../base/QuorvaRetryableMsgDefinitionBase";
import type { DirtyObjectsInfoKey } from "../base/Session";
import { SessionMultipleCompanyBasedQVRetryable } from "../base/SessionMultipleCompanyBasedQVRetryable";
import { field } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { cancelTimers } from "../helpers/timers";
import { FakeDataStore } from "./fakeDataStore";
import { FakeSession } from "./fakeSession";

/** What the server hears: the news of one thing, each with a higher number than the one before. */
export class EoQVNews extends QuorvaMsgEntityBase {
  Thing = "";
  No = 0;
  Driver = 0;
}

abstract class EoNews extends CompanyBasedQVRetryableEntity {
  @field("string") Thing = "";
  @field("int") No = 0;

  tell(thing: string): EoQVNews {
    return make(EoQVNews, { Thing: thing, No: this.No, Driver: this.UserId });
  }
}

/** Starts and ends of rides: one at a time, and those of one ride in their order whatever happens. */
class QVMsgRide extends QuorvaRetryableMsgDefinitionBase<EoRideNews> {
  override get PostSendAction() {
    return PostItemSendAction.Delete;
  }
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Rides";
  }
  override get Subject() {
    return this.Item.Thing;
  }
  override getQuorvaMessage() {
    return this.Item.tell(this.Item.Thing);
  }
}
export class EoRideNews extends EoNews {
  @field() readonly RM_Ride = new QVMsgRide(this);
}

/** Texts with two kinds of news, which stay on the device. */
class QVMsgText extends QuorvaRetryableMsgDefinitionBase<EoText> {
  override get PostSendAction() {
    return PostItemSendAction.Persist;
  }
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageSend";
  }
  override getQuorvaMessage() {
    return this.Item.tell(this.Item.Thing);
  }
}
class QVMsgTextRead extends QVMsgText {
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "ChatMessageRead";
  }
  override getQuorvaMessage() {
    return this.Item.tell(`${this.Item.Thing} read`);
  }
}
export class EoText extends EoNews {
  @field() readonly RM_Text = new QVMsgText(this);
  @field() readonly RM_TextRead = new QVMsgTextRead(this);
}

/** Scans, many at a time. */
class QVMsgScanned extends QuorvaRetryableMsgDefinitionBase<EoScanned> {
  override get PostSendAction() {
    return PostItemSendAction.Delete;
  }
  override get DirtyObjectsInfoKey(): DirtyObjectsInfoKey {
    return "Traces";
  }
  override get SendBatchSize() {
    return 5;
  }
  override getQuorvaMessage() {
    return this.Item.tell(this.Item.Thing);
  }
}
export class EoScanned extends EoNews {
  @field() readonly RM_Scanned = new QVMsgScanned(this);
}

// The names of their timers begin with those of the classes.
class RidesQueue extends SessionMultipleCompanyBasedQVRetryable<EoRideNews> {}
class TextsQueue extends SessionMultipleCompanyBasedQVRetryable<EoText> {}
class ScansQueue extends SessionMultipleCompanyBasedQVRetryable<EoScanned> {}
class EoState extends PersistedEntityBase {}

const openQueues = (session: FakeSession) => ({
  rides: new RidesQueue(EoState, session, EoRideNews),
  texts: new TextsQueue(EoState, session, EoText),
  scans: new ScansQueue(EoState, session, EoScanned),
});

type Queue = SessionMultipleCompanyBasedQVRetryable<EoNews>;
type NewsMessage = QVMsgRide | QVMsgText | QVMsgScanned;

const minute = 60_000;
const attemptsThatHoldUpOthers = 5;

/** What becomes of a message on its way. Only the first two reach the server. */
type Fate = "answered" | "answer lost" | "lost" | "misunderstood";

/** Three send queues on a phone that two drivers of one company share, and the company's server. */
export class NewsPhone {
  readonly store = new FakeDataStore();
  /** All that the drivers did. */
  readonly told: EoQVNews[] = [];
  /** All that the server processed, in this order. */
  readonly processed: EoQVNews[] = [];
  /** What it should not have got, or not then. */
  readonly faults: string[] = [];
  fateOf: (message: EoQVNews) => Fate = () => "answered";
  session!: FakeSession;
  queues!: ReturnType<typeof openQueues>;
  #connection = {};
  readonly #confirmed = new Set<string>();
  readonly #attempts = new Map<string, number>();

  async start(driver = 7): Promise<this> {
    this.session = new FakeSession(this.store);
    this.session.Quorva.answer = (message) => this.#answer(message as EoQVNews);
    this.queues = openQueues(this.session);
    for (const queue of this.#all) await queue.initialize();
    await this.logIn(driver);
    return this;
  }

  get #all(): Queue[] {
    return Object.values(this.queues);
  }

  get hasUnstoredWork(): boolean {
    return this.#all.some((queue) => queue.hasUnstoredWork);
  }

  /** Whether anything is left to send or to store. */
  get isBusy(): boolean {
    const groups = Object.values(this.session.DirtyObjectInfo);
    return groups.some((group) => group.CountSendReady + group.CountHeldBack > 0) || this.hasUnstoredWork;
  }

  /** Works with a store that fails, too: the driver then lacks what it holds. */
  async logIn(driver: number) {
    this.session.User.Item.Id = driver;
    this.session.State = { IsOver: false };
    Object.assign(this.session, { Started: true, SessionDataLoaded: false });
    await this.load();
    this.session.SessionDataLoaded = true;
    this.session.OnSessionDataLoaded.triggerEvent();
    if (!this.session.Quorva.IsAuthenticated) this.changeLine();
  }

  async load() {
    await Promise.allSettled(this.#all.map((queue) => queue.loadSessionData()));
  }

  /** The session waits for a while until everything is sent. */
  async logOff(patience: number) {
    this.session.LogoffPending = true;
    this.session.OnStopping.triggerEvent();
    await vi.advanceTimersByTimeAsync(patience);
    this.session.State.IsOver = true;
    for (const queue of this.#all) await queue.stop();
    await vi.advanceTimersByTimeAsync(2000);
    for (const queue of this.#all) await queue.clearSession();
    if (this.session.Quorva.IsAuthenticated) this.changeLine();
    Object.assign(this.session, { Started: false, LogoffPending: false });
  }

  /** The page is gone with everything in memory. */
  async restart() {
    this.session.Started = false;
    this.#connection = {};
    cancelTimers("");
    await this.start(this.session.User.Item.Id);
  }

  /** Loses the line to the server, or has it back. */
  changeLine() {
    this.#connection = {};
    if (this.session.Quorva.IsAuthenticated) this.session.Quorva.disconnect();
    else this.session.Quorva.authenticate();
  }

  /** The driver does something, and doesn't look whether it is stored. */
  tell(message: NewsMessage) {
    message.Item.No = this.told.length + 1;
    const queue = this.#all.find((candidate) => message.Item instanceof candidate.ItemConstructor) as Queue;
    queue.flagDirtyAndScheduleSending(message).catch(() => {});
    this.told.push(message.getQuorvaMessage());
  }

  tellOfRide = (ride: string) => this.tell(make(EoRideNews, { Thing: ride }).RM_Ride);
  tellText = (text: string) => this.tell(make(EoText, { Thing: text }).RM_Text);
  scan = (code: string) => this.tell(make(EoScanned, { Thing: code }).RM_Scanned);

  async #answer(message: EoQVNews): Promise<EoQVResult> {
    const connection = this.#connection;
    this.#attempts.set(keyOf(message), (this.#attempts.get(keyOf(message)) ?? 0) + 1);
    const fate = this.fateOf(message);
    await later(500);
    if (fate === "misunderstood") return new EoQVResult();
    const arrives = connection === this.#connection && fate !== "lost";
    if (arrives) this.#process(message);
    if (!arrives || fate === "answer lost") {
      await later(3 * minute);
      throw new KVOError("The server didn't answer", true);
    }
    this.#confirmed.add(keyOf(message));
    return EoQVResult.new(1, true);
  }

  #process(message: EoQVNews) {
    const before = this.processed.findLast(({ Thing }) => Thing === message.Thing);
    if (before && message.No < before.No) this.faults.push(`${keyOf(message)} after ${keyOf(before)}`);
    if (this.#confirmed.has(keyOf(message))) this.faults.push(`${keyOf(message)} again`);
    const overtaken = this.told.find(
      (news) => news.No < message.No && this.#mayNotBeOvertaken(news, message),
    );
    if (overtaken) this.faults.push(`${keyOf(message)} before ${keyOf(overtaken)}`);
    this.processed.push(message);
  }

  /** News of rides go out one at a time. */
  #mayNotBeOvertaken(earlier: EoQVNews, later: EoQVNews): boolean {
    const areOfRides = earlier.Thing.startsWith("ride") && later.Thing.startsWith("ride");
    const isWaiting = !this.#confirmed.has(keyOf(earlier)) && earlier.Driver === later.Driver;
    return areOfRides && isWaiting && !this.#isStuck(earlier);
  }

  /** It has failed too often itself, or waits behind such news of the same ride. */
  #isStuck({ Thing, No }: EoQVNews): boolean {
    const before = this.told.filter((news) => news.Thing === Thing && news.No <= No);
    const hasFailed = (key: string) => (this.#attempts.get(key) ?? 0) >= attemptsThatHoldUpOthers;
    return before.map(keyOf).some((key) => hasFailed(key) && !this.#confirmed.has(key));
  }
}

export const keyOf = ({ Thing, No }: EoQVNews) => `${Thing} ${No}`;

const later = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
