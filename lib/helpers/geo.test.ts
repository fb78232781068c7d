import { expect, test } from "vitest";
import { distanceBetweenCoords, headingBetweenCoords, intersection, intersects } from "./geo";

test("distances are in metres, with the longitude first", () => {
  expect(distanceBetweenCoords(4.9, 52.4, 4.9, 52.4)).toBe(0);
  expect(distanceBetweenCoords(0, 52, 0, 53)).toBeCloseTo(111_195, 0);
  expect(distanceBetweenCoords(4, 60, 5, 60)).toBeCloseTo(55_597, -1);
});

test.each([
  [0, 1, 0],
  [1, 0, 90],
  [0, -1, 180],
  [-1, 0, 270],
  [-0.001, 1, 359],
])("the heading to longitude %s, latitude %s is %s", (longitude, latitude, heading) =>
  expect(headingBetweenCoords(0, 0, longitude, latitude)).toBe(heading),
);

test("rectangles that touch intersect", () => {
  const a = { x: 0, y: 0, w: 10, h: 10 };
  expect(intersection(a, { x: 5, y: 8, w: 10, h: 10 })).toEqual({ x: 5, y: 8, w: 5, h: 2 });
  expect(intersects(a, { x: 10, y: 0, w: 5, h: 5 })).toBe(true);
  expect(intersects(a, { x: 0, y: 10.5, w: 5, h: 5 })).toBe(false);
});
