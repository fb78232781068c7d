/*
 * Sends made-up key and paste events to a real input element and checks two things: whether the
 * browser may still do its part, and what the field holds afterwards. The first table covers the
 * rules for number fields, the second the Enter key.
 */
import { expect, test } from "vitest";
import { $ } from "./elements";
import { onNoEnterForNumbersCallback } from "./forCallersOutside";
import { onKeyBoardEnterInput } from "./uihelpers";

/**
 * True when nobody held the key back. A made-up keydown types nothing, so a changed value was
 * written by the callback: '10' with the key 1 would be 101, and the field gets the limit, 100.
 */
function press(input: HTMLInputElement, key: string): boolean {
  return input.dispatchEvent(new KeyboardEvent("keydown", { key, cancelable: true, bubbles: true }));
}

function openField(value = "") {
  document.body.innerHTML = "<input>";
  const set = $("input");
  const input = set.all[0] as HTMLInputElement;
  input.value = value;
  return { set, input };
}

test.each([
  ["", "5", [0], true, ""],
  ["", "a", [0], false, ""],
  ["12", "Backspace", [0], true, "12"],
  ["12", ",", [2], true, "12"],
  ["12,5", ",", [2], false, "12,5"],
  ["12", ".", [0], false, "12"],
  ["10", "1", [0, 0, 100], false, "100"],
  ["", "5", [0, 10], false, "10"],
  ["", "-", [0], true, ""],
  ["", "-", [0, 0], false, ""],
])(
  "a number field that holds '%s' meets the key %s with the limits %j",
  (value, key, limits, passes, left) => {
    const { set, input } = openField(value);
    const [decimals = 0, min, max] = limits;
    onKeyBoardEnterInput(
      set,
      true,
      () => {},
      (event) => onNoEnterForNumbersCallback(event, set, decimals, min, max),
    );
    expect([press(input, key), input.value]).toEqual([passes, left]);
    // A paste goes through the same callback as the keys and is refused whatever the row.
    expect(input.dispatchEvent(new ClipboardEvent("paste", { cancelable: true }))).toBe(false);
  },
);

test.each([
  [true, undefined, false],
  [true, true, true],
  [false, undefined, true],
  [false, false, false],
])(
  "Enter, where the browser is held back: %s, and the callback answers %s",
  (preventsDefault, answer, passes) => {
    const { set, input } = openField("x");
    onKeyBoardEnterInput(set, preventsDefault, () => answer);
    expect(press(input, "Enter")).toBe(passes);
  },
);
