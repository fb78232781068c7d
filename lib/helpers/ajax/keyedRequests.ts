/*
 * Turns a post with callbacks into promises and keeps, per id, the request that may still answer.
 * A new request first cancels the former one under its id, whose promise then rejects with an
 * EndedError. The map decides what counts: an outcome is passed on only while its own request is
 * stored there.
 */
import type { RecordClass } from "../fieldRegistry";
import { EndedError, KVOError } from "../KVOError";
import { parseJson } from "../serialization";
import type { Ajax, JsonBody, PostJsonRequest, RequestHandle } from "./Ajax";

type KeyedRequests = Pick<Ajax, "postJsonRequest" | "cancelJsonRequest">;

/** Requests of which at most one is pending under each id, made with the given post. */
export function keyedRequests(post: Ajax["postJsonRequestReturnJsonString"]): KeyedRequests {
  const pending = new Map<string, RequestHandle>();

  function cancelJsonRequest(uniqueId: string) {
    const request = pending.get(uniqueId);
    pending.delete(uniqueId);
    try {
      request?.abort();
    } catch {
      // Forgotten already: whatever it still reports is dropped.
    }
  }

  function postJsonRequest<T extends object>(
    uniqueId: string,
    url: string,
    data?: JsonBody,
    timeout = 1000,
    returnTypeConstructor?: RecordClass<T>,
  ) {
    cancelJsonRequest(uniqueId);
    return new Promise<T | undefined>((resolve, reject) => {
      const settle = (outcome: () => void) => {
        // After a cancel or a newer request the map holds nothing or another object here, so a
        // late answer is dropped. The post must not call back before it returns, as request is
        // declared only after it.
        if (pending.get(uniqueId) !== request) return;
        pending.delete(uniqueId);
        outcome();
      };
      const call = post({
        url,
        data: bodyText(data),
        timeout,
        // Without a constructor the promise resolves to undefined, whatever the answer; with one
        // it follows read, including its rejection.
        success: (answer) =>
          settle(() => resolve(returnTypeConstructor && read(answer, returnTypeConstructor))),
        error: (_, statusText) => settle(() => reject(new KVOError(statusText))),
        ontimeout: () => settle(() => reject(new KVOError("timeout occurred"))),
      });
      const request = {
        abort() {
          // Rejecting first releases the caller even if the abort throws.
          reject(new EndedError(`The request "${uniqueId}"`));
          call.abort();
        },
      };
      pending.set(uniqueId, request);
    });
  }

  return { cancelJsonRequest, postJsonRequest: postJsonRequest as PostJsonRequest };
}

function bodyText(data: JsonBody): string | undefined {
  return typeof data === "object" && data !== null ? JSON.stringify(data) : (data ?? undefined);
}

async function read<T extends object>(answer: string, type: RecordClass<T>): Promise<T> {
  const record = parseJson(answer, type);
  if (record instanceof type) return record;
  throw new KVOError(`Could not parse json: ${answer}`);
}
