/*
 * Checks which stored Cypher values let the password "road" in: both kinds of digest, each as it
 * came and as keptDigest makes it.
 */
import { expect, test } from "vitest";
import { md5 } from "../../helpers/md5";
import { settings } from "../../settings";
import { EoOperator } from "./EoOperator";
import { isPasswordOf, keptDigest } from "./operatorDigest";

const digest = md5("road");
const withSuffix = md5(digest + settings.operatorDigestSuffix);

test.each([
  ["the digest of it, kept by an earlier build", digest, true],
  ["the digest of that with the suffix, kept by an earlier build", withSuffix, true],
  ["the digest of it", keptDigest(digest), true],
  ["the digest of that with the suffix", keptDigest(withSuffix), true],
  ["anything else", digest.toUpperCase(), false],
  ["nothing", "", false],
])("a password holds where the company's list had %s", (_, cypher, holds) => {
  // The upper-case row shows that the comparison is exact, and the empty row that a driver without
  // a stored digest cannot log in with this password.
  expect(isPasswordOf(EoOperator.new({ Cypher: cypher }), "road")).toBe(holds);
});
