import { TestRequirementBase } from "../runner/TestRequirementBase";

export type EndPointType = "default" | "ObjectDatabase" | "SqlDatabase" | "WebStorage";

/** A store of the test's own in place of the driver's. */
export class ChangeDataStoreEndpoint extends TestRequirementBase {
  constructor(
    readonly prepareTask: "recreate" | "openOnly" = "recreate",
    readonly cleanupTask: "deleteAndRestore" | "leaveActive" = "deleteAndRestore",
    readonly alwaysDeleteAndRestoreOnFailure = true,
    readonly alwaysStopActiveSession = true,
    readonly endPointType: EndPointType = "default",
    readonly endPointName = "Karvo_Mobile_Test",
  ) {
    super(
      "Change to datastore endpoint",
      "Switches the datastore to a different endpoint",
      [],
      60_000,
      60_000,
    );
  }
}
