import { expect, test } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { unseenTime } from "./unseenTime";

const minute = 60_000;
const at = (latitude: number) => KVOPosition.new({ coords: { latitude, longitude: 4 }, timestamp: 0 });

test.each<[string, words: number[], part: [from: number, until: number]]>([
  ["who says nothing", [], [0, 90]],
  ["who speaks only after there was time for it", [40, 70], [0, 40]],
  ["who speaks soon after he was last seen, as in a hall,", [10], [10, 90]],
  ["who speaks twice in a hall", [10, 45], [45, 90]],
  ["who speaks again after his arrival", [10, 50, 70], [10, 50]],
])("%s has made a way of half an hour between two of his words", (_, words, part) => {
  const last = { place: at(50), moment: 0, saidAt: words.map((word) => word * minute) };
  const { from, until } = unseenTime(last, at(50.3), 90 * minute, minute);
  expect([from, until].map((moment) => moment / minute)).toEqual(part);
});
