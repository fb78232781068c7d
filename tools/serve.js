import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build, preview } from "vite";

/**
 * Builds the app as for users, but without a company's settings, and serves it to this machine only. It has
 * a folder of its own until it is closed, and stays as it is whatever is built meanwhile.
 * @param {number} port the next free one is taken when it is in use
 */
export async function serveApp(port) {
  const outDir = mkdtempSync(join(tmpdir(), "app-"));
  const removeFolder = () => rmSync(outDir, { recursive: true, force: true });
  process.once("exit", removeFolder);
  await buildForUsers(outDir);
  const server = await preview({
    appType: "mpa",
    envDir: false,
    build: { outDir },
    preview: { host: "127.0.0.1", port },
  });
  const address = server.resolvedUrls?.local[0];
  if (!address) throw new Error(`The app could not be served at port ${port}.`);
  return { address, close: () => server.close().then(removeFolder) };
}

/**
 * Vite takes its dependencies' slow code for developers when this process has used it before, as a test run has.
 * @param {string} outDir
 */
async function buildForUsers(outDir) {
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  await build({ logLevel: "warn", envDir: false, build: { outDir } });
  if (NODE_ENV) process.env.NODE_ENV = NODE_ENV;
}
