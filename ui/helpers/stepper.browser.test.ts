/*
 * Draws the stepper into the body and plays the owner of its amount: take records each number and
 * draws again with it. Typing goes through the browser's keyboard, steps through a vtap sent to a
 * button.
 */
import { render } from "lit-html";
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { stepper } from "./stepper";

const taken: number[] = [];
let field: HTMLInputElement;

function draw(amount: number) {
  const take = (next: number) => {
    taken.push(next);
    draw(next);
  };
  render(stepper({ amount, meaning: "Pallets", cell: "cell", buttons: "pallets", take }), document.body);
}
const step = (name: string) => document.querySelector(`.pallets${name}`)?.dispatchEvent(new Event("vtap"));

beforeEach(async () => {
  taken.length = 0;
  draw(12);
  field = document.querySelector("input") as HTMLInputElement;
  await userEvent.click(field);
});

// The list starts empty, so even a 12 in it was handed over by the stepper. "100000" ends at 12,
// the amount from before the typing, and not at the 10000 on the way there.
test.each([
  ["47", 47, "47"],
  ["007", 7, "7"],
  ["1.000", 1000, "1000"],
  ["100000", 12, "12"],
  ["-5", 12, "12"],
  ["{Backspace}", 12, "12"],
])("typing %s over 12 gives %d", async (keys, amount, shown) => {
  await userEvent.keyboard(keys);
  expect(taken.at(-1)).toBe(amount);
  field.blur();
  expect(field.value).toBe(shown);
});

test("while he types, a new drawing leaves the field alone", async () => {
  await userEvent.keyboard("{Backspace}");
  draw(12);
  expect(field.value).toBe("");
  await userEvent.keyboard("5");
  field.blur();
  step("Inc");
  expect(field.value).toBe("6");
});

test("the steps end at the limits", () => {
  field.blur();
  for (const [start, name] of [
    [0, "Dec"],
    [99_999, "Inc"],
  ] as const) {
    // Drawing puts nothing into the list, so the step itself must hand over the limit: 0 for a
    // step down from 0.
    draw(start);
    step(name);
    expect(taken.at(-1)).toBe(start);
  }
});
