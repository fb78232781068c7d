import { xchacha20poly1305 } from "@noble/ciphers/chacha.js";
import { bytesToUtf8, managedNonce, utf8ToBytes } from "@noble/ciphers/utils.js";
import { fieldsOf, isRecord, type RecordClass } from "../helpers/fieldRegistry";
import { copyObjectProperties, stringifyToJson } from "../helpers/serialization";

type Properties = Record<string, unknown>;

/** A record as its table holds it: its canonical JSON without `Id` as an object, each secret as encrypted bytes. */
export type Row = Properties;

/**
 * Encrypts the sensitive fields of records at the border of the local store, nested records included.
 * Everything else sees the plain values. It never waits: a database transaction ends while one does.
 */
export class RowCipher {
  readonly #ciphers;

  /**
   * The first key encrypts, any of them may decrypt. `onUnreadable` hears of each secret that none opens; its field
   * keeps the class's default.
   */
  constructor(
    keys: Uint8Array[],
    private readonly onUnreadable: (error: unknown) => void,
  ) {
    this.#ciphers = keys.map((key) => managedNonce(xchacha20poly1305)(key));
  }

  rowOf(record: object): Row {
    const row: Row = JSON.parse(stringifyToJson(record));
    delete row.Id;
    this.#encryptInside(record, row);
    return row;
  }

  createTypedEntity<T extends object>(type: RecordClass<T>, row: Row): T {
    const record = new type();
    copyObjectProperties(this.decrypt(row), record);
    return record;
  }

  /** Makes the row readable in place. Rows of earlier versions hold their secrets as plain values. */
  decrypt(row: Row): Row {
    for (const name in row) {
      const value = row[name];
      // JSON has no bytes: only a secret is stored so.
      if (value instanceof Uint8Array) row[name] = this.#decrypted(value);
      else if (typeof value === "object" && value !== null) this.decrypt(value as Row);
    }
    return row;
  }

  #encryptInside(source: unknown, row: unknown) {
    if (typeof source !== "object" || typeof row !== "object" || source === null || row === null) return;
    const secrets = isRecord(source) ? secretsOf(source) : undefined;
    for (const name in row) {
      const stored = row as Properties;
      if (secrets?.has(name)) stored[name] = this.#encrypted(stored[name]);
      else this.#encryptInside((source as Properties)[name], stored[name]);
    }
  }

  #encrypted(value: unknown) {
    // There is nothing to hide in an empty field.
    return value === null || value === ""
      ? value
      : this.#ciphers[0]?.encrypt(utf8ToBytes(JSON.stringify(value)));
  }

  #decrypted(bytes: Uint8Array): unknown {
    let failure: unknown;
    for (const cipher of this.#ciphers) {
      try {
        return JSON.parse(bytesToUtf8(cipher.decrypt(bytes)));
      } catch (error) {
        failure = error;
      }
    }
    this.onUnreadable(failure);
    return undefined;
  }
}

function secretsOf(record: object): Set<string> | undefined {
  const { fields, sensitiveFields } = fieldsOf(record.constructor as RecordClass);
  if (!sensitiveFields.includes(true)) return undefined;
  return new Set(fields.filter((_, i) => sensitiveFields[i]));
}
