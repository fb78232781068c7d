import { defineConfig } from "vite";

export default defineConfig({
  build: {
    // Class names name tables, messages and timers: they are data and survive the build.
    rolldownOptions: { output: { keepNames: true } },
  },
});
