import type { Ajax, KVOWebSocket as Socket } from "./ajax/Ajax";
import { network } from "./ajax/network";

export type { Ajax, JsonPostOptions, RequestHandle, UploadHandle } from "./ajax/Ajax";
export type KVOWebSocket = Socket;

/** All HTTP and WebSocket traffic of the app. Whoever imports these always has the transport in use. */
export let {
  cancelJsonRequest,
  fixNonConformingJson,
  KVOWebSocket,
  PostArrayBuffer,
  postJsonRequest,
  postJsonRequestReturnJsonString,
}: Ajax = network;

/** Puts another transport in the network's place, for the whole app and until the page reloads. */
export function replaceTransport(transport: Ajax) {
  ({
    cancelJsonRequest,
    fixNonConformingJson,
    KVOWebSocket,
    PostArrayBuffer,
    postJsonRequest,
    postJsonRequestReturnJsonString,
  } = transport);
}
