/**
 * A scanned or typed barcode. Scanners add white space, and the characters that separate the parts of a barcode, as they
 * like, so none of it counts.
 */
export class Barcode {
  readonly value: string | undefined;

  constructor(text?: string | null) {
    this.value = text?.replace(/[\s\p{Cc}]/gu, "");
  }

  get isValid(): boolean {
    return !!this.value;
  }

  /** As it stands on most labels, whatever keys the driver has typed. */
  get inCapitals(): Barcode {
    return new Barcode(this.value?.toUpperCase());
  }

  matches(other: Barcode | string): boolean {
    const { isValid, value } = isBarcode(other) ? other : new Barcode(other);
    return isValid && value === this.value;
  }

  /** Whether it is the label that a good without a barcode of its own gets: "ZQG" and the good's id. */
  matchesGood(goodId: number): boolean {
    // biome-ignore lint/correctness/useParseIntRadix: ids may be hexadecimal, marked by "0x".
    return this.value?.startsWith("ZQG") === true && Number.parseInt(this.value.slice(3)) === goodId;
  }

  toString(): string {
    return this.value ?? "";
  }
}

export function isBarcode(value: unknown): value is Barcode {
  return value instanceof Barcode;
}
