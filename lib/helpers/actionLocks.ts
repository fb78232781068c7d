import { EndedError } from "./KVOError";
import { keysWith, type MaybeLogger, trace } from "./namedTimers";

type Unlock = () => void;

interface Request {
  admit: () => void;
  refuse: (reason: EndedError) => void;
}

/** Who holds each lock, followed by those who wait for it, in the order of their requests. */
const locks = new Map<string, Request[]>();

/** Resolves with the unlock function as soon as everyone who asked for the key earlier has released it. */
export function execSynchronizedAsyncAction(lockKey: string, logger?: MaybeLogger): Promise<Unlock> {
  const queue = locks.get(lockKey) ?? [];
  locks.set(lockKey, queue);
  return new Promise((resolve, reject) => {
    const request: Request = {
      admit: () => resolve(() => release(lockKey, queue, request)),
      refuse: reject,
    };
    queue.push(request);
    if (queue.length === 1) request.admit();
    else trace(logger, `execSynchronizedAsyncAction; ${lockKey}; waiting behind ${queue.length - 1}`);
  });
}

function release(lockKey: string, queue: Request[], holder: Request) {
  // A second release, or one after a cancellation, must not admit anybody.
  if (queue[0] !== holder) return;
  queue.shift();
  if (queue[0]) queue[0].admit();
  else locks.delete(lockKey);
}

/**
 * Forgets the lock; whoever waits for it gets an `EndedError`. The holder is forgotten too, since after a logoff
 * his work may never go on and so never release it.
 */
export function cancelSynchronizedAsyncActions(lockKey: string, logger?: MaybeLogger) {
  const requests = locks.get(lockKey)?.splice(0) ?? [];
  locks.delete(lockKey);
  for (const { refuse } of requests) refuse(new EndedError(`The lock "${lockKey}"`));
  trace(logger, `cancelSynchronizedAsyncActions; ${lockKey}; All scheduled actions are now cancelled`);
}

export function cancelAllSynchronizedAsyncActions(keyPrefix: string, logger?: MaybeLogger) {
  for (const key of keysWith(keyPrefix, locks)) cancelSynchronizedAsyncActions(key, logger);
}
