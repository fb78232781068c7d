import { fixNonConformingJson } from "../../helpers/ajax";
import { sensitiveNames } from "../../helpers/fieldRegistry";
import { QuorvaMessage } from "./QuorvaMessage";
import { type Address, readAddress } from "./route";

/** What came back from a POST: messages, or a server that wants to be reached with TLS. */
type HttpAnswer =
  | { readonly messages: QuorvaMessage[]; readonly isLast: boolean; readonly redirect?: undefined }
  | { readonly redirect: Address };

/** Nothing when the answer is neither. Fails when it is no JSON. */
export function readHttpAnswer(answer: string): HttpAnswer | undefined {
  const content: unknown = JSON.parse(fixNonConformingJson(answer));
  if (Array.isArray(content) && content.length === 2 && Array.isArray(content[0])) {
    const [messages, last] = content;
    return { messages: messages.map((message) => new QuorvaMessage(message)), isLast: last === 1 };
  }
  const redirect = readAddress((content as { x_redirect?: unknown } | null)?.x_redirect);
  return redirect && { redirect };
}

/** The frame as logs and failure texts may show it, also when it is cut off or no JSON at all. */
export function redactFrame(frame: string): string {
  const names = [...sensitiveNames].join("|");
  const secrets = new RegExp(`("(?:${names})"\\s*:\\s*)(?:"(?:[^"\\\\]|\\\\.)*"?|[\\w.+-]+)`, "gs");
  return frame.replace(secrets, '$1"***REDACTED***"');
}

/** The query of a POST tells the server how long to hold it. */
export function sendQuery(state: { isDuplex: boolean; isAuthenticated: boolean; expectedAnswers: number }) {
  const keys = [];
  if (state.isDuplex) keys.push("NUR=1");
  else if (state.expectedAnswers > 1) keys.push(`rx=${state.expectedAnswers}`);
  if (!state.isAuthenticated) keys.push("RFD=1");
  return keys.length ? `?${keys.join("&")}` : "";
}

/** Only what kind of failure it is: the message of a JSON error quotes the text that could not be read. */
export const errorKind = (error: unknown) => (error instanceof Error ? error.name : JSON.stringify(error));
