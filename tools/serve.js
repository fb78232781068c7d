import { build, preview } from "vite";

/**
 * Builds the app into a folder and serves it to this machine only.
 * @param {string} outDir
 * @param {number} port the next free one is taken when it is in use
 */
export async function serveApp(outDir, port) {
  await build({ logLevel: "warn", build: { outDir, emptyOutDir: true } });
  const server = await preview({
    appType: "mpa",
    build: { outDir },
    preview: { host: "127.0.0.1", port },
  });
  const address = server.resolvedUrls?.local[0];
  if (!address) throw new Error(`The app could not be served at port ${port}.`);
  return { address, close: () => server.close() };
}
