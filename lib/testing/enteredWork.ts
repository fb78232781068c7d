/** Each of these is entered only once, so that it can be found wherever it lies. */
const entries =
  /(?:Name|Comment|Signature|ReferenceOur|parcel) \d+\.|"(?:Parts|TransferIn|TraceTypeId)":7\d{4}00\b/g;

/** An entry that is a number. No sum of some is like one of them. */
export const numberOf = (entry: number) => 7_000_000 + 100 * entry;

/** The driver's entries in these records. */
export const entriesIn = (...records: readonly { toJSON(): string }[]): Set<string> =>
  new Set(records.flatMap((record) => record.toJSON().match(entries) ?? []));

interface Entry {
  readonly text: string;
  /** Those of the stop for which he has entered it, also what the office has put there since. A reference has one. */
  readonly orders: Set<number>;
  /** He hasn't finished its stop, or has opened it again. */
  isOpen: boolean;
  /** He has entered another one instead, which also counts where he meets an order that had this one. */
  isReplaced: boolean;
  /** It was stored or sent: no restart may cost him that. */
  isSafe: boolean;
}

/** Which entries are where. */
export interface Places {
  /** On the phone, until the app ends. */
  readonly inMemory: ReadonlySet<string>;
  /** On the phone for good, or at the company. */
  readonly kept: ReadonlySet<string>;
  /** What phone and company have of an order. */
  ofOrder(id: number): ReadonlySet<string>;
}

/** What a driver has entered in the course of a day, and for which orders: it must be there until he replaces it himself. */
export class EnteredWork {
  readonly #entries = new Map<string, Entry>();
  /** Of each order that he has finished. */
  readonly #said = new Map<number, Set<string>>();

  /** What he still has to finish. */
  get open(): string[] {
    return this.#open.map(({ text }) => text);
  }

  get #open(): Entry[] {
    return [...this.#entries.values()].filter(({ isOpen }) => isOpen);
  }

  /** What he has said of it when he finished it. */
  saidOf(order: number): Set<string> {
    const said = this.#said.get(order) ?? new Set();
    this.#said.set(order, said);
    return said;
  }

  /** `former` is what it replaces. */
  enter(text: string, orders: readonly number[], former: string) {
    this.forget([former]);
    const replaced = this.#entries.get(former);
    if (replaced) replaced.isReplaced = true;
    this.#entries.set(text, {
      text,
      orders: new Set(orders),
      isOpen: true,
      isReplaced: false,
      isSafe: false,
    });
  }

  forget(texts: Iterable<string>) {
    for (const text of texts) {
      const entry = this.#entries.get(text);
      if (entry) entry.isOpen = false;
    }
  }

  /** The office has replaced these in its own records: now only the phone may have them. */
  endanger(texts: Iterable<string>) {
    for (const text of texts) {
      const entry = this.#entries.get(text);
      if (entry) entry.isSafe = false;
    }
  }

  /** The app has ended before this was kept. */
  forgetUnsafe(kept: ReadonlySet<string>) {
    for (const entry of this.#open) entry.isOpen = entry.isSafe || kept.has(entry.text);
  }

  finish(order: number, texts: Iterable<string>) {
    this.#said.set(order, new Set(texts));
  }

  /** What he has said of it lies in the form of his stop once more. */
  reopen(order: number) {
    for (const text of this.saidOf(order)) {
      const entry = this.#entries.get(text);
      if (entry) entry.isOpen = !entry.isReplaced;
    }
    this.#said.delete(order);
  }

  /** Fails when something is gone. */
  check({ inMemory, kept, ofOrder }: Places) {
    for (const entry of this.#open) {
      entry.isSafe ||= kept.has(entry.text);
      if (!kept.has(entry.text) && !inMemory.has(entry.text)) throw new Error(`${entry.text} is gone`);
    }
    for (const [order, said] of this.#said) {
      const known = ofOrder(order);
      for (const text of said) if (!known.has(text)) throw new Error(`${text} is gone from order ${order}`);
    }
  }

  /** A stop shows this: it counts for whatever the office has put there. Answers what belongs to none of these orders. */
  follow(orders: readonly number[], shown: ReadonlySet<string>): string[] {
    const known = [...shown].flatMap((text) => this.#entries.get(text) ?? []);
    const strangers = known.filter((entry) => !orders.some((id) => entry.orders.has(id)));
    for (const entry of known) {
      const isShared = !entry.text.startsWith("ReferenceOur") && !strangers.includes(entry);
      if (isShared) for (const id of orders) entry.orders.add(id);
    }
    return strangers.map(({ text }) => text);
  }

  /** Fails unless the company has of the order what he has said, and nothing that he has entered for another one. */
  checkCompany(order: number, has: ReadonlySet<string>) {
    for (const text of this.saidOf(order)) {
      if (!has.has(text)) throw new Error(`the company lacks ${text} of order ${order}`);
    }
    for (const text of has) {
      if (!this.#entries.get(text)?.orders.has(order)) throw new Error(`${text} went to order ${order}`);
    }
  }
}
