/*
 * Checks how one colour becomes a set of style properties, and which entries of a company's
 * profile are taken over.
 */
import { expect, test } from "vitest";
import { propertiesOf, UIColors } from "./UIColors";

// For the accent the opposite grey is (765 - 245 - 123 - 31) / 3 = 122. Its active shade goes 15%
// of the way there: 245 becomes 226.55, rounded to 227, and 31 becomes 44.65, rounded to 45.
test.each([
  [
    "rgb-light-main-bg",
    "rgb(255, 255, 255)",
    {
      "--rgb-light-main-bg": "rgb(255,255,255)",
      "--rgb-light-main-bg-a5": "rgba(255,255,255,.5)",
      "--rgb-light-main-bg-odd": "rgb(217,217,217)",
      "--rgb-light-main-bg-even": "rgb(237,237,237)",
      "--rgb-light-main-bg-borders": "rgb(199,199,199)",
    },
  ],
  [
    "rgb-dark-accent",
    "rgba(245,123,31,0.3)",
    {
      "--rgb-dark-accent": "rgb(245,123,31)",
      "--rgb-dark-accent-a5": "rgba(245,123,31,.5)",
      "--rgb-dark-accent-active": "rgb(227,123,45)",
    },
  ],
  ["rgb-light-accent", "", {}],
  ["rgb-light-accent", "#f5851f", {}],
])("%s as %s gives the style sheet its properties", (name, value, properties) => {
  expect(propertiesOf(name, value)).toEqual(properties);
});

test("a profile changes the colours that it names and no others", () => {
  const colours = new UIColors();
  const values = () => Object.fromEntries(colours.Items.map(({ Name, Value }) => [Name, Value]));
  const before = values();
  // The 7 is no string and "other" is no colour of the app, so both are passed over.
  colours.fromAnonymousObject({
    "rgb-dark-accent": "rgb(0,200,164)",
    "rgb-light-accent": 7,
    other: "rgb(1,2,3)",
  });
  expect(values()).toEqual({ ...before, "rgb-dark-accent": "rgb(0,200,164)" });
});
