import { expect, test } from "vitest";
import { statusBarLook } from "./theme";

test.each([
  ["rgb(30, 30, 30)", "#1e1e1e", "light"],
  ["rgba(240,240,240,0.5)", "#f0f0f0", "default"],
  ["#123456", "#123456", "light"],
])("a header in %s has a status bar in %s with %s text", (colour, background, text) =>
  expect(statusBarLook(colour)).toEqual({ background, text }),
);
