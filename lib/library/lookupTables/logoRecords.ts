/** The stored logos of the logged-in company; each has one row and one file. */
import type { DataFilter } from "../../base/Session";
import { companyFilter } from "../../base/sessionRows";
import { dayMs } from "../../helpers/dates";
import { EoLogo } from "./EoLogo";
import type { LogosSession } from "./LogosSession";
import { deleteLogo, logoPath } from "./logoFiles";

/**
 * The limit is strict: a logo last used exactly 31 days ago stays, one used a millisecond earlier
 * goes.
 */
const unusedMs = 31 * dayMs;

const rowsOf = (session: LogosSession, logoId: number): DataFilter => [
  ...companyFilter(session),
  ["LogoId", "==", logoId],
];

/**
 * A row with a lower sequence counts as not found: a stored 4 does not satisfy a minSequence of 5.
 */
export function findLogo(session: LogosSession, logoId: number, minSequence: number): Promise<EoLogo | null> {
  const filter: DataFilter = [...rowsOf(session, logoId), ["Sequence", ">=", minSequence]];
  return session.DataStore.loadObjectByCustomFilter(EoLogo, filter);
}

/**
 * Replaces by company and logo id, whatever the sequence, so an older version does not stay beside
 * the new one.
 */
export function storeLogo(session: LogosSession, logo: EoLogo): Promise<void> {
  return session.DataStore.replaceWithCollection(EoLogo, rowsOf(session, logo.LogoId), [logo]);
}

export async function deleteUnusedLogos(session: LogosSession, log: (text: string) => void): Promise<void> {
  const { DataStore, CompanyId } = session;
  const unused: DataFilter = [...companyFilter(session), ["LastUsed", "<", Date.now() - unusedMs]];
  for (const logo of await DataStore.loadCollection(EoLogo, unused, [["LastUsed", "ASC"]])) {
    const path = logoPath(CompanyId, logo.LogoId);
    // Each logo has its own try, so a failure is logged and the loop goes on with the next.
    try {
      // The row goes first. If deleting the file then fails, a picture without a row is left, and
      // not a row whose picture is gone.
      await DataStore.deleteObject(logo);
      await deleteLogo(path);
    } catch {
      log(`Could not delete logo ${path}`);
    }
  }
}
