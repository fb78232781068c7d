/*
 * Builds the given script once and serves the result on a free local port until the caller closes
 * it. A request for a built chunk gets its code; other paths get a page whose only element loads
 * the first output file.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { buildModule } from "../buildModule";

/** Builds a script and serves a page with nothing else. */
export async function servePage(script: string) {
  const output = await buildModule(script);
  const server = createServer((request, response) => {
    const file = output.find(({ fileName }) => request.url === `/${fileName}`);
    response.setHeader("content-type", file ? "text/javascript" : "text/html");
    response.end(
      file?.type === "chunk" ? file.code : `<script type="module" src="/${output[0].fileName}"></script>`,
    );
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    close() {
      // Closing only refuses new connections, so those that the browser keeps open are cut as
      // well.
      server.close();
      server.closeAllConnections();
    },
  };
}
