/*
 * Builds the lookup table controllers that a test needs, all on one session, so that they see the
 * same settings, user and server link. The session is made first, with its own task types, and the
 * other tables are then constructed around it. A call without an argument makes a new session;
 * pass one to reach its link or to build the tables again on it.
 */
import { ActivitiesController } from "../library/lookupTables/ActivitiesController";
import { DialNumbersController } from "../library/lookupTables/DialNumbersController";
import type { HasOperatorSettings } from "../library/lookupTables/HasOperatorSettings";
import type { HasTables } from "../library/lookupTables/HasTables";
import { OperatorSettingsController } from "../library/lookupTables/OperatorSettingsController";
import { OperatorsController } from "../library/lookupTables/OperatorsController";
import { PackageBalancesController } from "../library/lookupTables/PackageBalancesController";
import { PackingController } from "../library/lookupTables/PackingController";
import { ProblemStatesController } from "../library/lookupTables/ProblemStatesController";
import { RidesListController } from "../library/lookupTables/RidesListController";
import { TraceTypesController } from "../library/lookupTables/TraceTypesController";
import { VehiclesController } from "../library/lookupTables/VehiclesController";
import { fakeTablesSession } from "./fakeTablesSession";

/**
 * The company's reference tables and what the driver may do. The tables are empty until the test fills their
 * `Items`; no server changes them.
 */
export function fakeTables(session = fakeTablesSession()) {
  // Task types come from the session instead of a second controller, so items that a test puts
  // there are the same for the session and for this result. `satisfies` checks the shape but keeps
  // each controller's own type.
  return {
    Activities: new ActivitiesController(session),
    DialNumbers: new DialNumbersController(session),
    OperatorSettings: new OperatorSettingsController(session),
    Operators: new OperatorsController(session),
    PackageBalances: new PackageBalancesController(session),
    Packing: new PackingController(session),
    ProblemStates: new ProblemStatesController(session),
    RidesList: new RidesListController(session),
    TaskTypes: session.TaskTypes,
    TraceTypes: new TraceTypesController(session),
    Vehicles: new VehiclesController(session),
  } satisfies HasTables & HasOperatorSettings;
}
