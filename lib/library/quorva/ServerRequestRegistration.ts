import { EntityBase } from "../../base/EntityBase";
import { field, type RecordClass } from "../../helpers/fieldRegistry";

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
  /** Ahead of everything that waits. */
  readonly upfront?: boolean;
  readonly setCancelCallback?: (cancel: () => void) => void;
  /** Its sender cannot ask again and wants to know that the connection failed. */
  readonly failsWithConnection?: boolean;
}

/** What the queue does once it knows how a request ended. */
export interface RequestOutcome<T extends object = object> {
  readonly answer: (answer: T) => void;
  readonly cancelled: (reason: string) => void;
  /** The request will never be answered. Most senders learn that from the connection failure. */
  readonly dropped?: () => void;
}

/** One entry of the request queue; only its fields ever appear in a log. */
export class ServerRequestRegistration extends EntityBase {
  @field() readonly RequestPackage: object;
  @field() readonly Reference: string;
  @field() readonly NeverRetry: boolean;
  @field() readonly NeedsToBeAuthenticated: boolean;
  /** How often it went out. */
  @field() RetryCount = 0;
  /** Its answer has arrived and is being handed over. */
  isAnswered = false;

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

  get isWaitingForAResult(): boolean {
    return this.request.returnTypeConstructor !== undefined && this.outcome !== undefined;
  }

  canBeSendNow(isAuthenticated: boolean): boolean {
    if (this.isAnswered) return false;
    if (!this.NeverRetry) return isAuthenticated;
    return this.RetryCount === 0 && (isAuthenticated || !this.NeedsToBeAuthenticated);
  }

  /** "ResponseTasks" answers whoever expects `EoQVResponseTasks`; some classes leave the "Response" out. */
  isAnsweredBy(type: string, id: number | undefined): boolean {
    const expected = this.request.returnTypeConstructor?.name.replace(/^eo/i, "").replace(/^qv/i, "");
    if (!expected || this.isAnswered) return false;
    return (expected === type || expected === type.replace("Response", "")) && (!this.Id || this.Id === id);
  }
}
