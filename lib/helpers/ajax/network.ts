/*
 * Gathers the network functions and classes into one object of the Ajax type, with the keyed
 * requests built on the plain JSON post.
 */
import type { Ajax } from "./Ajax";
import { fixNonConformingJson } from "./fixNonConformingJson";
import { KVOWebSocket } from "./KVOWebSocket";
import { keyedRequests } from "./keyedRequests";
import { postJsonRequestReturnJsonString } from "./postJson";
import { PostArrayBuffer } from "./upload";

export const network: Ajax = {
  ...keyedRequests(postJsonRequestReturnJsonString),
  fixNonConformingJson,
  KVOWebSocket,
  PostArrayBuffer,
  postJsonRequestReturnJsonString,
};
