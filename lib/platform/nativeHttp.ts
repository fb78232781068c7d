/** HTTP requests that the shell sends past the web view. */
export interface NativeHttp {
  send(request: NativeHttpRequest): NativeHttpCall;
}

export interface NativeHttpRequest {
  readonly method: "POST" | "PUT";
  readonly url: string;
  readonly body: string | ArrayBuffer;
  /** Left out when bytes are sent as they are. */
  readonly contentType?: "application/json" | "application/x-www-form-urlencoded" | "text/plain";
  readonly timeoutSeconds: number;
}

export interface NativeHttpCall {
  /** The answer's text; rejects with a `NativeHttpFailure`. */
  readonly answer: Promise<string>;
  abort(): void;
}

export interface NativeHttpFailure {
  /** The HTTP status, or a negative number where no answer came. */
  readonly status: number;
  /** Contains "timeout" after a time-out and "abort" after an abort. */
  readonly error: string;
}
