import { expect, test, vi } from "vitest";
import { matchesAllInTime } from "./patternMatchInTime";

test.each([
  ["^\\d+$", "123", true],
  ["^\\d+$", "12a", false],
  ["(", "(", false],
  // It would take the app years.
  ["^([A-Za-z0-9]+ ?)+$", `${"The goods stand behind the second door ".repeat(2)}.`, false],
])("%s matches %j: %j", async (pattern, text, matches) => {
  expect(await matchesAllInTime({ pattern, texts: [text] })).toBe(matches);
});

test("a slow line changes no answer", async () => {
  const RealWorker = Worker;
  vi.stubGlobal("Worker", function SlowWorker(url: URL, options: WorkerOptions) {
    const code = `await new Promise((resolve) => setTimeout(resolve, 1500)); await import("${url}");`;
    return new RealWorker(URL.createObjectURL(new Blob([code], { type: "text/javascript" })), options);
  });
  expect(await matchesAllInTime({ pattern: "^\\d+$", texts: ["123"] })).toBe(true);
  vi.unstubAllGlobals();
});
