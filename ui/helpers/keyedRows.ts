import { nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";

/**
 * Rows that keep their elements, wherever they go. `repeat` leaves a comment behind for each row that it takes out: they go
 * with the last one, so that a page which stays open for months doesn't grow with each driver's day.
 */
export const keyedRows = <Item>(
  items: readonly Item[],
  keyOf: (item: Item) => unknown,
  draw: (item: Item) => unknown,
) => (items.length ? repeat(items, keyOf, draw) : nothing);
