/** Gives every failed operation one more attempt, after one reconnect that all failed ones share. */
export class SecondAttempt {
  #reconnected: Promise<void> | undefined;

  constructor(
    private readonly reconnect: () => Promise<void>,
    private readonly log: (message: string, reason: unknown) => void,
  ) {}

  /** The operation starts at once, except while a reconnect is due: then its first attempt is its only one. */
  run<T>(operation: () => Promise<T>): Promise<T> {
    if (this.#reconnected) return this.#runAgain(operation, "already retrying");
    return operation().catch((reason) => this.#runAgain(operation, reason));
  }

  async #runAgain<T>(operation: () => Promise<T>, firstReason: unknown): Promise<T> {
    this.log("first retry", firstReason);
    // Whoever awaits the same promise goes on in the order of the calls.
    this.#reconnected ??= this.#reconnectOnce();
    await this.#reconnected;
    return operation().catch((reason) => {
      this.log("second retry rejecting with original error", reason);
      throw reason;
    });
  }

  #reconnectOnce(): Promise<void> {
    const reconnected = this.reconnect();
    const end = () => {
      this.#reconnected = undefined;
    };
    reconnected.then(end, end);
    return reconnected;
  }
}
