/*
 * Holds sameContent against the serializer: for each pair, asked in both directions, the answer
 * must be whether the two JSON texts are equal.
 */
import { expect, test } from "vitest";
import { EoTaskGood } from "../library/tasks/records/EoTaskGood";
import { sameContent } from "./sameContent";
import { parseJson, stringifyToJson } from "./serialization";

/**
 * JSON.stringify drops a property that is undefined, so the record keeps its default there,
 * whereas a null is passed on.
 */
const good = (values: object) => parseJson(JSON.stringify(values), EoTaskGood);
const full = { GoodId: 1, Characteristics: "1,2", SenderAddress: { Name: "Mill" }, TraceTypeId: null };

test.each([
  [Number.NaN, null],
  [-0, 0],
  [null, undefined],
  ["1", 1],
  [
    { a: 1, b: [1] },
    { b: [1], a: 1 },
  ],
  [good(full), good(full)],
  [good(full), good({ ...full, SenderAddress: { Name: "Bar" } })],
  [good(full), good({ ...full, Characteristics: "1" })],
  [good(full), good({ ...full, TraceTypeId: undefined })],
])("%s and %s are the same exactly when their JSON is", (one, other) => {
  const sameJson = stringifyToJson(one) === stringifyToJson(other);
  expect(sameContent(one, other)).toBe(sameJson);
  expect(sameContent(other, one)).toBe(sameJson);
});
