/*
 * Measures what the records' own JSON code costs against general-purpose functions doing
 * comparable work. One set of 1000 visits is built up front, then turned into texts and plain
 * objects, so that none of this preparation is timed. Each group pairs the record method with its
 * yardstick on the same content.
 */
import { stringify } from "safe-stable-stringify";
import { bench, describe } from "vitest";
import { field } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { EntityBase } from "./EntityBase";
import { ItemCollectionEntityBase, itemsOf } from "./ItemCollectionEntityBase";
import { PersistedEntityBase } from "./PersistedEntityBase";

class EoGood extends EntityBase {
  @field("int") Amount = 1;
  @field("string") Barcode = "8712345678906";
  @field("double") Weight = 12.75;
  @field("bool") IsScanned = false;
}

@itemsOf(EoGood)
class EoGoods extends ItemCollectionEntityBase<EoGood> {}

class EoVisit extends PersistedEntityBase {
  @field("int") TaskId = 0;
  @field("string") Name = "Bakkerij De Vries";
  @field("string") Street = "Kerkstraat 12";
  @field("string") City = "'s-Gravenhage";
  @field("string") Remark = "Ring at the back door, the shop opens at 9.";
  @field("double") Latitude = 52.0799838;
  @field("double") Longitude = 4.3113461;
  @field("bool") IsLoadTask = true;
  @field("double?") Speed: number | null = null;
  @field(EoGoods) Goods = new EoGoods();
}

const visits = Array.from({ length: 1000 }, (_, TaskId) => {
  const visit = make(EoVisit, { TaskId });
  // The remainder gives lists of 0 to 4 goods, so visit 7 gets 2 and the whole set holds 2000.
  visit.Goods.Items = Array.from({ length: TaskId % 5 }, () => new EoGood());
  return visit;
});
const texts = visits.map((visit) => visit.toJSON());
/**
 * Plain copies, because the library would call `toJSON` on a real record and then merely quote the
 * text it returns.
 */
const plainVisits: unknown[] = texts.map((text) => JSON.parse(text));

describe("1000 records become canonical JSON", () => {
  bench("toJSON", () => {
    for (const visit of visits) visit.toJSON();
  });
  bench("safe-stable-stringify", () => {
    for (const visit of plainVisits) stringify(visit);
  });
});

describe("1000 texts are read", () => {
  bench("fromJSON", () => {
    for (const text of texts) EntityBase.fromJSON(text, EoVisit);
  });
  // The lower bound: it parses the same texts but builds no records.
  bench("JSON.parse", () => {
    for (const text of texts) JSON.parse(text);
  });
});
