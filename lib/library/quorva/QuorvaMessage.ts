import { fixNonConformingJson } from "../../helpers/ajax";

/** A message as the server sent it, before it becomes a record of its class. */
export interface ServerEntity {
  readonly type: string;
  readonly Id?: number;
  readonly [name: string]: unknown;
}

/** One received message: a control text such as "!", or an entity that names its type. */
export class QuorvaMessage {
  /** The control text, or the empty text. */
  readonly rawContent: string = "";
  readonly quorvaEntity?: ServerEntity;

  constructor(message: unknown) {
    if (Array.isArray(message)) {
      if (message.length === 1 && typeof message[0] === "string") this.rawContent = message[0];
    } else if (isEntity(message)) this.quorvaEntity = withNumberAsId(message);
  }

  get isValidResponse(): boolean {
    return this.rawContent !== "" || this.quorvaEntity !== undefined;
  }

  /** A WebSocket frame holds one message, or a list of several. */
  static getAllMessagesFromJson(frame: string): QuorvaMessage[] {
    const content: unknown = JSON.parse(fixNonConformingJson(frame));
    const messages = Array.isArray(content) && content.length > 1 ? content : [content];
    return messages.map((message) => new QuorvaMessage(message));
  }
}

function isEntity(message: unknown): message is ServerEntity {
  const type = (message as Partial<ServerEntity> | null)?.type;
  return typeof type === "string" && type !== "";
}

/** By it an answer finds its request; a server may write it as a text. */
const withNumberAsId = (message: ServerEntity): ServerEntity =>
  typeof message.Id === "string" ? { ...message, Id: Number(message.Id) } : message;
