import type { RecordClass } from "../fieldRegistry";

/** Everything through which the app talks to servers. Whoever takes the network's place offers all of it. */
export interface Ajax {
  /** Posts a text and hands over the answer's text. An aborted request reports nothing. */
  postJsonRequestReturnJsonString(options: JsonPostOptions): RequestHandle;
  postJsonRequest: PostJsonRequest;
  /** Whoever awaits the request pending under this id gets an `EndedError`. */
  cancelJsonRequest(uniqueId: string): void;
  /** Makes JSON readable whose texts hold bare line breaks and tabs. Valid JSON stays as it is. */
  fixNonConformingJson(text: string): string;
  /** Uploads the bytes as they are. Starts a moment later, so that the caller can attach its callbacks. */
  PostArrayBuffer(url: string, content: Blob, timeout: number): UploadHandle;
  KVOWebSocket: new (url: string, protocolName: string) => KVOWebSocket;
}

export interface RequestHandle {
  abort(): void;
}

type ReportFailure = (request: RequestHandle, statusText: string, error: unknown) => void;

export interface JsonPostOptions {
  url: string;
  data?: string;
  /** JSON when missing. */
  contentType?: "application/json" | "application/x-www-form-urlencoded";
  /** Milliseconds; 1000 when missing or 0. */
  timeout?: number;
  success?: (answer: string) => void;
  error?: ReportFailure;
  ontimeout?: ReportFailure;
}

/** What a keyed request sends: a text as it stands, anything else as JSON. */
export type JsonBody = string | object | null | undefined;

/**
 * Replaces the request pending under the same id, as `cancelJsonRequest` does.
 * Resolves with the answer as a record of the class, or with nothing where no class is given.
 */
export interface PostJsonRequest {
  (uniqueId: string, url: string, data?: JsonBody, timeout?: number): Promise<void>;
  <T extends object>(
    uniqueId: string,
    url: string,
    data: JsonBody,
    timeout: number | undefined,
    returnTypeConstructor: RecordClass<T>,
  ): Promise<T>;
}

/** Holds one callback of each kind; a later one replaces it. Reports one outcome, and nothing after an abort. */
export interface UploadHandle extends RequestHandle {
  /** `wasAnswered`: the server has said something that can't be read, or only that it failed. */
  onError(callback: (message: string, wasAnswered: boolean) => void): this;
  /** Receives the parsed answer, or nothing for an empty one. */
  onSuccess(callback: (answer: unknown) => void): this;
  /** Receives the number of bytes sent so far. */
  onProgress(callback: (bytesSent: number) => void): this;
}

export interface KVOWebSocket {
  onmessage?: (data: string) => void;
  onerror?: () => void;
  onopen?: () => void;
  onclose?: () => void;
  readonly readyState: number;
  send(data: string): void;
  close(code?: number, reason?: string): void;
}
