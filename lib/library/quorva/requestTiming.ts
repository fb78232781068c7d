import type { ServerRequestRegistration } from "./ServerRequestRegistration";

/** How long a request took, in milliseconds; of one that was cancelled, until then. */
export function timingOf(registration: ServerRequestRegistration) {
  const { Reference, createTimestamp, sendTimestamp, receiveTimestamp, cancelTimestamp } = registration;
  const end = receiveTimestamp || cancelTimestamp;
  return {
    Reference,
    beforeSending: (sendTimestamp || end) - createTimestamp,
    inFlight: sendTimestamp ? end - sendTimestamp : 0,
    total: end - createTimestamp,
    isCancelled: cancelTimestamp > 0,
    createTimestamp,
    sendTimestamp,
    receiveTimestamp,
    cancelTimestamp,
  };
}
