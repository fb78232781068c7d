import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

/** Lies in each folder with a build, and tells the next one what there is of builds. */
const listName = "karvoBuild.json";

/** Each file that builds have written and that is still there; of an old script, the moment in which it was replaced. */
type BuiltFiles = Record<string, number | null>;

const dayMs = 86_400_000;

/** Whatever folder it goes to, a build removes and replaces only what builds have written. */
export function builtFiles(): Plugin {
  return {
    name: "built-files",
    enforce: "post",
    apply: "build",
    // Vite itself would empty the folder, and replace files there before anybody could object.
    config: () => ({ build: { emptyOutDir: false, copyPublicDir: false } }),
    buildStart() {
      const { publicDir, build } = this.environment.config;
      if (!build.write) return;
      for (const name of readdirSync(publicDir, { recursive: true, encoding: "utf8" })) {
        const path = join(publicDir, name);
        const fileName = name.replaceAll("\\", "/");
        if (statSync(path).isFile()) this.emitFile({ type: "asset", fileName, source: readFileSync(path) });
      }
    },
    generateBundle: {
      // Nobody may add a file any more.
      order: "post",
      handler({ dir }, bundle, isWritten) {
        if (dir && isWritten) makeRoom(dir, Object.keys(bundle));
      },
    },
  };
}

/**
 * Removes what earlier builds have written, but for the scripts that are replaced now or were within the last day:
 * whoever has a page open meanwhile still fetches scripts of his own, another language, say.
 */
export function makeRoom(folder: string, newFiles: readonly string[]) {
  const built = readList(folder) ?? listOfWorker(folder, newFiles);
  const foreign = newFiles.filter((file) => !(file in built) && existsSync(join(folder, file)));
  if (foreign.length) {
    const names = foreign.join(", ");
    throw new Error(`${folder} has files that aren't from a build and would be replaced: ${names}`);
  }
  const list: BuiltFiles = Object.fromEntries(newFiles.map((file) => [file, null]));
  const now = Date.now();
  for (const [file, replaced] of Object.entries(built)) {
    if (file in list) continue;
    if (file.startsWith("scripts/") && now - (replaced ?? now) < dayMs) list[file] = replaced ?? now;
    else rmSync(join(folder, file), { force: true });
  }
  mkdirSync(folder, { recursive: true });
  // Ahead of the files, so that the next build also knows those of one that was interrupted.
  writeFileSync(join(folder, listName), JSON.stringify(list, null, 1));
}

function readList(folder: string): BuiltFiles | undefined {
  const path = join(folder, listName);
  return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")) : undefined;
}

/** Earlier builds left no list. Their offline worker names all but what has the same name in each build. */
function listOfWorker(folder: string, newFiles: readonly string[]): BuiltFiles {
  const path = join(folder, "serviceWorker.js");
  const worker = existsSync(path) ? readFileSync(path, "utf8") : "";
  if (!worker.startsWith("const offlineFiles = ")) return {};
  const named = [...worker.matchAll(/"((?:content|scripts)\/[^"\\]+)"/g)].map(([, file = ""]) => file);
  return Object.fromEntries([...newFiles, ...named].map((file) => [file, null]));
}
