/*
 * Uploads a file with PUT and reports through callbacks that the caller chains onto the returned
 * handle. Whichever client sends, the result is a call whose answer is awaited, read as JSON and
 * passed on. A shared finished flag lets only the first ending count, be it success, failure or an
 * abort by the caller, which ends the upload without a callback.
 */
import { KVOError } from "../KVOError";
import { runAsync } from "../timers";
import type { UploadHandle } from "./Ajax";
import { fixNonConformingJson } from "./fixNonConformingJson";
import {
  aborted,
  type HttpCall,
  type HttpFailure,
  nativeClient,
  noAnswer,
  sendNatively,
  timedOut,
} from "./httpClient";

type Progress = (bytesSent: number) => void;

export function PostArrayBuffer(url: string, content: Blob, timeout: number): UploadHandle {
  return new Upload(async (onProgress) => {
    // Only the phone's own client needs the bytes here; the browser reads a file while it sends it.
    const body = nativeClient() && (await content.arrayBuffer());
    // The timeout comes in milliseconds and this request takes seconds: 30000 becomes 30.
    const call = body && sendNatively({ method: "PUT", url, body, timeoutSeconds: timeout / 1000 });
    return call ?? sendWithProgress(url, content, timeout, onProgress);
  });
}

/** An upload by whatever way `send` takes; it starts a moment later. */
export class Upload implements UploadHandle {
  #call?: HttpCall;
  #finished = false;
  #onError?: (message: string, wasAnswered: boolean) => void;
  #onSuccess?: (answer: unknown) => void;
  #onProgress?: Progress;

  constructor(send: (onProgress: Progress) => HttpCall | Promise<HttpCall>) {
    // The delay lets the caller attach its callbacks first. After an abort in the meantime, send
    // is not called at all.
    runAsync(undefined, () => {
      if (!this.#finished) void this.#start(send);
    });
  }

  onError(callback: (message: string, wasAnswered: boolean) => void) {
    this.#onError = callback;
    return this;
  }

  onSuccess(callback: (answer: unknown) => void) {
    this.#onSuccess = callback;
    return this;
  }

  onProgress(callback: Progress) {
    this.#onProgress = callback;
    return this;
  }

  abort() {
    this.#finished = true;
    this.#call?.abort();
  }

  async #start(send: (onProgress: Progress) => HttpCall | Promise<HttpCall>) {
    try {
      this.#call = await send((bytesSent) => {
        if (!this.#finished) this.#onProgress?.(bytesSent);
      });
      // While send was still reading the file there was no call to abort, so an abort from that
      // time is carried out here. Whatever the answer then brings, #finish drops it.
      if (this.#finished) this.#call.abort();
      const answer = readAnswer(await this.#call.answer);
      this.#finish(() => this.#onSuccess?.(answer));
    } catch (reason) {
      const failure = reason as HttpFailure | KVOError;
      // An answer that can't be parsed is still an answer, as is a failure with an HTTP status;
      // noAnswer, timedOut and aborted all have status 0.
      const wasAnswered = failure instanceof KVOError || failure.status > 0;
      this.#finish(() => this.#onError?.(describe(failure), wasAnswered));
    }
  }

  #finish(report: () => void) {
    if (this.#finished) return;
    // Set before the report: if the success callback throws, the catch in #start comes here again
    // and must not call the error callback as well.
    this.#finished = true;
    report();
  }
}

function readAnswer(text: string): unknown {
  try {
    // An empty answer is a success with undefined as its result.
    return text ? JSON.parse(fixNonConformingJson(text)) : undefined;
  } catch {
    throw new KVOError(`Error while parsing Result: ${text}`);
  }
}

function describe(failure: HttpFailure | KVOError): string {
  if (failure instanceof KVOError) return failure.message;
  if (failure === timedOut) return "A timeout event occurred while transferring the file.";
  if (failure === aborted) return "An abort event occurred while transferring the file.";
  return `The HTTP request reported an error (status ${failure.status})`;
}

/** The one client that tells how much has been sent. Any answer will do, whatever its HTTP status. */
function sendWithProgress(url: string, content: Blob, timeout: number, onProgress: Progress): HttpCall {
  const request = new XMLHttpRequest();
  const answer = new Promise<string>((resolve, reject) => {
    request.onload = () => resolve(request.responseText);
    request.onerror = () => reject(noAnswer);
    request.ontimeout = () => reject(timedOut);
    request.onabort = () => reject(aborted);
    request.upload.onprogress = ({ lengthComputable, loaded }) => {
      if (lengthComputable) onProgress(loaded);
    };
    request.open("PUT", url);
    request.timeout = timeout;
    request.send(content);
  });
  return { answer, abort: () => request.abort() };
}
