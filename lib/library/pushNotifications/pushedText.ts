import type { PushMessage } from "../../platform/pushMessaging";

/** A chat text of the office that came as a push message, and to whom. */
export interface PushedText {
  readonly text: string;
  readonly companyId: string;
  readonly userName: string;
  /** The number under which the server sends the same text. */
  readonly messageId: number;
  /** Milliseconds since 1970. */
  readonly moment: number;
}

/** Nothing where the message is none of these: anything may reach a phone. */
export function readPushedText({ message, additional }: PushMessage): PushedText | undefined {
  const { cid, uid, mid, moment } = recordIn(additional);
  const [messageId, sentAt] = [Number(mid), Number(moment)];
  if (!isText(message) || !isText(cid) || !isText(uid)) return undefined;
  if (!isNumber(messageId) || !isNumber(sentAt)) return undefined;
  return { text: message, companyId: cid, userName: uid, messageId, moment: sentAt };
}

const isText = (value: unknown): value is string => typeof value === "string" && value.trim() !== "";
const isNumber = (value: number) => Number.isInteger(value) && value !== 0;

function recordIn(json: unknown): Record<string, unknown> {
  try {
    return Object(JSON.parse(String(json)));
  } catch {
    return {};
  }
}
