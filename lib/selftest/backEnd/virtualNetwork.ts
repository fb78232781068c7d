/*
 * Takes the place of the browser's network for posts, uploads and sockets, and leads them all
 * through send to simulateZQRequest. There a timer runs against each answer. A socket is built
 * from such requests too: it posts its frames one after the other and polls with empty ones. The
 * shared connectionCount gives each request and each socket a timer name of its own, so that none
 * replaces another's timer.
 */
import type { Ajax, JsonPostOptions, KVOWebSocket, RequestHandle } from "../../helpers/ajax";
import { type HttpCall, noAnswer, timedOut } from "../../helpers/ajax/httpClient";
import { keyedRequests } from "../../helpers/ajax/keyedRequests";
import { Upload } from "../../helpers/ajax/upload";
import { cancelTimer, delayMilliseconds, rescheduleTimer, runAsync } from "../../helpers/timers";
import { simulateZQRequest } from "./simulateZQRequest";
import type { RequestBody } from "./ZQStateController";

let connectionCount = 0;

/** A request can be given up, but the back-end gets it all the same. */
function send(url: string, body: RequestBody, timeoutMs = 0): HttpCall {
  connectionCount += 1;
  const timer = `virtualRequest${connectionCount}`;
  const answer = new Promise<string>((resolve, reject) => {
    // A timeout of 0 means 10 seconds. Whichever comes first settles the promise; what comes later
    // has no effect.
    rescheduleTimer(timer, timeoutMs || 10_000, null, () => reject(timedOut));
    runAsync(null, () => simulateZQRequest(url, body).then(resolve, reject), 15);
  });
  // Giving up stops only the timer, and the answer may still arrive. That is why
  // postJsonRequestReturnJsonString keeps its own isAborted.
  return { answer: answer.finally(() => cancelTimer(timer)), abort: () => cancelTimer(timer) };
}

function postJsonRequestReturnJsonString(options: JsonPostOptions): RequestHandle {
  const call = send(options.url, options.data, options.timeout);
  let isAborted = false;
  const request = {
    abort() {
      isAborted = true;
      call.abort();
    },
  };
  call.answer.then(
    (answer) => !isAborted && options.success?.(answer),
    (reason) => {
      if (isAborted) return;
      if (reason === timedOut) options.ontimeout?.(request, "Timeout", "timeout error");
      else options.error?.(request, "Error occured", reason);
    },
  );
  return request;
}

/** The back-end gets all bytes at once; the progress is played afterwards, so that it can be seen. */
function PostArrayBuffer(url: string, content: Blob, timeout: number): Upload {
  return new Upload(async (onProgress) => {
    const call = send(url, await content.arrayBuffer(), timeout);
    const playProgress = async (answer: string) => {
      // With 50 bytes the steps are 5, 10 and so on up to 50, each followed by half a second. The
      // answer is thus held back for about five seconds.
      for (let tenths = 1; tenths <= 10; tenths++) {
        onProgress((content.size * tenths) / 10);
        await delayMilliseconds(500);
      }
      return answer;
    };
    // Any reason but a timeout is reported as noAnswer.
    const fail = (reason: unknown) => Promise.reject(reason === timedOut ? timedOut : noAnswer);
    return { ...call, answer: call.answer.then(playProgress, fail) };
  });
}

/** As the browser numbers them. */
enum SocketState {
  Connecting = 0,
  Open = 1,
  Closing = 2,
  Closed = 3,
}

/** A socket whose frames arrive in their order; what the back-end has to say it fetches twice a second. */
class VirtualSocket implements KVOWebSocket {
  onmessage?: (data: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;
  readyState = SocketState.Connecting;

  /**
   * Opening, polling and closing share this one timer, so setting one cancels the other: a close
   * before the opening means that onopen never comes.
   */
  readonly #timer: string;
  /**
   * The end of the chain of posts; each new frame is hung behind it.
   */
  #exchange = Promise.resolve();

  constructor(private readonly url: string) {
    connectionCount += 1;
    this.#timer = `virtualSocket${connectionCount}`;
    rescheduleTimer(this.#timer, 500, null, () => {
      this.readyState = SocketState.Open;
      // Must come before onopen: if that calls close, the closing timer replaces the poll. The
      // other way round the poll would replace the closing.
      this.#pollLater();
      this.onopen?.();
    });
  }

  send(data: string) {
    if (this.readyState >= SocketState.Closing) throw "Websocket already closed";
    this.#exchange = this.#exchange.then(() => this.#post(data));
  }

  close() {
    if (this.readyState >= SocketState.Closing) return;
    this.readyState = SocketState.Closing;
    rescheduleTimer(this.#timer, 25, null, () => this.#end());
  }

  #pollLater() {
    rescheduleTimer(this.#timer, 500, null, () => {
      this.#pollLater();
      this.send("");
    });
  }

  async #post(data: string) {
    // Frames still queued when the socket closes are dropped as their turn comes.
    if (this.readyState >= SocketState.Closing) return;
    await send(this.url, data, 80_000).answer.then(
      (answer) => answer && this.onmessage?.(answer),
      () => this.#end(),
    );
  }

  /**
   * Reached from the closing timer and from a failed post, perhaps from both; the check lets
   * onclose come once.
   */
  #end() {
    if (this.readyState === SocketState.Closed) return;
    cancelTimer(this.#timer);
    this.readyState = SocketState.Closed;
    this.onclose?.();
  }
}

/** Everything that the app sends goes to the virtual back-end of this page. */
export const virtualNetwork: Ajax = {
  ...keyedRequests(postJsonRequestReturnJsonString),
  fixNonConformingJson: (text) => text,
  KVOWebSocket: VirtualSocket,
  PostArrayBuffer,
  postJsonRequestReturnJsonString,
};
