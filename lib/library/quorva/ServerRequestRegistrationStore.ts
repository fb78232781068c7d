import { EntityBase } from "../../base/EntityBase";
import { EndedError } from "../../base/KVOError";
import { wireType } from "../../base/QuorvaMsgEntityBase";
import { isNativeShell } from "../../helpers/platform";
import { timingOf } from "./requestTiming";
import {
  type RequestOutcome,
  type ServerRequest,
  ServerRequestRegistration,
} from "./ServerRequestRegistration";

const maxPackagesPerFrame = 50;
const longestLog = 1000;

/** Everything that is to go to the server, and everything sent that still waits for its answer, front first. */
export class ServerRequestRegistrationStore {
  /** How long the last requests took, for whoever examines the app in a browser; a phone keeps none. */
  readonly timestampLog: ReturnType<typeof timingOf>[] = [];
  #registrations: ServerRequestRegistration[] = [];
  #lastId = 0;

  get HasActiveRegistrations(): boolean {
    return this.#registrations.length > 0;
  }

  /** Whether the driver waits, with the screen in front of him, for something that has yet to go out. */
  get hasHighPriorityRegistration(): boolean {
    return this.#registrations.some(
      (registration) =>
        registration.isAwaited && registration.RetryCount === 0 && registration.canBeSendNow(true),
    );
  }

  hasRegistration(reference: string): boolean {
    return this.#registrations.some((registration) => registration.Reference === reference);
  }

  hasReadyToSendRegistration(isAuthenticated: boolean): boolean {
    return this.#registrations.some((registration) => registration.canBeSendNow(isAuthenticated));
  }

  /** Whether something has not even gone out once, though it could. */
  hasUnsentRegistration(isAuthenticated: boolean): boolean {
    return this.#registrations.some(
      (registration) => registration.RetryCount === 0 && registration.canBeSendNow(isAuthenticated),
    );
  }

  registerRequest<T extends object>(request: ServerRequest<T>, outcome?: RequestOutcome<T>) {
    const registration = new ServerRequestRegistration(request, outcome as RequestOutcome | undefined);
    const message = request.requestPackage as { Id?: number; type?: string };
    if (!request.skipID && registration.isWaitingForAResult) {
      registration.Id = ++this.#lastId;
      message.Id = registration.Id;
    }
    if (request.requestPackage instanceof EntityBase)
      message.type = wireType(request.requestPackage.constructor);

    const { upfront, setCancelCallback } = request;
    if (upfront) this.#registrations.unshift(registration);
    else this.#registrations.push(registration);
    setCancelCallback?.(() => {
      if (registration.isAnswered) return;
      registration.cancelTimestamp = Date.now();
      this.removeRegistration(registration);
      outcome?.fail(`cancelled request ${message.type} ${message.Id}`);
    });
  }

  removeRegistration(registration: ServerRequestRegistration) {
    this.#noteTiming(registration);
    this.#registrations = this.#registrations.filter((known) => known !== registration);
  }

  #noteTiming(registration: ServerRequestRegistration) {
    const { receiveTimestamp, cancelTimestamp } = registration;
    if (isNativeShell() || !(receiveTimestamp || cancelTimestamp)) return;
    this.timestampLog.push(timingOf(registration));
    if (this.timestampLog.length > longestLog) this.timestampLog.shift();
  }

  /** The request to which a message of this type and id is the answer. */
  lookupRegistration(type: string, id: number | undefined): ServerRequestRegistration | undefined {
    return this.#registrations.find((registration) => registration.isAnsweredBy(type, id));
  }

  /** The request that went out under this id and has no answer yet. */
  lookupSent(id: number | undefined): ServerRequestRegistration | undefined {
    const isSent = ({ Id, RetryCount, isAnswered }: ServerRequestRegistration) =>
      Id === id && RetryCount > 0 && !isAnswered;
    return id ? this.#registrations.find(isSent) : undefined;
  }

  /** Takes the packages of the next frame: first those that go out only once, then those that are repeated. */
  getRegistrationDataPackages(isAuthenticated: boolean, maxPackages = maxPackagesPerFrame) {
    const ready = this.#registrations.filter((registration) => registration.canBeSendNow(isAuthenticated));
    const frame = [
      ...ready.filter((registration) => registration.NeverRetry),
      // Those sent least come first: the others would keep them from ever going out.
      ...ready.filter((registration) => !registration.NeverRetry).sort((a, b) => a.RetryCount - b.RetryCount),
    ].slice(0, maxPackages);

    for (const registration of frame) registration.noteSent();
    const isDone = (registration: ServerRequestRegistration) =>
      frame.includes(registration) && !registration.isWaitingForAResult;
    this.#end(isDone, ({ outcome }) => outcome?.answer(undefined as never));
    return {
      packages: frame.map((registration) => registration.RequestPackage),
      expectedAnswers: frame.filter((registration) => registration.isWaitingForAResult).length,
    };
  }

  /** When the next registration is due. */
  get nextDue(): number | undefined {
    const moments = this.#registrations.flatMap(({ isAnswered, dueAt }) => (isAnswered ? [] : (dueAt ?? [])));
    return moments.length ? Math.min(...moments) : undefined;
  }

  /** Those whose answer is overdue. Those that had to wait before they go out again may do so now. */
  takeOverdue(now = Date.now()): ServerRequestRegistration[] {
    const due = this.#registrations.filter(({ isAnswered, dueAt }) => !isAnswered && dueAt && dueAt <= now);
    for (const registration of due) registration.dueAt = undefined;
    return due.filter((registration) => registration.RetryCount > 0);
  }

  /** Drops what belongs to the connection that ended, unless its answer came just before. */
  clearNonRetryable() {
    this.#drop((registration) => registration.NeverRetry && !registration.isAnswered);
    // Whatever is left goes out again over the next connection.
    for (const registration of this.#registrations) registration.dueAt = undefined;
  }

  clear() {
    this.#drop(() => true);
  }

  #drop(isDropped: (registration: ServerRequestRegistration) => boolean) {
    this.#end(isDropped, ({ outcome }) => outcome?.fail(new EndedError("The connection")));
  }

  #end(
    isEnded: (registration: ServerRequestRegistration) => boolean,
    tell: (registration: ServerRequestRegistration) => void,
  ) {
    const ended = this.#registrations.filter(isEnded);
    this.#registrations = this.#registrations.filter((registration) => !isEnded(registration));
    for (const registration of ended) tell(registration);
  }
}
