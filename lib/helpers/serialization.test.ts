/*
 * Pins down the exact texts that the serializer writes and what it makes of received ones. A small
 * settings record with defaults shows which values were read and which stayed.
 */
import { expect, test } from "vitest";
import { field, recordRoot } from "./fieldRegistry";
import { assignNonObjectProperties, parseJson, stringifyToJson } from "./serialization";

@recordRoot
class EoSettings {
  @field("int") Id = 0;
  @field("int") Interval = 5;
  @field("string") Name = "";
  @field("int[]") Hours: number[] = [];
}

/**
 * The getter throws while it is being written: only this object turns to null, and the one around
 * it is still completed.
 */
const failing = {
  get broken() {
    throw new Error("no value");
  },
};

test.each<[string, unknown]>([
  ['{"B":2,"b":1}', { b: 1, a: undefined, B: 2 }],
  ["[1,null,null,null]", [1, undefined, null, Number.NaN]],
  ["[1e+21,0.000001,1e-7,0]", [1e21, 0.000001, 0.0000001, -0]],
  ['"é/\\u001f\\"\\\\"', 'é/\u001f"\\'],
  ['{"a":null,"b":{}}', { a: failing, b: new Date(0) }],
])("writes %s", (json, value) => expect(stringifyToJson(value)).toBe(json));

test.each([
  [undefined, null],
  ["", null],
  ["{", null],
  ["null", null],
  ["5", 5],
])("reads %o as %o, whatever the class", (json, value) => expect(parseJson(json, EoSettings)).toBe(value));

test("a list is read as records, with defaults where an element is none", () => {
  // At the top level a null still gives a record, because it is created before anything is copied
  // into it.
  const [read, empty] = parseJson('[{"Interval":7,"Other":1},null]', EoSettings) as EoSettings[];
  expect(read).toBeInstanceOf(EoSettings);
  expect(read).toMatchObject({ Interval: 7, Name: "" });
  expect(empty).toEqual(new EoSettings());
});

test("what a received list holds beside records is left out", () => {
  @recordRoot
  class EoCompany {
    @field(EoSettings) Depots: EoSettings[] = [];
    @field(EoSettings, 2) Rows: EoSettings[][] = [];
  }
  const company = parseJson(
    '{"Depots":[null,{"Id":1},5],"Rows":[[{"Id":2},null],null]}',
    EoCompany,
  ) as EoCompany;
  expect(company.Depots.map(({ Id }) => Id)).toEqual([1]);
  // The null beside the record is dropped, but a null in place of a whole row leaves an empty row,
  // so the rows keep their positions.
  expect(company.Rows.map((row) => row.map(({ Id }) => Id))).toEqual([[2], []]);
});

test("new settings are reported one by one, and lists stay", () => {
  const settings = new EoSettings();
  const changes: unknown[] = [];
  const received = { Id: 9, Interval: 7, Name: "", Hours: [1] };
  assignNonObjectProperties(true, received, settings, (...change) => changes.push(change));
  // Id is skipped on request, Name is equal already and Hours is a list, which leaves one change.
  expect(changes).toEqual([["Interval", 5, 7]]);
  expect(settings).toMatchObject({ Id: 0, Interval: 7, Hours: [] });
});
