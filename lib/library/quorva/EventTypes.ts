import { Delegate } from "../../base/events";
import type { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import type { EoQVChatMessageRead } from "../chat/EoQVChatMessageRead";
import type { EoQVChatMessageSend } from "../chat/EoQVChatMessageSend";
import type { EoQVResponsePackagesBalance } from "../lookupTables/EoPackageBalances";
import type { EoQVNotifyGoodsChanged } from "../tasks/records/EoQVNotifyGoodsChanged";
import type { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import type { Received } from "./receivedMessages";

export type ConnectionMethod = "Websocket" | "Ajax";
export type SecurityLevel = "low" | "standard";

/** The server accepted the login. */
export class OnAuthenticatedEvent extends Delegate<[connectionMethod: ConnectionMethod]> {}

/** The server refused the login; "low" says that it finds the password too weak. */
export class OnAuthenticationFailureEvent extends Delegate<
  [errorMessage: string, securityLevel: SecurityLevel]
> {}

/** A connection failed. The next address is wanted once every way to this host has been tried. */
export class OnConnectionFailureEvent extends Delegate<
  [isServerFault: boolean, errorMessage: string, requireNextAddress: boolean]
> {}

/** A login begins on a new connection. */
export class OnConnectionInfoEvent extends Delegate<[status: string]> {}

export class OnRawReceiveEvent extends Delegate<[frame: string]> {}
export class OnRawSendEvent extends Delegate<[frame: string]> {}

/** A ping of the server was answered. */
export class OnPingEvent extends Delegate {}

/** The server told how many sessions it serves. */
export class OnCurrentQVLoadEvent extends Delegate<[sessionCount: number]> {}

/** The server sent a message that answers no request. */
export class OnUnsollicitedMessageEvent extends Delegate<
  [type: string, message: Received<QuorvaMsgEntityBase>]
> {}

/** A new task list arrived. */
export class OnNewTasksEvent extends Delegate<[answer: Received<EoQVResponseTasks>]> {}
export class OnNewPackageBalancesEvent extends Delegate<[answer: Received<EoQVResponsePackagesBalance>]> {}

/** The office has written to the driver. */
export class OnChatMessageSend extends Delegate<[message: Received<EoQVChatMessageSend>]> {}
/** The office has read a text of the driver. */
export class OnChatMessageRead extends Delegate<[report: Received<EoQVChatMessageRead>]> {}

/** The office has processed the completion of this task. */
export class OnNotifyTaskCompletionProcessed extends Delegate<[taskId: number]> {}
export class OnNotifyGoodsChanged extends Delegate<[notice: Received<EoQVNotifyGoodsChanged>]> {}
