import { expect, test } from "vitest";
import { EntityBase } from "../../../base/EntityBase";
import { field, sensitiveField } from "../../../helpers/fieldRegistry";
import { make } from "../../../helpers/make";
import { stringifyToJsonForLogging, withoutSecrets } from "./loggingJson";

class EoLogin extends EntityBase {
  @field() Username = "jan";
  @sensitiveField() Answer: unknown = "c0ffee";
  @field() Remark: string | undefined;
  @field() Device: unknown = null;
}

const login = (fields: Partial<EoLogin> = {}) => make(EoLogin, fields);

const cyclic: Record<string, unknown> = { name: "stop" };
cyclic.task = { stops: [cyclic] };

const broken = {
  a: 1,
  get b() {
    throw new Error("gone");
  },
};

test.each([
  ["a record", login(), '{"Answer":"***REDACTED***","Device":null,"Id":0,"Username":"jan"}'],
  [
    "secrets at any depth",
    login({ Answer: [{ pin: "1", none: null, list: [] }] }),
    '{"Answer":[{"list":[],"none":null,"pin":"***REDACTED***"}],"Device":null,"Id":0,"Username":"jan"}',
  ],
  [
    "plain data in the order of their names",
    { b: 1, A: undefined, a: () => 1, c: "\n" },
    '{"b":1,"c":"\\n"}',
  ],
  ["a password whose class nobody knows", [{ userPassword: "x" }], '[{"userPassword":"***REDACTED***"}]'],
  ["the id by which a server knows its client", { SessionID: "x" }, '{"SessionID":"***REDACTED***"}'],
  ["a list with gaps", [undefined, Number.NaN, true], "[null,null,true]"],
  ["a member that can't be read", broken, '{"a":1,"b":null}'],
  ["data that hold themselves", cyclic, '{"name":"stop","task":{"stops":[null]}}'],
])("the log shows %s", (_, value, json) => {
  expect(stringifyToJsonForLogging(value)).toBe(json);
});

test("a data dump keeps the order of its keys and loses its secrets", () => {
  const dump = { table: [{ b: 1, a: 2, Password: "x" }], login: login() };
  expect(JSON.stringify(dump, withoutSecrets)).toBe(
    '{"table":[{"b":1,"a":2,"Password":"***REDACTED***"}],' +
      '"login":{"Answer":"***REDACTED***","Device":null,"Id":0,"Username":"jan"}}',
  );
});
