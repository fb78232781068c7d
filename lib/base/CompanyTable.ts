import { dayMs } from "../helpers/dates";
import { field } from "../helpers/fieldRegistry";
import { CompanyBasedEntity } from "./CompanyBasedEntity";
import { KVOError } from "./KVOError";

/** A company's stored reference table, whose rows the office lists. */
export class CompanyTable extends CompanyBasedEntity {
  /** Since when the office has listed nothing, though the table has rows; 0 while they agree. */
  @field("int") EmptySince = 0;
}

interface TableKeeper {
  readonly Item: CompanyTable;
  log(text: string): void;
  persistSessionData(): Promise<void>;
}

/**
 * Fails where the list would empty a table that has rows. That proves nothing: sent by mistake for some minutes, it would
 * end the hours of all drivers, or take the packaging out of their stops. Only when the office has listed nothing for a
 * day is the table empty. Until then it keeps its rows and its number, and is asked for after each login of the link.
 */
export async function refuseEmptyList(
  keeper: TableKeeper,
  rows: readonly unknown[],
  listed: readonly unknown[] | undefined,
): Promise<void> {
  const { Item: table } = keeper;
  const isEmptied = rows.length > 0 && listed?.length === 0;
  table.EmptySince = isEmptied ? table.EmptySince || Date.now() : 0;
  if (!isEmptied || Date.now() - table.EmptySince >= dayMs) return;
  const reason = `${table.getTypeName()} keeps its rows: the office may list none by mistake`;
  keeper.log(reason);
  await keeper.persistSessionData();
  throw new KVOError(reason, true);
}
