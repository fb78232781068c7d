/** Whether the driver may work on his tasks or only look at his planning. */
export enum SessionOperationMode {
  Normal = 0,
  /** Working hours are to be registered, but nothing gathers the positions that this needs. */
  ReviewOnlyNoGPS = 1,
  ReviewOnlyUserChoice = 2,
}
