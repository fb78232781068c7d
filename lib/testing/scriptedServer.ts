/*
 * Serves scripted answers over WebSocket and HTTP on one port and records what comes in, so that a
 * test can look at it afterwards. Each socket gets a conversation of its own, while HTTP requests
 * to the same path share a polled session; uploads of pictures and the question where TLS is
 * served are answered apart from both. `listen` must have finished before `address` is read, and
 * `close` ends the lines that are still open.
 */
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { createServer as createTlsServer } from "node:https";
import type { AddressInfo } from "node:net";
import { type WebSocket, WebSocketServer } from "ws";
import { type Package, type Script, ScriptedConversation } from "./scriptedConversation";
import { PolledSession } from "./scriptedPolling";
import { selfSignedCertificate } from "./selfSignedCertificate";

/** A communication server on this machine that behaves as a test tells it; `script` may change at any time. */
export class ScriptedServer {
  script: Script = {};
  /** Every frame received, in the order of their arrival. */
  readonly frames: (Package | Package[])[] = [];
  /** The addresses of all requests and sockets. */
  readonly addresses: string[] = [];
  /** What the server holds of each picture, by the name under which it was uploaded. */
  readonly pictures = new Map<string, Buffer>();

  readonly #http;
  readonly #sockets: WebSocketServer;
  readonly #polls = new Map<string, PolledSession>();

  constructor(withTls = false) {
    const listener = (request: IncomingMessage, response: ServerResponse) =>
      void this.#reply(request, response);
    this.#http = withTls ? createTlsServer(selfSignedCertificate(), listener) : createServer(listener);
    // While the script names a TLS address, sockets are turned away here and polls get the
    // redirect instead.
    this.#sockets = new WebSocketServer({ server: this.#http, verifyClient: () => !this.script.tlsAt });
    this.#sockets.on("connection", (socket, request) => this.#converse(socket, request));
  }

  async listen(): Promise<this> {
    // Port 0 lets the system choose a free one, so several servers can run side by side.
    await new Promise<void>((resolve) => this.#http.listen(0, "127.0.0.1", resolve));
    return this;
  }

  get address() {
    return { host: "127.0.0.1", port: (this.#http.address() as AddressInfo).port };
  }

  /** All packages received so far. */
  get packages(): Package[] {
    return this.frames.flat();
  }

  /** Sends a message to everybody who is connected. */
  push(message: unknown) {
    for (const socket of this.#sockets.clients) socket.send(JSON.stringify(message));
    for (const session of this.#polls.values()) session.deliver(message);
  }

  /** Cuts every line, as a lost network does. */
  cut() {
    // Both steps are needed: closing the HTTP connections leaves out those that became WebSockets.
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#http.closeAllConnections();
  }

  async close() {
    // Cuts first, because `close` on the HTTP server calls back only when no connection is left.
    this.cut();
    await new Promise((resolve) => this.#http.close(resolve));
  }

  #converse(socket: WebSocket, { url = "" }: IncomingMessage) {
    this.addresses.push(url);
    // The conversation keeps the script object of this moment, whereas `rubbish` and
    // `hangsUpAfter` are looked up at each frame.
    const conversation = new ScriptedConversation(this.script, (message) =>
      socket.send(JSON.stringify(message)),
    );
    socket.on("message", (text) => {
      const frame = JSON.parse(String(text));
      this.frames.push(frame);
      if (this.script.rubbish !== undefined) socket.send(this.script.rubbish);
      else conversation.receive(frame);
      // A frame that is a list has no type and so doesn't hang up.
      if (frame.type && frame.type === this.script.hangsUpAfter) socket.close();
    });
  }

  async #reply(request: IncomingMessage, response: ServerResponse) {
    const url = new URL(request.url ?? "", "http://localhost");
    this.addresses.push(`${request.method} ${request.url}`);
    // A browser lets a page from another origin read the answers only with these headers, and may
    // ask for them first with OPTIONS.
    for (const right of ["origin", "methods", "headers"])
      response.setHeader(`access-control-allow-${right}`, "*");
    if (request.method === "OPTIONS") response.end();
    else if (url.pathname === "/tlshost") response.end(this.#redirect);
    else if (url.pathname.startsWith("/qv/photo/"))
      await this.#takePicture(url.searchParams, request, response);
    else await this.#poll(url, request, response);
  }

  get #redirect(): string {
    return JSON.stringify({ type: "RedirectInfo", x_redirect: this.script.tlsAt ?? null });
  }

  async #poll(url: URL, request: IncomingMessage, response: ServerResponse) {
    const text = (await readAll(request)).toString();
    const frame = text ? JSON.parse(text) : undefined;
    // Recorded before the script decides, so a test also sees frames that got only a redirect or
    // rubbish.
    if (frame) this.frames.push(frame);
    if (this.script.tlsAt) response.end(this.#redirect);
    else if (this.script.rubbish !== undefined) response.end(this.script.rubbish);
    else {
      const session = this.#polls.get(url.pathname) ?? new PolledSession(this.script);
      this.#polls.set(url.pathname, session);
      session.answer(url.searchParams, frame, response);
    }
  }

  /** Without an offset the client asks how much is here; with one it sends the rest. */
  async #takePicture(query: URLSearchParams, request: IncomingMessage, response: ServerResponse) {
    const name = query.get("fn") ?? "";
    const held = () => this.pictures.get(name) ?? Buffer.alloc(0);
    const { cutUploadsAt = Number.POSITIVE_INFINITY } = this.script;
    if (request.method === "GET") return response.end(held());
    if (!query.has("rs")) return response.end(JSON.stringify({ Resume: held().length, Success: true }));

    const offset = Number(query.get("rs"));
    // Drops what lies beyond the offset: with 500 bytes held and an offset of 300, the first 300
    // stay and what arrives is added behind them.
    this.pictures.set(name, held().subarray(0, offset));
    for await (const chunk of request) {
      this.pictures.set(name, Buffer.concat([held(), chunk]));
      // With a limit of 1000, chunks of 600 and 600 reach 1200; 1000 are kept and the line is
      // broken. An upload that goes on from 1000 is no longer cut, as its offset is above 0.
      if (offset > 0 || held().length < cutUploadsAt) continue;
      this.pictures.set(name, held().subarray(0, cutUploadsAt));
      return request.destroy();
    }
    response.end(JSON.stringify({ Success: held().length === Number(query.get("fs")) }));
  }
}

async function readAll(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return Buffer.concat(chunks);
}
