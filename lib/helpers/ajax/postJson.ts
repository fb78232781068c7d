/*
 * Posts a text and reports the outcome to the callbacks in its options, through the device's
 * client if that gives a call and through fetch otherwise. An abort by the returned handle
 * silences the callbacks.
 */
import type { JsonPostOptions, RequestHandle } from "./Ajax";
import { fixNonConformingJson } from "./fixNonConformingJson";
import { type HttpFailure, sendNatively, sendWithFetch } from "./httpClient";

const defaultTimeoutMs = 1000;

export function postJsonRequestReturnJsonString(options: JsonPostOptions): RequestHandle {
  // A timeout of 0 becomes the default too, and the caller's own options object is changed.
  options.timeout ||= defaultTimeoutMs;
  const call = send(options, options.timeout);
  let isAborted = false;
  const handle = {
    abort() {
      isAborted = true;
      call.abort();
    },
  };
  void call.answer.then(
    (answer) => {
      if (!isAborted) options.success?.(fixNonConformingJson(answer));
    },
    ({ error }: HttpFailure) => {
      if (isAborted) return;
      // The text decides: an error containing "timeout" goes to ontimeout instead of error.
      const report = error.includes("timeout") ? options.ontimeout : options.error;
      report?.(handle, error, error);
    },
  );
  return handle;
}

function send({ url, data, contentType = "application/json" }: JsonPostOptions, timeout: number) {
  const request = {
    method: "POST",
    url,
    body: data ?? "",
    contentType: data ? contentType : "text/plain",
    timeoutSeconds: timeout / 1000,
  } as const;
  return sendNatively(request) ?? sendWithFetch(request);
}
