import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { letNobodyTapUnseen, startGestures } from "./gestures";

const events: string[] = [];
let stopGestures: () => void;
const element = (id: string) => document.getElementById(id) as HTMLElement;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  document.body.innerHTML = `
    <div id="page">
      <button id="button" class="button"><i id="icon"></i></button><button id="other" class="button"></button>
      <p id="text"></p>
    </div>`;
  events.length = 0;
  for (const type of ["tap", "vtap", "press", "swipeleft", "swiperight"] as const) {
    element("page").addEventListener(type, ({ target }) => events.push(`${type} ${(target as Element).id}`));
  }
  stopGestures = startGestures(document.body);
});
afterEach(() => {
  stopGestures();
  vi.useRealTimers();
});

test("a button is tapped once it has shown itself pressed", () => {
  element("icon").click();
  expect(events).toEqual(["tap icon"]);
  vi.advanceTimersByTime(2);
  expect(element("button").className).toBe("button onActive");
  vi.advanceTimersByTime(100);
  expect(events).toEqual(["tap icon", "vtap button"]);
  expect(element("button").className).toBe("button");
});

test("a button ignores a tap while its last one is on its way, and one that was meant for what lay there before", () => {
  const tapBoth = () => {
    for (const id of ["button", "button", "other"]) element(id).click();
    vi.advanceTimersByTime(52);
  };
  element("button").addEventListener("vtap", () => letNobodyTapUnseen(element("page")), { once: true });
  tapBoth();
  tapBoth();
  expect(events.filter((event) => event.startsWith("vtap"))).toEqual([
    "vtap button",
    "vtap button",
    "vtap other",
  ]);
});

test("who stops a tap keeps the button from acting", () => {
  element("button").addEventListener("tap", (tap) => tap.stopPropagation());
  element("button").click();
  element("text").click();
  vi.advanceTimersByTime(100);
  expect(events).toEqual(["tap text"]);
});

const point = (type: string, x: number, y: number) =>
  element("text").dispatchEvent(
    new PointerEvent(type, { clientX: x, clientY: y, isPrimary: true, bubbles: true }),
  );

test.each([
  ["a finger that moves to the left", [-40, 10], 100, ["swipeleft text"]],
  ["one that moves to the right", [40, 10], 100, ["swiperight text"]],
  ["one that scrolls", [40, 90], 100, []],
  ["one that rests", [3, 3], 2000, ["press text"]],
  ["one that taps", [3, 3], 300, []],
])("%s", (_, [x = 0, y = 0], duration, expected) => {
  point("pointerdown", 100, 100);
  point("pointermove", 100 + x, 100 + y);
  vi.advanceTimersByTime(duration);
  point("pointerup", 100 + x, 100 + y);
  vi.advanceTimersByTime(5000);
  expect(events).toEqual(expected);
});
