/*
 * Makes the settings that the simulated company starts with. The sequence numbers and the values
 * that differ from the defaults come together in one sample, which is assigned to a new record at
 * each call. The number in tableSequence is shared with other files: tasks, logos and the colour
 * profile carry it as well, so what the settings announce agrees with what those records say.
 */
import type { EoCompanySettings } from "../../library/session/companySettings/EoCompanySettings";
import { EoQVResponseSettingsCompany } from "../../library/session/companySettings/EoQVResponseSettingsCompany";
import {
  AskForProblemStatusOption,
  MandatoryFillOption,
  RidesAskForMileageModeOption,
} from "../../library/session/companySettings/options";

/** The version of every table that the server has. */
export const tableSequence = 100;

/** Columns and lines are separated by "\t" and "\n" written out as two characters. */
const tasklistFormat = [
  ["%task_company%", "(%task_clientname% #%task_orderidentifier%)"],
  ["%task_street%"],
  ["%task_city%", "%task_country%"],
  ["%task_plannedtimewindow%"],
  ["%task_ride_vehicle%"],
]
  .map((columns) => columns.join("\\t"))
  .join("\\n");

/**
 * The satisfies check makes the compiler refuse a field name that EoCompanySettings doesn't have,
 * while the object keeps its own exact type for the spread into sample.
 */
const sequences = {
  ActivitiesSequence: tableSequence,
  ColorProfileSequence: tableSequence,
  DialNumbersSequence: tableSequence,
  LogoSequence: tableSequence,
  OperatorsSequence: tableSequence,
  PackingListSequence: tableSequence,
  ProblemstatusListSequence: tableSequence,
  SettingsOperatorSequence: tableSequence,
  TaskTypeExListSequence: tableSequence,
  VehicleListSequence: tableSequence,
} satisfies Partial<EoCompanySettings>;

/** What a company has set differently from the defaults. */
const sample = {
  ...sequences,
  ActivitiesAverageSpeedSeconds: 10,
  ActivitiesDriveId: 2,
  ActivitiesLoadId: 9,
  ActivitiesMinDrivingDistanceMeters: 60,
  ActivitiesMinDrivingSpeed: 25,
  ActivitiesUnloadId: 10,
  AskForProblemstatus: AskForProblemStatusOption.Ask,
  ConsolidateTasks: true,
  DocumentScanningEnabled: true,
  GoodEditingEnabled: true,
  HideTasksInMinutes: 240,
  LogoId: 1,
  MandatoryFillPod: MandatoryFillOption.NameRequired,
  MandatoryFillPop: MandatoryFillOption.NameRequired,
  PhotoQuality: 80,
  PhotoTargetHeight: 800,
  PhotoTargetWidth: 800,
  PositionIntervalMdaInSeconds: 60,
  RidesAskForMileageMode: RidesAskForMileageModeOption.OnlyWhenActivities,
  TaskConsolidationFields: "Address",
  TasklistFormat: tasklistFormat,
  TraceTypeIdBring: -1,
  TraceTypeIdGet: -1,
  UseTLSAuthentication: true,
} satisfies Partial<EoCompanySettings>;

/**
 * A new record for each caller, so that changing a setting in one data set doesn't reach another.
 */
export function defaultCompanySettings(): EoQVResponseSettingsCompany {
  const settings = new EoQVResponseSettingsCompany();
  // Fields that sample doesn't name keep what the new record came with.
  settings.assign(sample);
  return settings;
}
