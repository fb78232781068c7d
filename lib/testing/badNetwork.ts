import type { Ajax, JsonPostOptions, KVOWebSocket } from "../helpers/ajax";
import { noAnswer } from "../helpers/ajax/httpClient";
import { keyedRequests } from "../helpers/ajax/keyedRequests";
import { Upload } from "../helpers/ajax/upload";
import { runAsync } from "../helpers/timers";
import { splitUrl } from "../selftest/backEnd/endPoints";
import { simulateZQRequest } from "../selftest/backEnd/simulateZQRequest";
import { virtualNetwork } from "../selftest/backEnd/virtualNetwork";

/** The way to the virtual back-end as it is on the road. The test says what is wrong with it now. */
export class BadNetwork {
  isOnline = true;
  /** Whether connections with TLS come about. */
  hasTls = true;
  readonly downHosts = new Set<string>();
  /** What becomes of each frame of the server; "" for a frame that gets lost. */
  passFrame = (frame: string) => frame;
  /** After so many bytes the line of each upload breaks, also when the server has all of it by then. */
  uploadsBreakAt?: number;
  /** What begins so is taken in and not kept. */
  refusedPictures?: string;
  /** How many uploads reached the server. */
  uploadCount = 0;
  /** What was sent without TLS. */
  readonly clearFrames: string[] = [];
  readonly #sockets = new Set<BadSocket>();

  readonly ajax: Ajax = {
    ...virtualNetwork,
    ...keyedRequests((options) => this.#post(options)),
    postJsonRequestReturnJsonString: (options) => this.#post(options),
    KVOWebSocket: socketsOf(this, this.#sockets),
    PostArrayBuffer: (url, content, timeout) => {
      const isOpen = this.leadsTo(url);
      if (isOpen) this.uploadCount += 1;
      if (isOpen && this.refusedPictures !== undefined) {
        return new Upload(async () => {
          const isRefused = (await content.text()).startsWith(this.refusedPictures ?? "");
          const answer = isRefused
            ? Promise.resolve('{"Success":false}')
            : simulateZQRequest(url, await content.arrayBuffer());
          return { answer, abort() {} };
        });
      }
      if (isOpen && this.uploadsBreakAt === undefined) {
        return virtualNetwork.PostArrayBuffer(url, content, timeout);
      }
      return new Upload(async () => {
        const arriving = await content.slice(0, this.uploadsBreakAt).arrayBuffer();
        if (isOpen) await simulateZQRequest(url, arriving);
        throw noAnswer;
      });
    },
  };

  /** Breaks every line, and the app hears of it. */
  cut() {
    for (const socket of this.#sockets) socket.break();
  }

  /** The app is gone: nobody is left to hear of its lines. */
  forgetApp() {
    for (const socket of this.#sockets) socket.close();
  }

  leadsTo(url: string): boolean {
    const { scheme, host } = splitUrl(url);
    const isSecure = scheme === "https:" || scheme === "wss:";
    return this.isOnline && !this.downHosts.has(host) && (this.hasTls || !isSecure);
  }

  noteSent(url: string, frame = "") {
    if (/^(http|ws):/.test(url)) this.clearFrames.push(frame);
  }

  #post(options: JsonPostOptions) {
    this.noteSent(options.url, options.data);
    if (this.leadsTo(options.url)) return virtualNetwork.postJsonRequestReturnJsonString(options);
    const request = { abort() {} };
    runAsync(null, () => options.error?.(request, "no connection", ""), 100);
    return request;
  }
}

const socketsOf = (network: BadNetwork, open: Set<BadSocket>) =>
  class extends BadSocket {
    constructor(url: string, protocol: string) {
      super(network, open, url, protocol);
    }
  };

class BadSocket implements KVOWebSocket {
  onmessage?: (data: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;
  readonly readyState = 1;
  readonly #line?: KVOWebSocket;

  constructor(
    private readonly network: BadNetwork,
    private readonly open: Set<BadSocket>,
    private readonly url: string,
    protocol: string,
  ) {
    open.add(this);
    if (!network.leadsTo(url)) {
      runAsync(null, () => this.break(), 100);
      return;
    }
    this.#line = new virtualNetwork.KVOWebSocket(url, protocol);
    this.#line.onopen = () => this.onopen?.();
    this.#line.onclose = () => this.break();
    this.#line.onmessage = (frame) => {
      const passed = network.isOnline ? network.passFrame(frame) : "";
      if (passed) this.onmessage?.(passed);
    };
  }

  send(frame: string) {
    this.network.noteSent(this.url, frame);
    if (this.network.isOnline) this.#line?.send(frame);
  }

  close() {
    this.open.delete(this);
    this.#line?.close();
  }

  break() {
    if (!this.open.has(this)) return;
    this.close();
    this.onclose?.();
  }
}
