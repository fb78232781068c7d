import { existsSync, readdirSync, readFileSync, rmSync, statSync, utimesSync } from "node:fs";
import { join, resolve } from "node:path";
import type { Plugin } from "vite";

const dayMs = 86_400_000;

/** Whoever has a page open while a new build takes its place still fetches scripts of his own: another language, say. */
export function oldScripts(): Plugin {
  return {
    name: "old-scripts",
    enforce: "pre",
    apply: "build",
    config: () => ({ build: { emptyOutDir: false } }),
    renderStart: {
      // Ahead of everything new.
      order: "pre",
      handler() {
        const { root, build } = this.environment.config;
        if (build.write) leaveOldScripts(resolve(root, build.outDir));
      },
    },
  };
}

/** Empties the folder, but for the scripts that are replaced now or were within the last day. */
export function leaveOldScripts(folder: string) {
  if (!existsSync(folder)) return;
  const worker = join(folder, "serviceWorker.js");
  const namesOfLastBuild = existsSync(worker) ? readFileSync(worker, "utf8") : "";
  for (const name of readdirSync(folder)) {
    if (name !== "scripts" && name !== ".git") rmSync(join(folder, name), { recursive: true });
  }
  const scripts = join(folder, "scripts");
  const now = Date.now();
  for (const name of existsSync(scripts) ? readdirSync(scripts) : []) {
    const path = join(scripts, name);
    if (namesOfLastBuild.includes(`scripts/${name}"`)) utimesSync(path, now / 1000, now / 1000);
    else if (now - statSync(path).mtimeMs > dayMs) rmSync(path);
  }
}
