/*
 * Clicks and pointer events go to a small page under a fake clock, and what startGestures raises
 * from them is checked. The inner div's listeners write each gesture into one shared list, emptied
 * before each test. The body around it is what is watched, so a tap is written down before it
 * becomes a vtap.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useFakeTime } from "../testing/openShell";
import { startGestures } from "./gestures";

const events: string[] = [];
let stopGestures: () => void;
const element = (id: string) => document.getElementById(id) as HTMLElement;

useFakeTime();
beforeEach(() => {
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
// The body outlives the test: listeners left on it would raise each tap twice in the next one.
afterEach(() => stopGestures());

test("a button acts at once, shows for a moment that it was hit, and ignores another tap meanwhile", () => {
  element("icon").click();
  element("button").click();
  expect(events).toEqual(["tap icon", "vtap button", "tap button"]);
  expect(element("button").className).toBe("button onActive");
  // While fingers are on the screen, browsers put off the timers.
  vi.setSystemTime(Date.now() + 50);
  // setSystemTime runs no timer: the button still looks pressed, yet acts, as the time of its last
  // tap decides.
  element("button").click();
  expect(events.slice(3)).toEqual(["tap button", "vtap button"]);
  vi.advanceTimersByTime(50);
  expect(element("button").className).toBe("button");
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

// A press allows 10 pixels of slip. A swipe needs 30 across and no more along than across, so (40,
// 90) is none. The last case stays empty because taps come from clicks, and none is sent.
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
  // A press timer that outlived the finger would go off in here.
  vi.advanceTimersByTime(5000);
  expect(events).toEqual(expected);
});
