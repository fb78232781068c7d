import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type LaunchOptions,
  type Page,
} from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, inject } from "vitest";
import type { TestRunOptions } from "../lib/base/testRunState";
import { findChromium } from "../tools/chromium.js";
import type { Shell } from "../ui/kvoUILib";

declare global {
  /** The shell, as the pages publish it. Use it to look, and for what no driver can do; else use the page. */
  var m: Shell;
  /** The tests inside the app. */
  var mTests: { runAllTests(session?: undefined, options?: TestRunOptions): Promise<void> };
}

/** What all phones here have in common. */
const phone = { viewport: { width: 390, height: 780 }, hasTouch: true };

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
      // Only phones have the native app; elsewhere the browser says that the screen lies on its side.
      const isMobile = host === "uipg";
      const profile = await browser.newContext({ ...phone, isMobile, ...options });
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

/** A browser that has at each start what it had at its end, whatever that was. Each test begins with a new one. */
export function useKeptChromium(options: LaunchOptions & BrowserContextOptions = {}) {
  let profile: string;
  let browser: BrowserContext | undefined;
  beforeEach(async () => {
    profile = await mkdtemp(join(tmpdir(), "device-"));
  });
  afterEach(async () => {
    await browser?.close();
    await rm(profile, { recursive: true, force: true });
  });

  return {
    /** Where it keeps the profile, in the folder "Default". */
    get folder() {
      return profile;
    },

    async start(): Promise<BrowserContext> {
      browser = await chromium.launchPersistentContext(profile, {
        executablePath: findChromium(),
        ...phone,
        ...options,
      });
      return browser;
    },

    /** As the phone does when it is short of memory, or its battery is empty. */
    async kill() {
      const session = await browser?.browser()?.newBrowserCDPSession();
      const { processInfo = [] } = (await session?.send("SystemInfo.getProcessInfo")) ?? {};
      const pid = processInfo.find(({ type }) => type === "browser")?.id;
      if (!pid) throw new Error("The browser's process was not found.");
      const closed = new Promise((resolve) => browser?.once("close", resolve));
      process.kill(pid, "SIGKILL");
      await closed;
    },
  };
}

/** Puts the app into a native shell without any phone functions; "backbutton" and the like go to the document. */
export const inNativeShell = (page: Page) =>
  page.addInitScript(() => {
    Object.assign(globalThis, { nativeShell: { ready: Promise.resolve(), events: document } });
  });
