import { isFullDevice } from "../platform/storage";

/** The one error with which the library's operations fail. */
export class KVOError extends Error {
  override readonly name = "KVOError";

  /** `skipLogging` marks an expected failure: a cancelled question, a refused permission, a function the device lacks. */
  constructor(
    errorMessage: string,
    readonly skipLogging = false,
  ) {
    super(errorMessage);
  }
}

/**
 * Whom somebody waited for is gone: the session, the connection, the page. Expected, so nobody reports it;
 * `finally` does the cleaning.
 */
export class EndedError extends KVOError {
  constructor(what: string) {
    super(`${what} has ended`, true);
  }
}

/** The server has read the request and says no: asked again it would say the same. */
export class RefusedError extends KVOError {
  constructor(what: string, reason = "") {
    super(`The server refuses ${what}: ${reason}`, true);
  }
}

/**
 * There is no room left on the device. Nothing was stored and nothing is broken: whoever gets this keeps the work in
 * memory, sends it all the same and stores it when there is room again.
 */
export class DeviceFullError extends KVOError {
  constructor() {
    super("There is no room left on this device", true);
  }
}

/** The browser's own error for a full device has no text. */
export const orDeviceFull = (error: unknown) => (isFullDevice(error) ? new DeviceFullError() : error);

/** What a failure says, whatever was thrown; without its stack. */
export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
