import { md5 } from "../../helpers/md5";
import { settings } from "../../settings";
import type { EoOperator } from "../lookupTables/EoOperator";

/** Works without a connection: the company's list holds a digest of each driver's password, of either kind. */
export function isPasswordOf({ Cypher }: EoOperator, password: string): boolean {
  const digest = md5(password);
  const suffix = settings.operatorDigestSuffix;
  return Cypher === digest || (suffix !== "" && Cypher === md5(digest + suffix));
}
