import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { createServer as createTlsServer } from "node:https";
import { type AddressInfo, createServer as createSocketServer, type Socket } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";

export interface Certificate {
  readonly key: string | Buffer;
  readonly cert: string;
}

export interface OpenPort {
  readonly port: number;
  /** Breaks every line, as a crash does. */
  close(): Promise<void>;
}

/** Answers a request by its whole address. It fails where the line is to break. */
export type Serve = (url: string, body: string | ArrayBuffer) => Promise<string>;

/** What a browser wants to hear before a page of another address may talk to the server. */
const openToAllPages = {
  "access-control-allow-headers": "*",
  "access-control-allow-methods": "*",
  "access-control-allow-origin": "*",
  "access-control-allow-private-network": "true",
};

/** So begins every TLS connection, and no other. */
const tlsHandshake = 0x16;

/** How often a socket is asked for what the server has to say by itself. */
const pollMs = 500;

/** One port of this machine for HTTP and WebSockets, each with and without TLS. */
export async function openPort(port: number, certificate: Certificate, serve: Serve): Promise<OpenPort> {
  const connections = new Set<Socket>();
  const plain = createServer((...exchange) => void answer("http", ...exchange, certificate, serve));
  const secure = createTlsServer(
    certificate,
    (...exchange) => void answer("https", ...exchange, certificate, serve),
  );
  new WebSocketServer({ server: plain }).on("connection", (...opened) => converse("ws", ...opened, serve));
  new WebSocketServer({ server: secure }).on("connection", (...opened) => converse("wss", ...opened, serve));

  const door = createSocketServer((connection) => {
    connections.add(connection);
    connection.on("close", () => connections.delete(connection));
    connection.on("error", () => connection.destroy());
    connection.once("data", (begin) => {
      connection.pause();
      connection.unshift(begin);
      (begin[0] === tlsHandshake ? secure : plain).emit("connection", connection);
      process.nextTick(() => connection.resume());
    });
  });
  await new Promise<void>((resolve, reject) => {
    door.once("error", reject);
    door.listen(port, "127.0.0.1", resolve);
  });

  return {
    port: (door.address() as AddressInfo).port,
    async close() {
      const closed = new Promise((resolve) => door.close(resolve));
      for (const connection of connections) connection.destroy();
      await closed;
    },
  };
}

async function answer(
  scheme: string,
  request: IncomingMessage,
  response: ServerResponse,
  { cert }: Certificate,
  serve: Serve,
) {
  for (const [name, value] of Object.entries(openToAllPages)) response.setHeader(name, value);
  if (request.method === "OPTIONS") return response.end();
  if (request.url === "/cacertificate") return sendCertificate(response, cert);
  const content = await readAll(request);
  const isPicture = request.method === "PUT";
  try {
    const body = isPicture ? new Uint8Array(content).buffer : content.toString();
    response.end(await serve(`${scheme}://${request.headers.host}${request.url}`, body));
  } catch (reason) {
    response.writeHead(400).end(String(reason));
  }
}

function sendCertificate(response: ServerResponse, cert: string) {
  response.setHeader("content-type", "application/x-x509-ca-cert");
  response.setHeader("content-disposition", 'attachment; filename="TLS_CACertificate.public.cer.crt"');
  response.end(cert);
}

/** An upload that breaks off goes on later from what has arrived. */
async function readAll(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  try {
    for await (const chunk of request) chunks.push(chunk);
  } catch {
    // The line is gone.
  }
  return Buffer.concat(chunks);
}

/** Frames are answered in their order. */
function converse(scheme: string, socket: WebSocket, { headers, url }: IncomingMessage, serve: Serve) {
  const address = `${scheme}://${headers.host}${url}`;
  let lastExchange = Promise.resolve();
  const exchange = (frame: string) => {
    lastExchange = lastExchange
      .then(() => serve(address, frame))
      .then((reply) => reply && socket.send(reply))
      .then(
        () => {},
        () => socket.terminate(),
      );
  };
  const polling = setInterval(() => exchange(""), pollMs);
  socket.on("message", (frame) => exchange(String(frame)));
  socket.on("close", () => clearInterval(polling));
  socket.on("error", () => socket.terminate());
}
