import { type Browser, chromium } from "playwright-core";
import { afterAll, beforeAll, inject } from "vitest";
import { findChromium } from "../tools/chromium.js";

/** A browser for the runs of one file. Each page opens in a profile of its own. */
export function useChromium() {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath: findChromium() });
  });
  afterAll(() => browser?.close());

  return {
    /** Opens a host page and collects what goes wrong in it. */
    async open(host: string) {
      const page = await browser.newPage({ viewport: { width: 390, height: 780 } });
      const errors: string[] = [];
      page.on("pageerror", (error) => errors.push(error.message));
      page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
      await page.goto(`${inject("address")}${host}.html`);
      return { page, errors };
    },
  };
}
