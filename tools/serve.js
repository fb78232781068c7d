import { build, preview } from "vite";

/**
 * Builds the app into a folder and serves it to this machine only.
 * @param {string} outDir
 * @param {number} port the next free one is taken when it is in use
 */
export async function serveApp(outDir, port) {
  await buildForUsers(outDir);
  const server = await preview({
    appType: "mpa",
    build: { outDir },
    preview: { host: "127.0.0.1", port },
  });
  const address = server.resolvedUrls?.local[0];
  if (!address) throw new Error(`The app could not be served at port ${port}.`);
  return { address, close: () => server.close() };
}

/**
 * Vite takes its dependencies' slow code for developers when this process has used it before, as a test run has.
 * @param {string} outDir
 */
async function buildForUsers(outDir) {
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  await build({ logLevel: "warn", build: { outDir, emptyOutDir: true } });
  if (NODE_ENV) process.env.NODE_ENV = NODE_ENV;
}
