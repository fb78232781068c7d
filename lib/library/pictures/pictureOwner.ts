import { KVOError } from "../../base/KVOError";
import type { Session } from "../../base/Session";
import { EoCompanySettings } from "../session/companySettings/EoCompanySettings";

/** `Id` of the company's settings, by which its pictures are found. The company need not be that of the session. */
export async function companyKeyOf(
  companyId: string,
  session: Session & { readonly CompanyId: string },
): Promise<number> {
  const isOfSession = () => companyId === session.CompanyId;
  // The store neither has nor takes anything in the tutorial.
  while (session.InTutorialMode && !isOfSession()) await session.OnStopped.next();
  if (session.SessionDataLoaded && isOfSession()) return session.CompanySettings.Item.Id;

  const company = await session.DataStore.loadObjectByCustomFilter(EoCompanySettings, [
    ["CompanyLoginId", "==", companyId],
  ]);
  if (!company) throw new KVOError("No active session");
  return company.Id;
}
