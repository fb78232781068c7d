import { postJsonRequestReturnJsonString, type RequestHandle } from "../../helpers/ajax";
import type { Channel, ChannelOwner } from "./Channel";
import { errorKind, readHttpAnswer, redactFrame, sendQuery } from "./frames";

/** Long enough for the server to hold a request until there is something to say. */
const longPollMs = 80_000;
/** For a server that may not be there. */
const firstWordMs = 6_000;

/**
 * Messages over HTTP. The answer to what is sent brings what the server has to say; once it offers duplex mode,
 * a second request is always open for that.
 */
export class AjaxChannel implements Channel {
  #sending?: RequestHandle;
  #receiving?: RequestHandle;
  #isDuplex = false;
  #isClosed = false;

  constructor(
    private readonly address: () => string,
    private readonly owner: ChannelOwner,
  ) {}

  get canSend(): boolean {
    return !this.isBusy && !this.#isClosed;
  }

  get isBusy(): boolean {
    return this.#sending !== undefined;
  }

  send(frame: string | undefined, expectedAnswers: number) {
    if (frame === undefined && this.#isDuplex) return;
    const isAuthenticated = this.owner.state.IsAuthenticated;
    const query = sendQuery({ isDuplex: this.#isDuplex, isAuthenticated, expectedAnswers });
    const timeout = this.owner.handshake.isHasty ? firstWordMs : longPollMs;
    this.#sending = this.#post("send", { url: this.address() + query, data: frame, timeout }, (answer) => {
      this.#sending = undefined;
      if (this.#read(answer)) this.owner.checkSendQueue();
    });
  }

  startDuplexMode() {
    this.#isDuplex = true;
    // A request that is open already may be bringing messages: it stays.
    if (!this.#receiving)
      this.owner.rescheduleTimerInSession("ReceiveAjaxPackage", 1500, () => this.#receive());
  }

  close() {
    this.#isClosed = true;
    this.#sending?.abort();
    this.#receiving?.abort();
  }

  #receive() {
    this.#receiving = this.#post("receive", { url: this.address(), timeout: longPollMs }, (answer) => {
      if (this.#read(answer)) this.#receive();
    });
  }

  #post(
    action: "send" | "receive",
    request: { url: string; data?: string; timeout: number },
    success: (answer: string) => void,
  ): RequestHandle {
    const report = (outcome: string) => (_: RequestHandle, status: string, error: unknown) => {
      const exception = error ? `Exception: ${JSON.stringify(error)}` : "";
      const message = `Ajax ${action} action reported ${outcome}, message: ${status} ${exception}`;
      this.owner.handleConnectionFailure(false, message);
    };
    return postJsonRequestReturnJsonString({
      ...request,
      success,
      error: report("an error"),
      ontimeout: report("a timeout"),
    });
  }

  /** Answers whether this channel goes on. */
  #read(answer: string): boolean {
    this.owner.noteServerActivity();
    if (answer.trim()) {
      this.owner.OnRawReceive.triggerEvent(answer);
      try {
        this.#process(answer);
      } catch (error) {
        const received = `received: ${redactFrame(answer)}  Exception: ${errorKind(error)}`;
        this.#fail(`Exception occurred during processing of last ajax received message, ${received}`);
      }
    }
    return !this.#isClosed;
  }

  #process(answer: string) {
    const content = readHttpAnswer(answer);
    if (!content) {
      this.#fail(
        `Ajax received message does not contain a valid enveloppe, received: ${redactFrame(answer)}`,
      );
    } else if (content.redirect) {
      this.owner.moveToTls(content.redirect);
    } else {
      for (const message of content.messages) this.owner.processServerPackage(message);
      if (content.isLast)
        this.#fail("Last ajax received enveloppe reported that the quorva session was last");
    }
  }

  #fail(message: string) {
    // One of the messages in the same answer may have ended the connection already.
    if (!this.#isClosed) this.owner.handleConnectionFailure(true, message);
  }
}
