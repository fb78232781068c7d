import { afterAll, beforeAll, expect, test, vi } from "vitest";
import {
  addActivityLog,
  addDebugFunctionCallLog,
  debugLog,
  errorToString,
  getActivityLog,
  getDebugFunctionCallLog,
  setActiveTags,
} from "./debugLog";

beforeAll(() => {
  vi.useFakeTimers({ now: new Date(2024, 2, 14, 9, 5, 7, 42) });
});
afterAll(() => {
  vi.useRealTimers();
});

test("only the last thousand lines are kept", () => {
  for (let i = 1; i <= 1001; i++) addActivityLog(`event ${i}`);
  expect(getActivityLog()).toHaveLength(1000);
  expect(getActivityLog()[0]).toBe("03-14 09:05:07.042 event 2");
});

test("tagged lines are made and written only while their tag is on", () => {
  const text = vi.fn(() => "taken");
  debugLog("PICTURE", text);
  setActiveTags(["PICTURE"]);
  debugLog("LOGIN", text);
  expect(text).not.toHaveBeenCalled();

  debugLog("PICTURE", text);
  debugLog("PICTURE", () => {
    throw new TypeError("no picture");
  });
  addDebugFunctionCallLog("start");
  expect(getDebugFunctionCallLog()).toEqual([
    "03-14 09:05:07.042 [PICTURE] taken",
    "03-14 09:05:07.042 [PICTURE] debugLog output failed: TypeError: no picture",
    "03-14 09:05:07.042 start",
  ]);
});

test("failures of every kind become one line", () => {
  const circular: { self?: unknown } = {};
  circular.self = circular;
  expect(errorToString(new TypeError("x"))).toMatch(/^ErrorString: \[TypeError\] "x" "TypeError: x\\n .*"$/);
  expect([5, "text", undefined, circular].map(errorToString)).toEqual([
    "ErrorString: 5",
    'ErrorString: "text"',
    "ErrorString: undefined",
    "ErrorString: [object Object]",
  ]);
});
