/*
 * Writes the company's tables and those a device holds as two records of the same shape, from a
 * table's name to its JSON text, so that a test can compare them directly. Where the two sides
 * keep things differently, one is first brought into the other's form: passwords become digests,
 * logos are reduced to their ids and operators to their rights.
 */
import { md5 } from "../helpers/md5";
import { stringifyToJson } from "../helpers/serialization";
import { EoOperator } from "../library/lookupTables/EoOperator";
import { keptDigest } from "../library/lookupTables/operatorDigest";
import { EoQVResponseSettingsCompany } from "../library/session/companySettings/EoQVResponseSettingsCompany";
import type { SessionController } from "../library/session/SessionController";
import type { ZQDataSet, ZQOperatorRecord } from "./backEnd/ZQDataSet";

const written = (tables: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(tables).map(([name, content]) => [name, stringifyToJson(content)]));

/** What a driver must hold of the company after his login; compare it with `tablesOnDevice`. */
export function tablesOfCompany(data: ZQDataSet): Record<string, string> {
  // The rights are those of the first operator, so the comparison holds only for a session that
  // has logged in as him. The logos are taken in the order of the data set, while the device's are
  // sorted, so the data set must list them in sorted order.
  return written({
    activities: data.Activities,
    colors: data.ColorProfile.Data,
    dialNumbers: data.DialNumbers,
    logos: data.Logos.map(({ LogoId }) => LogoId),
    operators: data.Operators.map((operator) =>
      EoOperator.new({
        Cypher: keptDigest(md5(operator.Password)),
        LoginName: operator.LoginName,
        OperatorId: operator.OperatorId,
        Name: operator.Name,
      }),
    ),
    operatorSettings: data.Operators.map(rights)[0],
    packings: data.PackingList,
    problemStates: data.ProblemStates,
    rides: data.Tasks.Rides.Items,
    settings: data.CompanySettings,
    tasks: data.Tasks.Tasks.Items,
    taskTypes: data.TaskTypes,
    vehicles: data.Vehicles,
  });
}

export function tablesOnDevice(session: SessionController): Record<string, string> {
  const settings = new EoQVResponseSettingsCompany();
  settings.assign(session.CompanySettings.Item);
  // Done on a record made here, so that the session's own settings keep their Id.
  settings.Id = 0;
  return written({
    activities: session.Activities.Items,
    colors: session.ColorProfiles.Item.Data,
    dialNumbers: session.DialNumbers.Items,
    logos: session.Logos.Items.filter(({ Url }) => Url)
      .map(({ LogoId }) => LogoId)
      .sort(),
    operators: session.Operators.Items,
    operatorSettings: rights(session.OperatorSettings.Item),
    packings: session.Packing.Item.PackingList,
    problemStates: session.ProblemStates.Items,
    rides: session.RidesList.Items,
    settings,
    // Without those that the office has withdrawn: they wait in case it gives them back.
    tasks: session.Tasks.Items.filter(({ IsDeleted }) => !IsDeleted).map(({ Details }) => Details),
    taskTypes: session.TaskTypes.Items,
    vehicles: session.Vehicles.Items,
  });
}

type Rights = Omit<ZQOperatorRecord, "LoginName" | "Name" | "Password" | "UserId">;

/**
 * Names the fields one by one: this drops whatever else the record carries and fixes their order,
 * on which the JSON text depends.
 */
function rights(operator: Rights): Rights {
  const { OperatorId, VehicleId, ActivitiesEnabled, CameraEnabled, PackagingEnabled, ScannerEnabled } =
    operator;
  return { OperatorId, VehicleId, ActivitiesEnabled, CameraEnabled, PackagingEnabled, ScannerEnabled };
}
