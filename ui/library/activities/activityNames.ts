/** Activities as the driver reads them. */
import type { EoActivity } from "../../../lib/library/lookupTables/EoActivity";
import type { TextTable } from "../../translations/textTable";

type Texts = TextTable["controllers"]["ActivityController"];

/** The library names what only the app knows by keys between percent signs, in any case. */
export function translateActivityName(texts: Texts, name: string): string {
  const byKey = new Map(Object.entries(texts).map(([key, text]) => [key.toLowerCase(), text]));
  return name.replace(
    /%(ActivityName\w+)%/gi,
    (marker, key: string) => byKey.get(key.toLowerCase()) ?? marker,
  );
}

/** The app's own name of an activity wins over the company's, since it is in the driver's language. */
export function activityText(texts: Texts, { Id, Name }: Pick<EoActivity, "Id" | "Name">): string {
  return (texts as Record<string, string>)[`ActivityLabel${Id}`] || Name;
}
