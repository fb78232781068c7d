import { EntityBase } from "../../base/EntityBase";
import { wireType } from "../../base/QuorvaMsgEntityBase";
import {
  type RequestOutcome,
  type ServerRequest,
  ServerRequestRegistration,
} from "./ServerRequestRegistration";

/** The driver waits for these with the screen in front of him. */
const highPriorityRequestTypes = ["request_RequestCheckBarcodeExist", "request_RequestQuestionnairesProfile"];

const maxPackagesPerFrame = 50;

/** Everything that is to go to the server, and everything sent that still waits for its answer, front first. */
export class ServerRequestRegistrationStore {
  #registrations: ServerRequestRegistration[] = [];
  #lastId = 0;

  get HasActiveRegistrations(): boolean {
    return this.#registrations.length > 0;
  }

  get hasHighPriorityRegistration(): boolean {
    return highPriorityRequestTypes.some((reference) => this.hasRegistration(reference));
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
    // Also a request that was dropped with its connection: its sender may still wait for it.
    setCancelCallback?.(() => {
      if (registration.isAnswered) return;
      this.removeRegistration(registration);
      outcome?.cancelled(`cancelled request ${message.type} ${message.Id}`);
    });
  }

  removeRegistration(registration: ServerRequestRegistration) {
    this.#registrations = this.#registrations.filter((known) => known !== registration);
  }

  /** The request to which a message of this type and id is the answer. */
  lookupRegistration(type: string, id: number | undefined): ServerRequestRegistration | undefined {
    return this.#registrations.find((registration) => registration.isAnsweredBy(type, id));
  }

  /** Takes the packages of the next frame: first those that go out only once, then those that are repeated. */
  getRegistrationDataPackages(isAuthenticated: boolean, maxPackages = maxPackagesPerFrame) {
    const ready = this.#registrations.filter((registration) => registration.canBeSendNow(isAuthenticated));
    const frame = [
      ...ready.filter((registration) => registration.NeverRetry),
      // Those sent least come first: the others would keep them from ever going out.
      ...ready.filter((registration) => !registration.NeverRetry).sort((a, b) => a.RetryCount - b.RetryCount),
    ].slice(0, maxPackages);

    for (const registration of frame) registration.RetryCount++;
    const expectsAnswer = (registration: ServerRequestRegistration) => registration.isWaitingForAResult;
    this.#registrations = this.#registrations.filter(
      (known) => expectsAnswer(known) || !frame.includes(known),
    );
    return {
      packages: frame.map((registration) => registration.RequestPackage),
      expectedAnswers: frame.filter(expectsAnswer).length,
    };
  }

  /** Drops what belongs to the connection that ended. */
  clearNonRetryable() {
    this.#drop((registration) => registration.NeverRetry);
  }

  clear() {
    this.#drop(() => true);
  }

  #drop(isDropped: (registration: ServerRequestRegistration) => boolean) {
    const dropped = this.#registrations.filter(isDropped);
    this.#registrations = this.#registrations.filter((registration) => !isDropped(registration));
    // A connection may end right behind an answer, which is then still being handed over.
    for (const registration of dropped) if (!registration.isAnswered) registration.outcome?.dropped?.();
  }
}
