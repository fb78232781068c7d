/** Whether the driver drives, once it has lasted long enough to count. */
export type SmartDrivingState = "UNDETERMINED" | "DRIVING" | "STOPPED";
