/*
 * Starts a real Vite server with a plugin that throws while a page is transformed, and expects an
 * answer that names the error.
 */
import { createServer } from "vite";
import { expect, test } from "vitest";
import { hostPages } from "./hostPages";

test("a page that can't be made tells the developer why, and his server goes on", async () => {
  const mistake = {
    name: "mistake",
    transformIndexHtml() {
      throw new Error("There is no such section");
    },
  };
  const server = await createServer({
    configFile: false,
    envDir: false,
    logLevel: "silent",
    plugins: [hostPages(), mistake],
    optimizeDeps: { noDiscovery: true },
    server: { port: 4583 },
  });
  await server.listen();
  try {
    // A request that is never answered rejects after five seconds, and the server is still closed
    // in the end.
    const answer = await fetch(`${server.resolvedUrls?.local[0]}uiFF.html`, {
      signal: AbortSignal.timeout(5000),
    });
    expect([answer.status, await answer.text()]).toEqual([500, expect.stringContaining("no such section")]);
  } finally {
    await server.close();
  }
});
