import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, inject } from "vitest";
import { findChromium } from "../tools/chromium.js";
import type { Shell } from "../ui/kvoUILib";

declare global {
  /** The shell, as the pages publish it. Use it to look, and for what no driver can do; else use the page. */
  var m: Shell;
}

/** A browser for the runs of one file. Each page opens in a profile of its own, as on a phone. */
export function useChromium(args: string[] = []) {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath: findChromium(), args });
  });
  afterAll(() => browser?.close());

  return {
    /** Opens a host page and collects what goes wrong in it; `prepare` may change the page before it loads. */
    async open(host: string, prepare?: (page: Page) => Promise<unknown>, options?: BrowserContextOptions) {
      const viewport = { width: 390, height: 780 };
      const profile = await browser.newContext({ viewport, hasTouch: true, ...options });
      const page = await profile.newPage();
      const errors: string[] = [];
      page.on("pageerror", (error) => errors.push(error.message));
      page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
      await prepare?.(page);
      await page.goto(new URL(`${host}.html`, options?.baseURL ?? inject("address")).href);
      return { page, errors };
    },
  };
}

/** Puts the app into a native shell without any phone functions; "backbutton" and the like go to the document. */
export const inNativeShell = (page: Page) =>
  page.addInitScript(() => {
    Object.assign(globalThis, { nativeShell: { ready: Promise.resolve(), events: document } });
  });
