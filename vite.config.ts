import { defineConfig } from "vite";
import { builtFiles } from "./tools/builtFiles.ts";
import { companySettings } from "./tools/companySettings.ts";
import { hostPages } from "./tools/hostPages.ts";
import { offlineWorker } from "./tools/offlineWorker.ts";
import { storeBanners } from "./tools/storeBanners.ts";

const onlyClasses = { class: true, function: false };

export default defineConfig({
  // The pages work from any folder of a server, and inside the native app.
  base: "./",
  publicDir: "pages/public",
  plugins: [companySettings(), hostPages(), offlineWorker(), storeBanners(), builtFiles()],
  worker: { rolldownOptions: { output: { entryFileNames: "scripts/[name]-[hash].js" } } },
  build: {
    // Its helper would add a start script of its own to each page.
    modulePreload: false,
    // In kB. What a session can't do without is one script; a warning tells when more has got into it.
    chunkSizeWarningLimit: 600,
    rolldownOptions: {
      output: {
        // Class names name tables, messages and timers: they are data and survive the build.
        keepNames: true,
        // Those of functions would make every script a twentieth larger.
        minify: { compress: { keepNames: onlyClasses }, mangle: { keepNames: onlyClasses } },
        // Only the pages have fixed names, so that no browser mixes the files of two builds.
        entryFileNames: "scripts/[name]-[hash].js",
        chunkFileNames: "scripts/[name]-[hash].js",
        assetFileNames: "content/[name]-[hash][extname]",
      },
    },
  },
});
