import type { EoQVStorePod } from "../../library/tasks/records/EoQVStorePod";

export type EndPoint = readonly [host: string, port: number];

/** How a virtual back-end behaves. */
export interface ZQSimulationSettings {
  /** Where the lookup and the redirect to TLS send the app. */
  DefaultEndPoint: EndPoint;
  /** The one company that is served. */
  CompanyId: string;
  AllowOnlyTLSConnections?: boolean;
  /** Without any it answers everywhere. */
  ListenOnEndPoints?: readonly EndPoint[];
  /** A new test goes on with the back-end that runs. */
  DontClearStateBefore?: boolean;
  /** The back-end goes on running after the test. */
  DontClearStateAfter?: boolean;
  /** Tasks completed longer ago are no longer sent; 0 and none: all are. */
  CompletedTasksSendTimeoutMinutes?: number;
  /** Whether this that a driver tells of a task is refused. */
  RefusesPod?: (pod: EoQVStorePod) => boolean;
}
