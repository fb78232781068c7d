/*
 * Keeps the server's messages in an outbox and sends all of them at once as soon as the client has
 * a request waiting, or an empty list if nothing comes within 10 seconds.
 */
import type { ServerResponse } from "node:http";
import { type Package, type Script, ScriptedConversation } from "./scriptedConversation";

/** One client over HTTP: what the server has to say waits until the client asks. */
export class PolledSession {
  readonly #conversation: ScriptedConversation;
  #outbox: unknown[] = [];
  #held?: ServerResponse;
  #isDuplex = false;

  constructor(private readonly script: Script) {
    this.#conversation = new ScriptedConversation(script, (message) => this.deliver(message));
  }

  deliver(message: unknown) {
    this.#outbox.push(message);
    this.#flush();
  }

  answer(query: URLSearchParams, frame: Package | Package[] | undefined, response: ServerResponse) {
    if (frame) this.#conversation.receive(frame);
    // The offer goes out once for each session, through the same outbox.
    if (this.script.offersDuplex && query.has("RFD") && !this.#isDuplex) {
      this.#isDuplex = true;
      this.deliver(["<>"]);
    }
    if (query.has("NUR")) {
      response.end("[[],0]");
      return;
    }
    this.#held = response;
    const patience = setTimeout(() => response.end("[[],0]"), 10_000);
    response.on("close", () => {
      clearTimeout(patience);
      // A newer request may have taken its place by now, and that one must stay held.
      if (this.#held === response) this.#held = undefined;
    });
    this.#flush();
  }

  #flush() {
    if (!this.#held || !this.#outbox.length) return;
    this.#held.end(JSON.stringify([this.#outbox, 0]));
    this.#held = undefined;
    this.#outbox = [];
  }
}
