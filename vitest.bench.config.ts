import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./tools/chromium.js";

export default defineConfig({
  // Without this condition some packages come in a slower form that checks its callers.
  resolve: { conditions: ["module", "browser", "production"] },
  test: {
    benchmark: { include: ["**/*.bench.ts"] },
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
});
