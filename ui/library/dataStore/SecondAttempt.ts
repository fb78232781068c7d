import { DeviceFullError } from "../../../lib/base/KVOError";

interface WaitingCall {
  /** Counts up with each call. */
  number: number;
  goOn: (reconnected: Promise<void>) => void;
}

/** Gives every failed operation one more attempt, after one reconnect that all failed ones share. */
export class SecondAttempt {
  #callCount = 0;
  /** Those who wait for a reconnect, while one is due. */
  #waiting: WaitingCall[] | undefined;

  constructor(
    private readonly reconnect: () => Promise<void>,
    private readonly log: (message: string, reason: unknown) => void,
  ) {}

  /** The operation starts at once, except while a reconnect is due: then its first attempt is its only one. */
  run<T>(operation: () => Promise<T>): Promise<T> {
    const callNumber = ++this.#callCount;
    if (this.#waiting) return this.#runAgain(callNumber, operation, "already retrying");
    return operation().catch((reason) => {
      // Another connection makes no room, and everybody else would have to wait for it.
      if (reason instanceof DeviceFullError) throw reason;
      return this.#runAgain(callNumber, operation, reason);
    });
  }

  async #runAgain<T>(callNumber: number, operation: () => Promise<T>, firstReason: unknown): Promise<T> {
    this.log("first retry", firstReason);
    await this.#reconnected(callNumber);
    return operation().catch((reason) => {
      this.log("second retry rejecting with original error", reason);
      throw reason;
    });
  }

  #reconnected(callNumber: number): Promise<void> {
    this.#waiting ??= this.#reconnectOnce();
    const waiting = this.#waiting;
    return new Promise((goOn) => waiting.push({ number: callNumber, goOn }));
  }

  /** Answers the list of those who will wait for it. */
  #reconnectOnce(): WaitingCall[] {
    const waiting: WaitingCall[] = [];
    const reconnected = this.reconnect();
    const end = () => {
      this.#waiting = undefined;
      // In the order of the calls: they failed in another one, and a deleted record would come back.
      for (const { goOn } of waiting.sort((a, b) => a.number - b.number)) goOn(reconnected);
    };
    reconnected.then(end, end);
    return waiting;
  }
}
