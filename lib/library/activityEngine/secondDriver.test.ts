/*
 * Checks by a table of stored digests which of them let one fixed password pass.
 */
import { expect, test } from "vitest";
import { md5 } from "../../helpers/md5";
import { settings } from "../../settings";
import { EoOperator } from "../lookupTables/EoOperator";
import { isPasswordOf } from "./secondDriver";

/**
 * Must be made from the same password that the test passes in below, or the first two rows fail.
 */
const digest = md5("road");

test.each([
  ["the digest of it", digest, true],
  ["the digest of that with the suffix", md5(digest + settings.operatorDigestSuffix), true],
  ["anything else", digest.toUpperCase(), false],
  ["nothing", "", false],
])("a password holds where the company's list has %s", (_, cypher, holds) => {
  expect(isPasswordOf(EoOperator.new({ Cypher: cypher }), "road")).toBe(holds);
});
