import { EntityBase } from "../../base/EntityBase";
import { field, type RecordClass } from "../../helpers/fieldRegistry";
import type { Received } from "./receivedMessages";

/** What is to go to the server, and how. */
export interface ServerRequest<T extends object = object> {
  /** A message, a plain record with a `type`, or the list that holds a control text. */
  readonly requestPackage: object;
  /** The sender's own name for it. */
  readonly reference: string;
  /** It carries no id of its own: the first answer of the expected type is its answer. */
  readonly skipID?: boolean;
  /** It goes out once, and is dropped when the connection fails. Otherwise it goes out until it is answered. */
  readonly neverRetry?: boolean;
  readonly needsToBeAuthenticated?: boolean;
  /** The class of the answer; without one, none is expected. */
  readonly returnTypeConstructor?: RecordClass<T>;
  /** Ahead of everything that waits, and at once. */
  readonly upfront?: boolean;
  /** At once, in its turn: the driver waits for it. */
  readonly isAwaited?: boolean;
  readonly setCancelCallback?: (cancel: () => void) => void;
  /** Time for the server to answer on a line that holds; some minutes when missing. */
  readonly patienceMs?: number;
  /** A server that gives no usable answer is asked a few times more before the sender is told. */
  readonly asksAgain?: boolean;
}

/** Every request ends with one of these. */
export interface RequestOutcome<T extends object = object> {
  /** Without a value when none was expected and the request has gone out. */
  readonly answer: (answer: Received<T>) => void;
  readonly fail: (reason: unknown) => void;
}

const usualPatienceMs = 180_000;

const pausesMs = [15_000, 60_000, 300_000];

/** One entry of the request queue; only its fields ever appear in a log. */
export class ServerRequestRegistration extends EntityBase {
  @field() readonly RequestPackage: object;
  @field() readonly Reference: string;
  @field() readonly NeverRetry: boolean;
  @field() readonly NeedsToBeAuthenticated: boolean;
  /** How often it went out. */
  @field() RetryCount = 0;
  readonly createTimestamp = Date.now();
  /** Of the last time; 0 for what hasn't happened. */
  sendTimestamp = 0;
  receiveTimestamp = 0;
  cancelTimestamp = 0;
  /** Its answer has arrived and is being handed over. */
  isAnswered = false;
  /** When the server's time to answer is over or, after an answer of no use, when it is asked again. */
  dueAt: number | undefined;
  /** An answer came without its list. */
  gotNoList = false;
  #pausesMade = 0;

  constructor(
    readonly request: ServerRequest,
    readonly outcome?: RequestOutcome,
  ) {
    super();
    this.RequestPackage = request.requestPackage;
    this.Reference = request.reference;
    this.NeverRetry = request.neverRetry ?? false;
    this.NeedsToBeAuthenticated = request.needsToBeAuthenticated ?? false;
  }

  get isAwaited(): boolean {
    return Boolean(this.request.upfront || this.request.isAwaited);
  }

  get isWaitingForAResult(): boolean {
    return this.request.returnTypeConstructor !== undefined && this.outcome !== undefined;
  }

  canBeSendNow(isAuthenticated: boolean): boolean {
    if (this.isAnswered || (this.RetryCount === 0 && this.dueAt)) return false;
    if (!this.NeverRetry) return isAuthenticated;
    return this.RetryCount === 0 && (isAuthenticated || !this.NeedsToBeAuthenticated);
  }

  noteSent() {
    this.RetryCount++;
    this.sendTimestamp = Date.now();
    if (this.isWaitingForAResult) this.dueAt = Date.now() + (this.request.patienceMs ?? usualPatienceMs);
  }

  /** Answers whether the server is asked again, after a pause. */
  postpone(): boolean {
    const pause = this.request.asksAgain ? pausesMs[this.#pausesMade] : undefined;
    if (pause === undefined) return false;
    this.#pausesMade++;
    this.#reopen(Date.now() + pause);
    return true;
  }

  /** At once: what the server says then, counts. Answers whether it is asked. */
  askForListAgain(): boolean {
    this.gotNoList = true;
    if (this.request.asksAgain) this.#reopen();
    return !this.isAnswered;
  }

  #reopen(dueAt?: number) {
    this.RetryCount = 0;
    this.isAnswered = false;
    this.dueAt = dueAt;
  }

  noteAnswer() {
    this.isAnswered = true;
    this.receiveTimestamp = Date.now();
  }

  /** "ResponseTasks" answers whoever expects `EoQVResponseTasks`; some classes leave the "Response" out. */
  isAnsweredBy(type: string, id: number | undefined): boolean {
    const expected = this.request.returnTypeConstructor?.name.replace(/^eo/i, "").replace(/^qv/i, "");
    if (!expected || this.isAnswered) return false;
    return (expected === type || expected === type.replace("Response", "")) && (!this.Id || this.Id === id);
  }
}
