/*
 * Breaks the login page with one inline style per case and expects layoutProblems to report the
 * matching kind of problem.
 */
import { expect, test } from "vitest";
import { useChromium } from "./chromium";
import { layoutProblems } from "./layoutProblems";

const browser = useChromium();

test.each([
  ["a text over another", "h1", "height: 20px", /^one over the other: <h1.* and <p/],
  ["a field over its caption", "input", "margin-top: -20px", /^one over the other: .* and <input/],
  ["a button beside the screen", "#btnPerformLogin", "margin-left: 40px", /^cut off: <button/],
  ["a text of which no scrolling shows the rest", "h1", "height: 20px; overflow: hidden", /^cut off: <h1/],
  ["a low button", "#btnPerformLogin", "min-height: 0; max-height: 30px", /^too small to hit/],
])("%s is found", async (_, selector, style, problem) => {
  const { page } = await browser.open("index");
  const element = page.locator(`#login ${selector}`).first();
  await element.waitFor();
  // The untouched page must have no problems first, so that what is found afterwards comes from
  // the style alone.
  expect(await page.evaluate(layoutProblems)).toEqual([]);
  // Assigning a string to `style` sets its cssText, and so replaces the element's whole inline
  // style.
  await element.evaluate((found, cssText) => Object.assign(found, { style: cssText }), style);
  expect(await page.evaluate(layoutProblems)).toContainEqual(expect.stringMatching(problem));
});
