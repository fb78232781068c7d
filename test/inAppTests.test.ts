import { expect, test } from "vitest";
import type { TestRunReport } from "../lib/selftest/runner/report";
import { useChromium } from "./chromium";

const browser = useChromium();

// It takes two or three minutes.
test("all tests inside the app pass, and their report goes out", async () => {
  const { page } = await browser.open("uiFF", undefined, {
    // A driver whose hours are registered may work only where the app knows his place.
    permissions: ["geolocation"],
    geolocation: { latitude: 51.5, longitude: 4.7 },
  });
  const report = page.waitForRequest("**/report", { timeout: 0 });
  await page.locator("#pnLogin").waitFor();
  await page.evaluate(() => void mTests.runAllTests(undefined, { ReportUrl: "report" }));
  const { Groups }: TestRunReport = (await report).postDataJSON();
  expect(Groups.length).toBeGreaterThan(0);
  expect(Groups.filter(({ Result }) => Result !== "Success")).toEqual([]);
}, 400_000);
