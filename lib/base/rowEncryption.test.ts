/*
 * Sends one account, with secrets at the top and in nested colleagues, through `RowCipher` and
 * back. The tests share the account, which `rowOf` leaves alone since it works on a JSON copy.
 * Each takes its own row from it, because decrypting changes a row in place.
 */
import { expect, test, vi } from "vitest";
import { field, sensitiveField } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { EntityBase } from "./EntityBase";
import { RowCipher } from "./rowEncryption";

class EoColleague extends EntityBase {
  @field("string") Name = "Piet";
  @sensitiveField("string") Cypher = "";
}

class EoAccount extends EntityBase {
  @sensitiveField("string") Password = "";
  @sensitiveField() Answers: unknown = null;
  @field(EoColleague) Colleagues: EoColleague[] = [];
}

const account = make(EoAccount, {
  Id: 5,
  Password: "s3cret",
  Answers: { pet: "Bobby" },
  Colleagues: [make(EoColleague, { Cypher: "d1gest" }), new EoColleague()],
});
const fail = (error: unknown) => {
  throw error;
};
const [key, otherKey] = [new Uint8Array(32).fill(1), new Uint8Array(32)];
const cipher = new RowCipher([key], fail);

test("secrets lie encrypted in the row, nested ones too, and come back as they were", () => {
  const row = cipher.rowOf(account);
  expect(row).toEqual({
    Password: expect.any(Uint8Array),
    Answers: expect.any(Uint8Array),
    Colleagues: [
      { Id: 0, Name: "Piet", Cypher: expect.any(Uint8Array) },
      { Id: 0, Name: "Piet", Cypher: "" },
    ],
  });
  // Each encryption takes a fresh random nonce, so equal secrets give different bytes.
  expect(row.Password).not.toEqual(cipher.rowOf(account).Password);
  const { Id, ...plain } = JSON.parse(account.toJSON());
  // The clone keeps `row` encrypted for the next check. `otherKey` fails first, yet `fail` isn't
  // called because `key` still opens the secret.
  expect(new RowCipher([otherKey, key], fail).decrypt(structuredClone(row))).toEqual(plain);
  expect(cipher.decrypt(row)).toEqual(plain);
});

test("plain values of an earlier version are read", () => {
  expect(cipher.decrypt({ Password: "old" })).toEqual({ Password: "old" });
});

test("a secret that was changed or belongs to another key is left out and reported", () => {
  const report = vi.fn();
  const row = cipher.rowOf(account);
  expect(new RowCipher([otherKey], report).decrypt(row).Password).toBeUndefined();
  // Three secrets were encrypted: `Password`, `Answers` and the first colleague's `Cypher`; the
  // second's is empty and stays plain.
  expect(report).toHaveBeenCalledTimes(3);
});
