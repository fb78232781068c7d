import { readdirSync, readFileSync } from "node:fs";
import { relative, resolve } from "node:path";
import { type Plugin, type Rolldown, transformWithOxc } from "vite";

/** Builds the web app's offline worker into the root folder and tells it which files to keep. */
export function offlineWorker(): Plugin {
  let publicDir = "";
  return {
    name: "offline-worker",
    apply: "build",
    enforce: "post",
    configResolved(config) {
      publicDir = config.publicDir;
    },
    async generateBundle(_, bundle) {
      const pages = Object.keys(bundle).filter((path) => path.endsWith(".html"));
      if (pages.length === 0) return; // A test builds a module of its own.
      const built = Object.values(bundle).filter(
        (file) => isLanguage(file) || (file.type === "asset" && !pages.includes(file.fileName)),
      );
      const paths = [...built.map(({ fileName }) => fileName), ...shippedFiles(publicDir)].sort();
      const files = JSON.stringify({ version: new Date().toISOString(), paths });
      // Apart from the app's scripts: a worker can't share any with them.
      const source = resolve("pages/serviceWorker.ts");
      const { code } = await transformWithOxc(readFileSync(source, "utf8"), source);
      this.emitFile({
        type: "asset",
        fileName: "serviceWorker.js",
        source: `const offlineFiles = ${files};\n${code}`,
      });
    },
  };
}

/** The driver may choose one while he has no connection. */
const isLanguage = (file: Rolldown.OutputAsset | Rolldown.OutputChunk) =>
  file.type === "chunk" && /ui.translations.\w+.index\.ts$/.test(file.facadeModuleId ?? "");

/** All but the pictures that only the phone's home screen shows. */
function shippedFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, resolve(entry.parentPath, entry.name)).replaceAll("\\", "/"))
    .filter((path) => !path.startsWith("res/"));
}
