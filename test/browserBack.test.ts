/*
 * Presses the browser's own back button through an extension, since chrome.tabs is there only for
 * the extension's worker. The test enters the app, goes back three times and expects the same
 * question to be still there.
 */
import { resolve } from "node:path";
import { inject, test } from "vitest";
import { useKeptChromium } from "./chromium";

declare const chrome: { tabs: { goBack(): Promise<void> } };

const browser = useKeptChromium({
  args: [`--load-extension=${resolve("test/backButton")}`],
  ignoreDefaultArgs: ["--disable-extensions"],
});

test("a driver who goes back again and again, without a touch in between, stays in the app", async () => {
  const context = await browser.start();
  // The worker may be running already or come up later.
  const button = context.serviceWorkers()[0] ?? (await context.waitForEvent("serviceworker"));
  const page = await context.newPage();
  await page.goto(`${inject("address")}uiFF.html`);
  await page.tap("#btnTutorialModeLogin");
  await page.tap("#btnPerformLoginTutorialMode");
  const question = page.getByText("Start new shift");
  await question.waitFor();
  for (const _ of ["once", "twice", "three times"]) {
    let navigations = 0;
    // To look into the page counts as a touch. It goes back, and then is where it was.
    const isBack = page.waitForEvent("framenavigated", () => ++navigations === 2);
    // The wait stands before the press, or a quick navigation would go uncounted.
    await button.evaluate(() => chrome.tabs.goBack());
    await isBack;
  }
  await question.waitFor();
});
