import { quorvaHasStorePositionFix } from "../../helpers/serverCapabilities";

interface RunFacts {
  /** A driver is logged in, it is known who he is, and he doesn't want to log off. */
  readonly hasDriver: boolean;
  /** The company follows the vehicle, or something that the driver does needs positions. */
  readonly needsPositions: boolean;
  readonly serverVersion: string;
}

/** Whether the phone's location service has to run, or why it must not. */
export function decideRun({ hasDriver, needsPositions, serverVersion }: RunFacts) {
  if (!hasDriver) return "STOPPED";
  if (!needsPositions) return "DISABLED";
  // This is also so before the company's settings have arrived.
  return quorvaHasStorePositionFix(serverVersion) ? "RUN" : "OLD_SERVER";
}
