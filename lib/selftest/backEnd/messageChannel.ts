/*
 * Takes a request of the app into its session and gives back the frames that wait there. The
 * socket and the HTTP way share the session's SendBuffer: handling a request fills it, and sending
 * empties it. A socket request is answered at once, while an HTTP request may be held until enough
 * frames wait or its time is up.
 */
import { stringifyToJson } from "../../helpers/serialization";
import { delayMilliseconds } from "../../helpers/timers";
import { splitUrl } from "./endPoints";
import { processRequest } from "./requestHandlers";
import { lookupOrCreateSession, sendPingIfNeccessary } from "./sessions";
import type { ZQSession } from "./ZQSession";
import type { ZQStateController } from "./ZQStateController";

type Body = string | null | undefined;

/** A poll that finds nothing is held for so long. */
const longPollMs = 60_000;

export async function serveNormalRequest(server: ZQStateController, url: string, request: Body) {
  const { scheme, path, query } = splitUrl(url);
  const [, , sessionId = "", companyId = ""] = path;
  // An empty text is how a socket asks for news.
  const session = lookupOrCreateSession(server, sessionId, companyId, request !== "");
  return scheme.startsWith("ws")
    ? serveNormalWebsocketRequest(server, session, request)
    : serveNormalAjaxRequest(server, session, request, new URLSearchParams(query));
}

function serveNormalWebsocketRequest(server: ZQStateController, session: ZQSession, request: Body): string {
  if (request) processRequest(server, session, request);
  sendPingIfNeccessary(server, session);
  return sendQueuedResponses(session, true);
}

async function serveNormalAjaxRequest(
  server: ZQStateController,
  session: ZQSession,
  request: Body,
  query: URLSearchParams,
): Promise<string> {
  const arrival = Date.now();
  // This frame goes out ahead of the answers and counts as one, so a poll that waits for a single
  // frame returns at once.
  if (query.get("RFD") === "1") session.SendBuffer.push(["<>"]);
  if (request) processRequest(server, session, request);
  // The number of frames to wait for, 1 if rx is missing. NUR=1 makes it 0, so nothing is waited
  // for. If rx is no number this becomes NaN, and the comparison below is then false from the
  // start.
  const expected = query.get("NUR") === "1" ? 0 : Number.parseInt(query.get("rx") ?? "1", 10);
  // Looks again every second, so a frame that another request puts in the buffer meanwhile ends
  // the wait too.
  while (session.SendBuffer.length < expected && Date.now() - arrival < longPollMs) {
    sendPingIfNeccessary(server, session);
    await delayMilliseconds(1000);
  }
  return sendQueuedResponses(session, false);
}

/** Whoever asks first gets everything that waits. Over HTTP the last number would say that the session has ended. */
function sendQueuedResponses({ SendBuffer }: ZQSession, forWebsocket: boolean): string {
  // Empties the array in place. The session keeps this same array, so taking a copy instead would
  // send the frames again next time.
  const frames = SendBuffer.splice(0);
  if (!forWebsocket) return stringifyToJson([frames, 0]);
  // A single frame goes bare, several go as a list, and none gives an empty text.
  return frames.length > 1 ? stringifyToJson(frames) : frames.map((frame) => stringifyToJson(frame)).join("");
}
