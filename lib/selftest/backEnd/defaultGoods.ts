/*
 * Makes goods for ids that the caller hands out. Sizes and weights are drawn at random, so they
 * differ from run to run, while the contents follow from the id.
 */
import { make } from "../../helpers/make";
import { strPadLeft } from "../../helpers/strings";
import { EoTaskGood } from "../../library/tasks/records/EoTaskGood";
import { EoTaskGoods } from "../../library/tasks/records/EoTaskGoods";

const contents = [
  "electronics",
  "documenten",
  "car parts",
  "office supplies",
  "power tools",
  "safety clothing",
  "chemicals",
  "fine foods",
  "3d printer supplies",
  "legal documents",
  "computer supplies",
];

/**
 * A whole number from 0 up to and including the limit, so a good can also weigh or measure
 * nothing.
 */
const upTo = (limit: number) => Math.round(Math.random() * limit);

/** Goods of these ids, of any size and weight. */
export function newGoods(ids: readonly number[]): EoTaskGoods {
  return make(EoTaskGoods, { Items: ids.map(newGood) });
}

/**
 * The contents go round the list of eleven: id 12 leaves 1 and gets "documenten". The same id
 * always has the same contents.
 */
function newGood(id: number): EoTaskGood {
  return make(EoTaskGood, {
    GoodId: id,
    Barcode: `BC${strPadLeft(`${id}`, "0", 8)}`,
    Contents: contents[id % contents.length],
    Packing: "box",
    Parts: upTo(100),
    Weight: upTo(10),
    Width: upTo(100),
    Depth: upTo(100),
    Height: upTo(100),
  });
}
