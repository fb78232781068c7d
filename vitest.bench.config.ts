import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./tools/chromium.js";

export default defineConfig({
  envDir: false,
  test: {
    projects: [
      {
        extends: true,
        // Without this condition some packages come in a slower form that checks its callers.
        resolve: { conditions: ["module", "browser", "production"] },
        test: {
          name: "chromium",
          benchmark: { include: ["{lib,ui}/**/*.bench.ts"] },
          browser: {
            enabled: true,
            headless: true,
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              // Otherwise the object database is kept in memory and its times say nothing.
              persistentContext: true,
            }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
      {
        extends: true,
        // The whole app, built and served as it is for users.
        test: {
          name: "app",
          benchmark: { include: ["test/**/*.bench.ts"] },
          globalSetup: "test/serveApp.ts",
        },
      },
    ],
  },
});
