/*
 * Draws on the signature page with pointer events and checks the text that is stored, the ink on
 * the canvas and the layout around it. Before each test a started task is opened at that page;
 * touch, draw and lift then act as a finger, with places counted from the paper's left top. Stored
 * text follows after a delay, so tests let time pass with settle, while a new size of the paper
 * shows after drawn. The last test calls the smoothing of stored points directly.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { Point } from "../../../../lib/helpers/signature";
import { settle } from "../../../../lib/testing/memorySession";
import { androidPhone, SimulatedPhone } from "../../../../lib/testing/simulatedPhone";
import { $ } from "../../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";
import { withoutRounding } from "./signatureLayout";
import "../../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  await driver.receive({ TaskId: 1, TaskTypeId: 2 });
  await driver.start(1);
  await driver.open(1, "signature");
  // Until it has been laid out at a real size the pad has no pen, and strokes would get no points.
  await drawn();
});

/** The browser tells of a new size with the next picture. */
const drawn = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
const paper = () => $("#signatureCanvas").all[0] as HTMLCanvasElement;
const stored = () => driver.task(1).Storage.Completion.Signature;

function touch(type: string, [x = 0, y = 0]: readonly number[], pointerId = 1) {
  const { left, top } = paper().getBoundingClientRect();
  const [clientX, clientY] = [left + x, top + y];
  const buttons = type === "pointerup" ? 0 : 1;
  const event = new PointerEvent(type, {
    pointerId,
    buttons,
    clientX,
    clientY,
    bubbles: true,
    cancelable: true,
  });
  // As on an older iPhone.
  Object.defineProperty(event, "getCoalescedEvents", { value: undefined });
  paper().dispatchEvent(event);
}

function draw(...points: readonly (readonly number[])[]) {
  touch("pointerdown", points[0] ?? []);
  for (const point of points.slice(1)) touch("pointermove", point);
}
const lift = () => touch("pointerup", []);
const corner = [
  [50, 50],
  [150, 50],
  [150, 90],
] as const;

/** How dark the paper is around there, from 0 to 255. */
const ink = (x: number, y: number) =>
  Math.max(
    ...(
      paper()
        .getContext("2d")
        ?.getImageData(x * devicePixelRatio - 2, y * devicePixelRatio - 2, 5, 5).data ?? []
    ).filter((_, i) => i % 4 === 3),
  );

test("what is drawn is stored within a second, also while the finger is still on the paper", async () => {
  draw(...corner);
  await settle(900);
  // Places count from the drawing's corner at 50, 50, and a coordinate that stays the same is left
  // out: 150, 50 gives 100x, then 150, 90 gives x40. Further on n begins a new stroke, so 200, 100
  // becomes n150x50.
  expect(stored()).toBe("0x0,100x,x40");
  touch("pointermove", [100, 90]);
  await settle(900);
  expect(stored()).toBe("0x0,100x,x40,50x");
  lift();
  draw([200, 100], [210, 100]);
  lift();
  driver.shell.CurrentPage = "taskForm";
  // No time has passed since the page changed: leaving it stores the rest at once.
  expect(stored()).toBe("0x0,100x,x40,50x,n150x50,160x");
  await settle(10);

  driver = await driverAtStop(driver.store);
  await driver.open(1, "signature");
  await drawn();
  expect(stored()).toBe("0x0,100x,x40,50x,n150x50,160x");
  const { clientWidth, clientHeight } = paper();
  // The stored drawing is 160 wide and 50 high and comes back in the middle, so its first point
  // lies 80 to the left and 25 above.
  expect(ink(clientWidth / 2 - 80, clientHeight / 2 - 25)).toBeGreaterThan(200);
});

test("a dot is no signature, and goes once the customer has stopped", async () => {
  draw([50, 50]);
  lift();
  expect(ink(50, 50)).toBeGreaterThan(200);
  await settle(1000);
  expect([ink(50, 50) > 200, stored()]).toEqual([true, ""]);
  await settle(1100);
  expect(ink(50, 50)).toBe(0);
});

test("the ink stays while the office withdraws the order with the form", async () => {
  await driver.receive({ TaskId: 1, TaskTypeId: 2 }, { TaskId: 2, TaskTypeId: 2 });
  await settle(1000);
  draw(...corner);
  // The order goes while the stroke is still open; the ink drawn before and after must reach the
  // remaining one.
  await driver.receive({ TaskId: 2, TaskTypeId: 2 });
  await settle(1000);
  touch("pointermove", [100, 90]);
  lift();
  await settle(400);
  expect(driver.task(2).Storage.Completion.Signature).toBe("0x0,100x,x40,50x");
});

test("'again' empties the paper and what is stored; looking at a signature doesn't change it", async () => {
  const signature = "0x0,300x,x1";
  await driver.enter({ Signature: signature });
  await driver.open(1, "taskForm");
  await driver.open(1, "signature");
  driver.shell.CurrentPage = "taskForm";
  expect(stored()).toBe(signature);
  await driver.open(1, "signature");
  await driver.tap("#signature .btnClearSignature");
  expect([stored(), paper().classList.contains("blank")]).toEqual(["", true]);
});

test("whoever holds the phone draws nothing, nor does the way outside the paper", async () => {
  const thumbs = [2, 3] as const;
  // The first thumb slips by 2 and 1 pixels, less than the 10 that make a stroke, so the writing
  // finger replaces it. The second comes when 50 pixels are drawn and is ignored.
  touch("pointerdown", [10, 200], thumbs[0]);
  touch("pointermove", [12, 201], thumbs[0]);
  draw([50, 50], [100, 50]);
  touch("pointerdown", [50, 200], thumbs[1]);
  for (const thumb of thumbs) touch("pointermove", [60, 200], thumb);
  touch("pointerup", [], thumbs[0]);
  // Left of the paper the stroke ends; the move back on it at 50, 100 begins a new one, stored as
  // n0x50.
  touch("pointermove", [-50, 50]);
  touch("pointermove", [50, 100]);
  touch("pointermove", [100, 100]);
  lift();
  await settle(400);
  expect(stored()).toBe("0x0,50x,n0x50,50x");
});

test("on a smaller paper all ink is there, and on the former one it is where it was", async () => {
  draw([50, 50], [50, 300]);
  touch("pointermove", [150, 300]);
  lift();
  const [content] = $("#signatureContent").all as [HTMLElement];
  const inkAtCorners = () => [ink(50, 55), ink(50, 300), ink(145, 300)].map((dark) => dark > 200);
  content.style.height = "130px";
  await drawn();
  const middle = paper().clientWidth / 2;
  // At a height of 130 the 250 of ink shrink to 114, from 10 to 124. By the same factor the width
  // of 100 becomes about 46, or 23 to each side of the middle.
  expect([ink(middle - 23, 10), ink(middle + 22, 124)].map((dark) => dark > 100)).toEqual([true, true]);
  expect(ink(50, 55)).toBe(0);
  content.style.height = "";
  await drawn();
  expect(inkAtCorners()).toEqual([true, true, true]);
  await settle(400);
  expect(stored()).toBe("0x0,x250,100x");
});

test("a line isn't torn when the button below needs another line meanwhile", async () => {
  const [content] = $("#signatureContent").all as [HTMLElement];
  draw([50, 50], [50, 100]);
  // The lower paper still reaches below the stroke, so the pad keeps the stroke going; a torn one
  // would show as an n in the stored text.
  content.style.height = `${content.clientHeight - 20}px`;
  await drawn();
  touch("pointermove", [100, 100]);
  lift();
  await drawn();
  await settle(400);
  expect(stored()).toBe("0x0,x50,50x");
  expect(ink(50, 75)).toBeGreaterThan(200);
  expect(paper().height).toBe(Math.floor(paper().clientHeight * devicePixelRatio));
});

test("the ink is where the finger is before the next picture, after 1000 points at once", () => {
  const spiral = Array.from({ length: 1000 }, (_, i) => [
    150 + (i / 10) * Math.cos(i / 20),
    150 + (i / 10) * Math.sin(i / 20),
  ]);
  draw(...spiral);
  const [x = 0, y = 0] = spiral.at(-1) ?? [];
  const end = document.querySelector("#signatureOpenEnd") as SVGPathElement;
  // The last bit of ink is in the element above the canvas, so the tip is looked for there, and
  // the eighth point from the end on the canvas itself.
  const tip = end.getPointAtLength(end.getTotalLength());
  expect([tip.x, tip.y]).toEqual([expect.closeTo(x, 1), expect.closeTo(y, 1)]);
  const [nearEnd = []] = spiral.slice(-8);
  expect(ink(nearEnd[0] ?? 0, nearEnd[1] ?? 0)).toBeGreaterThan(200);
});

test("on a phone held sideways the paper has the whole screen until the customer has signed", async () => {
  const phone = new SimulatedPhone({ device: androidPhone() });
  onTestFinished(async () => {
    phone.remove();
    await page.viewport(414, 896);
  });
  await driver.open(1, "taskForm");
  await page.viewport(667, 375);
  await settle(400);
  const headers = () => $(".visible:is(#mainHeader, .ui-page.visible > .contextHeader)").length;
  const seen = [headers()];
  const see = async (ms: number) => {
    await drawn();
    await settle(ms);
    await drawn();
    seen.push(headers());
  };
  driver.shell.CurrentPage = "signature";
  await see(400);
  draw(...corner);
  await see(3000);
  lift();
  await see(1000);
  await see(1500);
  expect(stored()).toBe("0x0,100x,x40");
  await driver.tap("#signature .btnClearSignature");
  await see(0);
  // He won't sign after all.
  draw([50, 50]);
  lift();
  await see(2100);
  // In order: the form, the empty page, 3 seconds into a stroke, 1 second after lifting, 2.5
  // seconds after it, after clearing, and after a lone dot has gone.
  expect(seen).toEqual([2, 0, 0, 0, 2, 0, 2]);
});

test("a stored line is as calm as it was drawn, and stays in its place", () => {
  const line = Array.from({ length: 30 }, (_, i) => new Point(i * 5.3, i * 2.2));
  const stored = line.map(({ x, y }) => new Point(Math.round(x), Math.round(y)));
  const offLine = (points: Point[]) => Math.max(...points.map(({ x, y }) => Math.abs(y - (x * 2.2) / 5.3)));
  const shown = withoutRounding(stored);
  // Rounding moves 10.6, 4.4 to 11, 4, about 0.57 off the line. Three points at either end are
  // left out of the comparison.
  expect(offLine(shown.slice(3, -3))).toBeLessThan(offLine(stored) / 2);
  const moves = shown.map(({ x, y }, i) => Math.max(Math.abs(x - stored[i]!.x), Math.abs(y - stored[i]!.y)));
  // Half a pixel is as far as rounding can have moved a coordinate.
  expect(Math.max(...moves)).toBeLessThanOrEqual(0.5);
});
