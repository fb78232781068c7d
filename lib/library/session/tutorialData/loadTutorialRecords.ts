import type { EntityBase } from "../../../base/EntityBase";
import { kvouiProxy } from "../../../base/kvouiProxy";
import type { RecordClass } from "../../../helpers/fieldRegistry";

/** What the tutorial has in place of the stored rows of a class. Its data are fetched when somebody practises. */
export async function loadTutorialRecords<T extends EntityBase>(type: RecordClass<T>): Promise<T[]> {
  const { recordsOf, tutorialData } = await import("./tutorialData");
  return recordsOf(tutorialData(driversLanguage()), type);
}

export const driversLanguage = () => kvouiProxy.kvoUiLib().Translations?.Current.languageKey;
