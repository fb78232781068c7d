import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./tools/chromium.js";

/** Which random walks are taken; many of them take their time. */
const seeds = process.env.SEEDS ?? "";
/** Only what hangs gets there: how long a test or a hook takes depends on what else the machine does. */
const patienceMs = seeds ? 3_600_000 : 120_000;
const sources = ["lib", "ui", "pages", "tools"];

export const forAllTests = {
  // The tests talk to this machine only, whatever a company has written into its ".env".
  envDir: false as const,
  test: {
    testTimeout: patienceMs,
    hookTimeout: patienceMs,
    provide: { seeds },
    // Its checks of the templates are welcome here, a line about them from each file isn't.
    onConsoleLog: (log: string) => !log.startsWith("Lit is in dev mode"),
    // Whoever goes no further because what he waited for has ended is no failure, here as in the app.
    onUnhandledError: (error: object) => !("skipLogging" in error && error.skipLogging),
  },
};

export const forBrowserTests = {
  // Loaded in the middle of a test; found only then, they would make the page start anew.
  optimizeDeps: { include: ["@sentry/browser", "jquery", "signalr", "lit-html/directives/*.js"] },
  test: {
    globalSetup: ["lib/testing/echoServer.ts", "lib/testing/pictureServer.ts", "lib/testing/logHubServer.ts"],
  },
};

export default defineConfig({
  ...forAllTests,
  test: {
    ...forAllTests.test,
    projects: [
      {
        extends: true,
        test: {
          name: "node",
          include: sources.map((folder) => `${folder}/**/*.test.ts`),
          exclude: ["**/*.browser.test.ts"],
        },
      },
      {
        extends: true,
        ...forBrowserTests,
        test: {
          ...forBrowserTests.test,
          name: "chromium",
          include: sources.map((folder) => `${folder}/**/*.browser.test.ts`),
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
      {
        extends: true,
        // The whole app, built and served as it is for users.
        test: {
          name: "app",
          include: ["test/**/*.test.ts"],
          // In another browser, by `npm run test:webkit`.
          exclude: ["test/webkit/**"],
          // After the others: beside its many browsers that of the unit tests loses its connection now and then.
          sequence: { groupOrder: 1 },
          globalSetup: "test/serveApp.ts",
        },
      },
    ],
  },
});
