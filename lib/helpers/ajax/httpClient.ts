/*
 * Sends one HTTP request and hands back a call: a promise of the answer's text and a way to abort
 * it. Two senders take the same kind of request: the device's own client, which gives undefined
 * where it can't be used, and fetch. With fetch, an HTTP error status rejects as well.
 */
import type {
  NativeHttpCall as HttpCall,
  NativeHttpFailure as HttpFailure,
  NativeHttpRequest as HttpRequest,
  NativeHttp,
} from "../../platform/nativeHttp";
import { phone } from "../../platform/phone";
import { globalObject } from "../context";
import { cancelTimer, rescheduleTimer } from "../timers";

export type { HttpCall, HttpFailure };

/**
 * The upload code recognises timedOut and aborted by identity, so reject with these very objects,
 * not with copies.
 */
export const noAnswer: HttpFailure = { status: 0, error: "no connection" };
export const timedOut: HttpFailure = { status: 0, error: "timeout" };
export const aborted: HttpFailure = { status: 0, error: "abort" };

/** Sends past the web view, when the feature flags ask for it and the device can. */
export function nativeClient(): NativeHttp | undefined {
  const flags = globalObject.featureFlags as { useAlternativeHttpClient?: boolean } | undefined;
  return flags?.useAlternativeHttpClient ? phone("http") : undefined;
}

export function sendNatively(request: HttpRequest): HttpCall | undefined {
  const call = nativeClient()?.send(request);
  // The web view's own tools don't show these requests. What they carry is nobody's business.
  call?.answer.then(
    (answer) => console.info(`Native HTTP answer of ${answer.length} characters`),
    (failure: HttpFailure) => console.info(`Native HTTP request failed with status ${failure.status}`),
  );
  return call;
}

let requestCount = 0;

export function sendWithFetch(request: HttpRequest): HttpCall {
  const controller = new AbortController();
  const timer = `httpTimeout${++requestCount}`;
  // The timeout is an abort with a reason of its own, which tells it from an abort by the caller.
  rescheduleTimer(timer, request.timeoutSeconds * 1000, undefined, () => controller.abort(timedOut));
  const answer = fetchText(request, controller.signal).finally(() => cancelTimer(timer));
  return { answer, abort: () => controller.abort(aborted) };
}

async function fetchText({ method, url, body, contentType }: HttpRequest, signal: AbortSignal) {
  const content = body ? { body, headers: contentType && { "content-type": contentType } } : {};
  // The body is read inside the same chain, so a timeout halfway through it also rejects with the
  // signal's reason.
  const { response, text } = await fetch(url, { method, signal, ...content })
    .then(async (response) => ({ response, text: await response.text() }))
    .catch(() => Promise.reject(signal.aborted ? signal.reason : noAnswer));
  if (response.ok) return text;
  throw { status: response.status, error: `HTTP status ${response.status}` } satisfies HttpFailure;
}
