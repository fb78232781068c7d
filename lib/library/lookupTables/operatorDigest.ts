import { md5 } from "../../helpers/md5";
import { settings } from "../../settings";

/**
 * What the device keeps of the digest of a driver's password that the company's list brings. The plain one is all that a
 * login needs, and any colleague could read it here; from this one nobody can tell more than whether a password is right.
 */
export const keptDigest = (digest: string): string => digest && md5(digest + settings.operatorDigestSuffix);
