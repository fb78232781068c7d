import { type Logger, LogLevel } from "./ILogging";
import { KVOError } from "./KVOError";
import type { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";

type Callback<Args extends unknown[], Answer> = (...args: Args) => Answer;
type AnsweringCallback<Args extends unknown[], Answer> = Callback<Args, Answer | Promise<Answer>>;

/** Ends a subscription. Whoever subscribes for less than the life of the app keeps it. */
export type Unsubscribe = () => void;

/** An event as its subscribers see it. */
export interface IDelegate<Args extends unknown[] = []> {
  readonly SubscriberCount: number;
  subscribeToEvent(logger: Logger | null | undefined, callback: Callback<Args, void>): Unsubscribe;
  once(logger: Logger | null | undefined, callback: Callback<Args, void>): Unsubscribe;
  next(logger?: Logger | null): Promise<Args>;
  unsubscribeFromEvent(callback: Callback<Args, void>): void;
}

interface Subscription<Args extends unknown[], Answer> {
  readonly callback: Callback<Args, Answer>;
  readonly logger: Logger | null | undefined;
  readonly onlyOnce?: boolean;
}

/**
 * An event: whoever owns it triggers it, and every subscriber runs before the trigger returns.
 * Each event is a class of its own: `class OnChangedEvent<T> extends Delegate<[newList: T[]]> {}`.
 * A subscriber that fails is logged through its own logger and never fails the owner.
 */
export class Delegate<Args extends unknown[] = [], Answer = void> {
  protected readonly ownerName: string;
  /** `ownerName` and the event's class name, as log lines show them. */
  protected readonly subject: string;
  // Replaced, never changed in place: a running trigger keeps the list with which it began.
  protected subscriptions: readonly Subscription<Args, Answer>[] = [];
  readonly #executing: string;

  constructor(
    owner: object | string | null | undefined,
    protected readonly logger?: Logger | null,
  ) {
    this.ownerName = nameOf(owner);
    this.subject = `${this.ownerName}.${this.constructor.name}`;
    this.#executing = `Executing eventhandler ${this.subject}`;
  }

  get SubscriberCount(): number {
    return this.subscriptions.length;
  }

  /** A callback subscribed again is registered once, at the end. */
  subscribeToEvent(logger: Logger | null | undefined, callback: Callback<Args, Answer>): Unsubscribe {
    this.trace(this.logger, "Subscribing to eventhandler");
    this.unsubscribeFromEvent(callback);
    this.subscriptions = [...this.subscriptions, { callback, logger }];
    return () => this.unsubscribeFromEvent(callback);
  }

  /** Subscribes for the next trigger only. */
  once(_logger: Logger | null | undefined, callback: Callback<Args, Answer>): Unsubscribe {
    this.trace(this.logger, "Subscribing for a onetime only event for");
    const wrapper = (...args: Args) => {
      this.unsubscribeFromEvent(wrapper);
      return callback(...args);
    };
    return this.subscribeToEvent(null, wrapper);
  }

  /** The arguments of the next trigger. */
  next(logger?: Logger | null): Promise<Args> {
    return new Promise((resolve) => {
      this.once(logger, (...args) => resolve(args) as Answer);
    });
  }

  unsubscribeFromEvent(callback: Callback<Args, Answer>) {
    const removed = this.subscriptions.find((known) => known.callback === callback);
    if (!removed) return;
    this.subscriptions = this.subscriptions.filter((known) => known !== removed);
    this.trace(removed.logger, "Unsubscribing from eventhandler");
  }

  clear() {
    this.subscriptions = [];
  }

  triggerEvent(...args: Args): void {
    // What an event carries is left to its subscribers to log; one without arguments shows only here.
    if (!args.length) this.logTrigger(args);
    this.foreachCallback((callback) => callback(...args));
  }

  /** Runs the action on every subscriber; one that fails doesn't keep the others from running. */
  foreachCallback(action: (callback: Callback<Args, Answer>) => unknown): void {
    for (const { callback, logger } of this.subscriptions) {
      try {
        this.logExecuting(logger);
        const answer = action(callback);
        if (answer instanceof Promise) answer.catch((error) => this.handleError(callback, error));
      } catch (error) {
        this.handleError(callback, error);
      }
    }
  }

  handleError(callback: Callback<Args, Answer>, error: unknown) {
    try {
      const logger = this.subscriptions.find((known) => known.callback === callback)?.logger;
      logger?.debugLogException("EventHandlers", error, `during eventhandler for ${this.subject}`);
    } catch {
      // A failing log must not fail the owner of the event either.
    }
  }

  protected logExecuting(logger: Logger | null | undefined) {
    logger?.debugLogText("EventHandlers", LogLevel.Normal, this.#executing);
  }

  protected logTrigger(args: Args) {
    const line = `Triggering eventhandler ${this.subject} --> `;
    this.logger?.debugLogText("EventHandlers", LogLevel.Normal, line);
    this.logger?.debugLogObject("EventHandlers", LogLevel.Normal, args);
  }

  protected trace(logger: Logger | null | undefined, what: string) {
    logger?.debugLogText("EventHandlers", LogLevel.Insane, `${what} ${this.subject}`);
  }
}

function nameOf(owner: object | string | null | undefined): string {
  if (typeof owner === "object" && owner !== null) return owner.constructor.name;
  return owner?.trim() ? owner : "anonymous";
}

/** A plain event without arguments whose triggers leave no lines in the log. */
export class NotificationDelegate extends Delegate {
  override triggerEvent() {
    this.foreachCallback((callback) => callback());
  }
}

/**
 * An event whose subscribers answer. They run one after another, each once the previous answer is there,
 * and never within the trigger call itself.
 */
export class PromiseDelegate<Args extends unknown[] = [], Answer = unknown> extends Delegate<
  Args,
  Answer | Promise<Answer>
> {
  /** 0 means that any number may subscribe. */
  readonly MaxSubscribers: number;

  constructor(owner: object | string | null | undefined, logger?: Logger | null, maxSubscribers = 0) {
    super(owner, logger);
    this.MaxSubscribers = maxSubscribers;
  }

  override subscribeToEvent(logger: Logger | null | undefined, callback: AnsweringCallback<Args, Answer>) {
    if (this.MaxSubscribers > 0 && this.SubscriberCount >= this.MaxSubscribers) this.#refuse(logger);
    return super.subscribeToEvent(logger, callback);
  }

  override once(logger: Logger | null | undefined, callback: AnsweringCallback<Args, Answer>) {
    this.trace(this.logger, "Subscribing for a onetime only event for");
    this.trace(this.logger, "Subscribing to eventhandler");
    this.unsubscribeFromEvent(callback);
    this.subscriptions = [{ callback, logger, onlyOnce: true }, ...this.subscriptions];
    return () => this.unsubscribeFromEvent(callback);
  }

  /** The answer of the last subscriber that did not fail. */
  override async triggerEvent(...args: Args): Promise<Answer | undefined> {
    return (await this.triggerMultiEvent(...args)).at(-1);
  }

  /** The answers of all subscribers that did not fail, in the order of their subscriptions. */
  async triggerMultiEvent(...args: Args): Promise<Answer[]> {
    if (!args.length) this.logTrigger(args);
    return this.foreachMultiCallback((callback) => callback(...args));
  }

  override async foreachCallback(
    action: (callback: AnsweringCallback<Args, Answer>) => Answer | Promise<Answer>,
  ): Promise<Answer | undefined> {
    return (await this.foreachMultiCallback(action)).at(-1);
  }

  async foreachMultiCallback(
    action: (callback: AnsweringCallback<Args, Answer>) => Answer | Promise<Answer>,
  ): Promise<Answer[]> {
    const answers: Answer[] = [];
    for (const { callback, logger, onlyOnce } of this.subscriptions) {
      try {
        this.logExecuting(logger);
        await null; // The trigger call itself must have returned first.
        if (onlyOnce) this.unsubscribeFromEvent(callback);
        answers.push(await action(callback));
      } catch (error) {
        this.handleError(callback, error);
      }
    }
    return answers;
  }

  #refuse(logger: Logger | null | undefined): never {
    const message = `Only ${this.MaxSubscribers} event subscribers are allowed for this event`;
    logger?.debugLogException("EventHandlers", message, `${this.subject}.subscribeToEvent()`);
    throw new KVOError(message);
  }
}

/** Anything that a callback without arguments can hear. */
interface AnyEvent {
  subscribeToEvent(logger: Logger | null | undefined, callback: () => void): Unsubscribe;
}

/** Calls back whenever one of the events fires, where it doesn't matter which and with what. */
export function onAny(
  events: readonly AnyEvent[],
  logger: Logger | null | undefined,
  callback: () => void,
): Unsubscribe {
  const undo = events.map((event) => event.subscribeToEvent(logger, callback));
  return () => {
    for (const unsubscribe of undo) unsubscribe();
  };
}

/**
 * The name of the event that fires first; nobody listens to the others any more.
 *
 *     const first = await firstOf({ answered: dialog.OnAnswered, ended: session.OnStopped });
 */
export function firstOf<Name extends string>(
  events: Readonly<Record<Name, AnyEvent>>,
  logger?: Logger | null,
): Promise<Name> {
  return new Promise((resolve) => {
    const undo = Object.entries<AnyEvent>(events).map(([name, event]) =>
      event.subscribeToEvent(logger, () => {
        for (const unsubscribe of undo) unsubscribe();
        resolve(name as Name);
      }),
    );
  });
}

/** A company's reference table was received and stored. */
export class OnChangedEvent<T> extends Delegate<[newLookupList: T[]]> {}

/** The server confirmed that it processed a message of this type. */
export class OnItemSendEvent extends Delegate<[message: QuorvaRetryableMsgDefinitionBase]> {}

/** A send queue was asked to store one of its entities. */
export class OnPersistCalledEvent<T = unknown> extends Delegate<[entity: T]> {}
