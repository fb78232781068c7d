import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { type Plugin, type Rolldown, transformWithOxc } from "vite";

/** Builds the web app's offline worker into the root folder and tells it which files to keep. */
export function offlineWorker(): Plugin {
  return {
    name: "offline-worker",
    apply: "build",
    generateBundle: {
      // Nobody may change a file any more.
      order: "post",
      async handler(_, bundle) {
        const page = bundle["index.html"];
        if (!page) return; // A test builds a module of its own.
        const driversScripts = findDriversScripts(bundle);
        const files = Object.values(bundle).filter(
          (file) => !file.fileName.endsWith(".html") && (file.type === "asset" || driversScripts.has(file)),
        );
        const isCode = ({ fileName }: { fileName: string }) => /\.(js|css)$/.test(fileName);
        const isForHomeScreen = ({ fileName }: { fileName: string }) => fileName.startsWith("res/");
        const offlineFiles = {
          version: new Date().toISOString(),
          page: contentOf(page).toString(),
          code: Object.fromEntries(
            files.filter(isCode).map((file) => [file.fileName, checksum(contentOf(file))]),
          ),
          tests: Object.values(bundle).flatMap((file) =>
            file.type === "chunk" && !driversScripts.has(file) ? file.fileName : [],
          ),
          media: files
            .filter((file) => !isCode(file) && !isForHomeScreen(file))
            .map(({ fileName }) => fileName),
        };
        // Apart from the app's scripts: a worker can't share any with them.
        const source = resolve("pages/serviceWorker.ts");
        const { code } = await transformWithOxc(readFileSync(source, "utf8"), source);
        this.emitFile({
          type: "asset",
          fileName: "serviceWorker.js",
          source: `const offlineFiles = ${JSON.stringify(offlineFiles)};\n${code}`,
        });
      },
    },
  };
}

/** What no driver ever needs: the in-app tests, the store that only they choose, and texts that no page shows. */
const isSpare = /\/selftest\/|\/WebStorageStore\.|\/allTexts\./;

function findDriversScripts(bundle: Rolldown.OutputBundle): Set<Rolldown.OutputChunk> {
  const found = new Set<Rolldown.OutputChunk>();
  const add = (script: Rolldown.OutputAsset | Rolldown.OutputChunk | undefined) => {
    if (script?.type !== "chunk" || found.has(script)) return;
    if (script.isDynamicEntry && isSpare.test(script.facadeModuleId ?? "")) return;
    found.add(script);
    for (const path of [...script.imports, ...script.dynamicImports]) add(bundle[path]);
  };
  Object.values(bundle)
    .filter((script) => script.type === "chunk" && script.isEntry)
    .forEach(add);
  return found;
}

const contentOf = (file: Rolldown.OutputAsset | Rolldown.OutputChunk) =>
  Buffer.from(file.type === "chunk" ? file.code : file.source);

const checksum = (content: Buffer) => `sha256-${createHash("sha256").update(content).digest("base64")}`;
