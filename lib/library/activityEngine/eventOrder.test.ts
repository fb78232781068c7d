/*
 * Checks how placeEvent numbers events, by feeding the moments it returns into the next call, as
 * the numbering depends on what was remembered before.
 */
import { expect, test } from "vitest";
import { placeEvent } from "./eventOrder";

/** The places of events with these moments, at a clock that shows the same time for each. */
function placesOf(moments: number[], takesTime: boolean): number[] {
  let remembered: number[] = [];
  return moments.map((moment) => {
    const place = placeEvent(remembered, moment, takesTime, 5000);
    remembered = place.moments;
    return place.orderedBy;
  });
}

test("events of the same second are numbered, as the office sees no less", () => {
  // 1500 gets 2, as 1000 and 1999 share its second; 2000 begins another.
  expect(placesOf([1000, 1999, 2000, 1500], false)).toEqual([0, 1, 0, 2]);
});

test("a newer office gets the time, never twice the same", () => {
  expect(placesOf([1000, 1000, 1000], true)).toEqual([5000, 5001, 5002]);
});

test("what he says in the evening of his morning is the last word on it", () => {
  // The 200 moments stay within the 1000 remembered, so the first 0 is still found.
  const day = Array.from({ length: 200 }, (_, i) => 1000 * i);
  expect(placesOf([...day, 0], false).at(-1)).toBe(1);
});
