import { EoChatMessage } from "../../library/chat/EoChatMessage";
import { sendChatMessageToSession } from "./chat";
import { expectValidConnectionEndpoint } from "./endPoints";
import { serveRuzRequest, serveXRedirectRequest } from "./lookups";
import { serveNormalRequest } from "./messageChannel";
import { servePhotoRequest } from "./photoChannel";
import type { ZQDataSet } from "./ZQDataSet";
import type { ZQSession } from "./ZQSession";
import type { ZQSimulationSettings } from "./ZQSimulationSettings";

/** What the app sends: messages as text, the bytes of a picture, or nothing. */
export type RequestBody = string | ArrayBuffer | null | undefined;

/** A company's servers without a network: the lookup and the communication server, answering from one set of data. */
export class ZQStateController {
  readonly Sessions: ZQSession[] = [];

  constructor(
    public Settings: ZQSimulationSettings,
    readonly Data: ZQDataSet,
  ) {}

  /** Resolves with the answer's text. Fails with a text where a real server would break the connection. */
  async serveRequest(url: string, request: RequestBody): Promise<string> {
    expectValidConnectionEndpoint(this.Settings, url);
    if (url.includes("/qv/photo/")) return servePhotoRequest(this, url, request);
    if (typeof request === "object" && request !== null) throw "Socket Error";
    if (url.includes("/qv/json/")) return serveNormalRequest(this, url, request);
    if (url.includes("/tlshost")) return serveXRedirectRequest(this, url);
    if (url.includes("/ruz/json/")) return serveRuzRequest(this, url);
    throw "Socket Error";
  }

  /** The office writes to a driver. He gets it now, or at his next login. */
  sendChatMessage(operatorId: number, message: string) {
    const chatMessage = EoChatMessage.new({ OperatorId: operatorId, Inbound: false, ChatMessage: message });
    this.Data.ChatMessages.push(chatMessage);
    for (const session of this.Sessions) {
      const isHis = session.IsAuthenticated && session.Operator?.OperatorId === operatorId;
      if (isHis) sendChatMessageToSession(session, chatMessage);
    }
  }
}
