/*
 * Runs a chosen part of the tests in WebKit: the browser tests below the listed folders, and those
 * in test/webkit against the served app. Timeouts, error handling and helper servers come from the
 * main configuration, so a change there applies here too.
 */
import { defineConfig } from "vitest/config";
import { webkit } from "./test/webkit/provider.ts";
import { forAllTests, forBrowserTests } from "./vitest.config.ts";

/** Where the browser of an iPhone is most likely to differ: in the store, files, pictures and dialogs. */
const folders = [
  "lib/{helpers/files,library/{lookupTables,pictures,quorva},platform}",
  "ui/library/{dataStore,device,notification,pictures}",
];

/**
 * Spreading is shallow, so each "test" repeats the shared one inside; otherwise its settings would
 * be lost.
 */
export default defineConfig({
  ...forAllTests,
  test: {
    ...forAllTests.test,
    projects: [
      {
        extends: true,
        ...forBrowserTests,
        test: {
          ...forBrowserTests.test,
          name: "units",
          include: folders.map((folder) => `${folder}/**/*.browser.test.ts`),
          browser: {
            enabled: true,
            ui: false,
            screenshotFailures: false,
            provider: webkit(),
            instances: [{ browser: "webkit" }],
          },
        },
      },
      {
        extends: true,
        test: { name: "app", include: ["test/webkit/*.test.ts"], globalSetup: "test/serveApp.ts" },
      },
    ],
  },
});
