import type { QuorvaController } from "./QuorvaController";

type LinkEvent = Extract<keyof QuorvaController, `On${string}`>;

/** The link to the company's server. Its logins, logoffs and hosts are the business of the session alone. */
export interface HasQuorva {
  readonly Quorva: Pick<
    QuorvaController,
    | LinkEvent
    | "confirmServerPackage"
    | "haveQueuedTransmissions"
    | "IsAuthenticated"
    | "IsConnected"
    | "isQueuedForTransmission"
    | "LastServerRXTimestamp"
    | "PicturesSendingInProgress"
    | "registerHardwareCode"
    | "RequestPackageBalances"
    | "RequestTasks"
    | "send"
    | "sendPictures"
    | "sendRequest"
    | "sendStorePositionNoFix"
  >;
}
