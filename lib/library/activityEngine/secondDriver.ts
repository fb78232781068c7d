import { md5 } from "../../helpers/md5";
import type { EoOperator } from "../lookupTables/EoOperator";
import { keptDigest } from "../lookupTables/operatorDigest";

/** Works without a connection: the device keeps something of each driver's password, by which it knows the right one. */
export function isPasswordOf({ Cypher }: EoOperator, password: string): boolean {
  // Companies send one of two kinds, and an earlier build kept them as they came.
  const plain = md5(password);
  const withSuffix = keptDigest(plain);
  return [plain, withSuffix, keptDigest(withSuffix)].includes(Cypher);
}
