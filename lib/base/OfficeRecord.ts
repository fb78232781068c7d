import { field } from "../helpers/fieldRegistry";
import { CompanyBasedEntity } from "./CompanyBasedEntity";

/** A stored record of which the office may take something away by mistake. */
export class OfficeRecord extends CompanyBasedEntity {
  /** Since when the office says that there is nothing, though the record still has it; 0 while they agree. */
  @field("int") WithdrawnSince = 0;
}

/**
 * Sent by mistake for some minutes, an empty list of drivers or hours that are switched off would end the shift of
 * everybody, and an empty list of packings would take them out of each stop. So what the office takes away as a whole
 * stays until it has said the same for a while. The caller stores the record and asks again.
 */
export function mayBeMistake(
  keeper: { readonly Item: OfficeRecord; log(text: string): void },
  isWithdrawn: boolean,
  patienceMs: number,
): boolean {
  const { Item } = keeper;
  const now = Date.now();
  // The clock may have been set back.
  const since = Math.min(Item.WithdrawnSince || now, now);
  const isInDoubt = isWithdrawn && now - since < patienceMs;
  Item.WithdrawnSince = isInDoubt ? since : 0;
  if (isInDoubt) keeper.log(`${Item.getTypeName()} stays: the office may have withdrawn it by mistake`);
  return isInDoubt;
}
