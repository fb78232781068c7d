import type { ControllerBase } from "../../base/ControllerBase";
import type { OnRawReceiveEvent } from "./EventTypes";
import type { QuorvaMessage } from "./QuorvaMessage";
import type { Address } from "./route";

/** One connection to the server. Once closed it reports nothing more, whatever its sockets still do. */
export interface Channel {
  /** Whether a frame may go out now. When it may again, the channel calls `checkSendQueue`. */
  readonly canSend: boolean;
  /** Whether a move to another address would disturb it now. */
  readonly isBusy: boolean;
  /** Without a frame, a channel that has to ask for its messages asks. */
  send(frame: string | undefined, expectedAnswers: number): void;
  /** The server offers to deliver messages apart from the answers to what is sent. */
  startDuplexMode(): void;
  close(): void;
}

/** What a channel needs of the transport that opened it. */
export interface ChannelOwner extends Pick<ControllerBase, "rescheduleTimerInSession"> {
  readonly state: { readonly IsAuthenticated: boolean };
  readonly handshake: { readonly isHasty: boolean };
  readonly OnRawReceive: OnRawReceiveEvent;
  checkSendQueue(): void;
  /** The server is there; an empty answer says so too. */
  noteServerActivity(): void;
  processServerPackage(message: QuorvaMessage): void;
  /** The server wants to be reached with TLS, at this address. */
  moveToTls(to: Address): void;
  handleConnectionFailure(isServerFault: boolean, errorMessage: string): void;
}
