import { md5 } from "../../helpers/md5";
import { settings } from "../../settings";
import type { EoOperator } from "./EoOperator";

/**
 * What the device keeps of the digest of a driver's password that the company's list brings. The plain one is all that a
 * login needs, and any colleague could read it here; from this one nobody can tell more than whether a password is right.
 */
export const keptDigest = (digest: string): string => digest && md5(digest + settings.operatorDigestSuffix);

/** Works without a connection: the device keeps something of each driver's password, by which it knows the right one. */
export function isPasswordOf({ Cypher }: EoOperator, password: string): boolean {
  // Companies send one of two kinds, and an earlier build kept them as they came.
  const plain = md5(password);
  const withSuffix = keptDigest(plain);
  return [plain, withSuffix, keptDigest(withSuffix)].includes(Cypher);
}
