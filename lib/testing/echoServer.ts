import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { TestProject } from "vitest/node";
import { WebSocketServer } from "ws";

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the echo server that the tests in the browser use. */
    echoServer: string;
  }
}

interface Echo {
  method: string;
  contentType?: string;
  body: string;
}

/**
 * A server on this machine that answers as the address asks: `?answer=text&status=503&delay=200`. Without an
 * answer it gives back what it received, as an `Echo`. Its WebSocket returns each frame and closes at "bye".
 */
export async function startEchoServer() {
  const http = createServer((request, response) => void reply(request, response));
  const sockets = new WebSocketServer({ server: http });
  sockets.on("connection", (socket) => {
    socket.on("message", (frame) =>
      String(frame) === "bye" ? socket.close(4001, "bye") : socket.send(String(frame)),
    );
  });
  await new Promise<void>((resolve) => http.listen(0, "127.0.0.1", resolve));
  const { port } = http.address() as AddressInfo;

  return {
    url: `http://127.0.0.1:${port}/`,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      http.closeAllConnections();
      await new Promise((resolve) => http.close(resolve));
    },
  };
}

async function reply(request: IncomingMessage, response: ServerResponse) {
  const wish = new URL(request.url ?? "/", "http://localhost").searchParams;
  const echo = await readRequest(request);
  await new Promise((resolve) => setTimeout(resolve, Number(wish.get("delay"))));
  response.writeHead(Number(wish.get("status") ?? 200), {
    "access-control-allow-headers": "*",
    "access-control-allow-methods": "*",
    "access-control-allow-origin": "*",
  });
  response.end(wish.get("answer") ?? JSON.stringify(echo));
}

async function readRequest(request: IncomingMessage): Promise<Echo> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const { method = "", headers } = request;
  return { method, contentType: headers["content-type"], body: Buffer.concat(chunks).toString("latin1") };
}

export default async function setup(project: TestProject) {
  const server = await startEchoServer();
  project.provide("echoServer", server.url);
  return server.close;
}
