import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { TestProject } from "vitest/node";
import { type WebSocket, WebSocketServer } from "ws";

declare module "vitest" {
  interface ProvidedContext {
    /** Address of the log hub that the tests in the browser play. */
    logHub: string;
  }
}

/** What the hub says while a client connects; the client is of the protocol's second version. */
const handshake: Record<string, object> = {
  "/loghub/negotiate": {
    Url: "/loghub",
    ConnectionToken: "token",
    ConnectionId: "id",
    DisconnectTimeout: 30,
    ConnectionTimeout: 110,
    TransportConnectTimeout: 5,
    TryWebSockets: true,
    ProtocolVersion: "2.1",
  },
  "/loghub/start": { Response: "started" },
  "/loghub/abort": {},
};

/**
 * A remote log hub without a mind of its own: it speaks the protocol, and the test decides. A test connects to its
 * address plus "play", receives each call of the app as `[method, ...arguments]` and sends what the hub calls in
 * the same form; "drop" cuts the app's line.
 */
async function startLogHubServer() {
  const http = createServer(answer);
  const sockets = new WebSocketServer({ server: http });
  const apps = new Set<WebSocket>();
  const players = new Set<WebSocket>();

  sockets.on("connection", (socket, { url = "" }) => {
    const side = url.startsWith("/play") ? players : apps;
    side.add(socket);
    socket.on("close", () => side.delete(socket));
    socket.on("message", (frame) => (side === apps ? fromApp(socket, `${frame}`) : fromPlayer(`${frame}`)));
    if (side === apps) socket.send('{"C":"0","S":1,"M":[]}');
  });

  function fromApp(app: WebSocket, frame: string) {
    const { M: method, A: args, I: id } = JSON.parse(frame);
    app.send(JSON.stringify({ I: `${id}` }));
    for (const player of players) player.send(JSON.stringify([method, ...args]));
  }

  function fromPlayer(frame: string) {
    if (frame === "drop") return apps.forEach((app) => void app.terminate());
    const [M, ...A] = JSON.parse(frame);
    for (const app of apps) app.send(JSON.stringify({ C: "1", M: [{ H: "logHub", M, A }] }));
  }

  await new Promise<void>((resolve) => http.listen(0, "127.0.0.1", resolve));
  return {
    url: `http://127.0.0.1:${(http.address() as AddressInfo).port}`,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      http.closeAllConnections();
      await new Promise((resolve) => http.close(resolve));
    },
  };
}

function answer({ url = "", headers }: IncomingMessage, response: ServerResponse) {
  const content = handshake[url.split("?")[0] ?? ""];
  response.writeHead(content ? 200 : 404, {
    "access-control-allow-credentials": "true",
    "access-control-allow-origin": headers.origin ?? "*",
  });
  response.end(JSON.stringify(content));
}

export default async function setup(project: TestProject) {
  const server = await startLogHubServer();
  project.provide("logHub", server.url);
  return server.close;
}
