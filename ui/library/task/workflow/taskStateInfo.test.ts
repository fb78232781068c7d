/*
 * Checks how a company's demands and a driver's entries at a stop become the list of what is still
 * missing. A test names only what differs from a plain started stop; stateOf fills in the rest,
 * builds a stop of one task and calls the real taskStateInfo. The tables then compare single
 * fields of its answer: missing entries, scans, the warning about unscanned goods and the finish
 * after the last scan. The constant settings are shared by several rows, so a test must not change
 * them.
 */
import { expect, test } from "vitest";
import { make } from "../../../../lib/helpers/make";
import { EoOperatorSettings } from "../../../../lib/library/lookupTables/EoOperatorSettings";
import { TaskTypesIdEx } from "../../../../lib/library/lookupTables/TaskTypesIdEx";
import { EoCompanySettings } from "../../../../lib/library/session/companySettings/EoCompanySettings";
import { EoTask } from "../../../../lib/library/tasks/records/EoTask";
import { EoTaskGood } from "../../../../lib/library/tasks/records/EoTaskGood";
import {
  EoTaskSettings,
  MandatoryFillOption,
  ScanContinueWhileIncompleteOption,
} from "../../../../lib/library/tasks/records/EoTaskSettings";
import { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { ScannedBarcodeResult } from "../../../../lib/library/traces/ScannedBarcodeResult";
import { type StopFacts, taskStateInfo } from "./taskStateInfo";

interface Case {
  readonly settings?: Partial<EoTaskSettings>;
  /**
   * Goes into the task's Storage, where the driver's name, signature and his choice to skip scans
   * are looked up.
   */
  readonly form?: object;
  /**
   * Laid over the task's Details after the settings, to change for instance its type.
   */
  readonly details?: object;
  /** Whether each good of the stop is scanned. */
  readonly goods?: readonly boolean[];
  /**
   * Spread last over the facts, so it wins over each default that stateOf gives.
   */
  readonly facts?: Partial<StopFacts>;
}

function stateOf({ settings = {}, form, details, goods = [], facts }: Case) {
  const task = make(EoTask, { TaskId: 12, IsStarted: true });
  Object.assign(task.Details, { Settings: make(EoTaskSettings, settings) }, details);
  Object.assign(task.Storage, form);
  // Ids count from 1: [true, false] gives good 1 with 100 % and good 2 with 0 %. scanOf refers to
  // these ids.
  task.Details.Goods.Items = goods.map((isScanned, i) =>
    make(EoTaskGood, { GoodId: i + 1, TracePercentage: isScanned ? 100 : 0 }),
  );
  return taskStateInfo({
    stop: EoConsolidatedTask.new(task),
    isStartedStop: true,
    currentPage: "taskForm",
    company: new EoCompanySettings(),
    operator: new EoOperatorSettings(),
    canTakePictures: true,
    havePicture: false,
    haveProblemStates: false,
    preparedScan: null,
    traceTypes: [{ TraceTypeId: 5 } as StopFacts["traceTypes"][number]],
    ...facts,
  });
}

/**
 * Makes all four demands at once, so that a row shows which of them its circumstances lift.
 */
const everything: Partial<EoTaskSettings> = {
  PhotoMandatoryForTaskCompletion: 1,
  MandatoryFillPopOrPod: MandatoryFillOption.NameAndSignatureRequired,
  ScanContinueWhileIncomplete: ScanContinueWhileIncompleteOption.Disallow,
};
/**
 * Without IsNewTrace countScanned would ignore the scan. It also wants a SubTaskId of the stop,
 * which is 12 for the task of stateOf.
 */
const scanOf = (SubTaskId: number, GoodId: number) =>
  make(ScannedBarcodeResult, { SubTaskId, GoodId, IsNewTrace: true });
/**
 * Object.assign replaces Completion as a whole, so both entries need a blank here for the rows
 * that give only one.
 */
const completion = (entries: object) => ({ Completion: { Name: "", Signature: "", ...entries } });
/**
 * Takes away the demand to scan itself, whereas without tracking mandatoryScan stays true and only
 * missingScans turns false.
 */
const withoutScanner = make(EoOperatorSettings, { ScannerEnabled: false });
const withoutTracking = make(EoCompanySettings, { RegistrationModuleTrackingEnabled: false });

// Scans can only be missing in rows with an unscanned good: without goods, 0 of 0 counts as all
// scanned. The last two rows have a picture, which leaves the scans as the one demand that their
// setting lifts.
test.each<[what: string, Case, missing: string[]]>([
  ["nothing is wanted", { goods: [false] }, []],
  ["everything is", { settings: everything, goods: [false] }, ["Name", "Signature", "Scans", "Picture"]],
  ["only the name is", { settings: { MandatoryFillPopOrPod: MandatoryFillOption.NameRequired } }, ["Name"]],
  ["there are no goods", { settings: everything }, ["Name", "Signature", "Picture"]],
  [
    "the name is blank",
    { settings: everything, form: completion({ Name: " ", Signature: "0x0" }) },
    ["Name", "Picture"],
  ],
  [
    "another app has the signature",
    { settings: everything, form: { ...completion({ Name: "Noor" }), ZIZUSigned: true } },
    ["Picture"],
  ],
  ["there is no camera", { settings: everything, facts: { canTakePictures: false } }, ["Name", "Signature"]],
  [
    "the driver takes a break",
    { settings: everything, goods: [false], details: { TaskTypeIdEx: TaskTypesIdEx.break } },
    [],
  ],
  [
    "he has no scanner",
    { settings: everything, goods: [false], facts: { operator: withoutScanner, havePicture: true } },
    ["Name", "Signature"],
  ],
  [
    "goods aren't tracked",
    { settings: everything, goods: [false], facts: { company: withoutTracking, havePicture: true } },
    ["Name", "Signature"],
  ],
])("when %s, this is missing", (_, facts, missing) => {
  const info = stateOf(facts);
  const names = ["Name", "Signature", "Scans", "Picture"] as const;
  // The filter keeps the order of the names, so each row must list what it expects in that same
  // order.
  expect(names.filter((name) => info[`missing${name}`])).toEqual(missing);
  expect(info.haveAllData).toBe(missing.length === 0);
});

// Good 1 is already counted in the last four rows. A scan of good 2 makes 2 of 2; another scan of
// good 1 adds nothing to the set, which stays at 1 of 2.
test.each<[goods: boolean[], preparedScan: ScannedBarcodeResult | null, haveScans: boolean]>([
  [[true, true], null, true],
  [[true, false], null, false],
  [[true, false], scanOf(12, 2), true],
  // Whoever loaded it gave it 100 % as well
  [[true, false], scanOf(12, 1), false],
  // Left over from another stop
  [[true, false], scanOf(99, 2), false],
])("of the goods %j, with the last scan %o, all are scanned: %s", (goods, preparedScan, haveScans) => {
  expect(stateOf({ goods, facts: { preparedScan } }).haveScans).toBe(haveScans);
});

test("a driver who chose to leave goods unscanned isn't asked again", () => {
  const settings = { ScanContinueWhileIncomplete: ScanContinueWhileIncompleteOption.WarnUser };
  // The stop has no goods at all: the warning tells what the company wants, not whether a scan is
  // missing.
  expect(stateOf({ settings }).scanWarning).toBe(true);
  expect(stateOf({ settings, form: { IgnoreMissingScans: "1" } }).scanWarning).toBe(false);
});

// Type 1 loads and type 2 unloads, and each heeds its own setting alone: [2, 2, 0] doesn't finish
// because the 2 is for loading. Type 3 does neither, so both settings leave it cold.
test.each([
  [1, 0, 0, false],
  [1, 1, 0, true],
  [1, 2, 0, true],
  [2, 2, 0, false],
  [2, 0, 2, true],
  [3, 2, 2, false],
])(
  "a task of type %i finishes after its last scan (load: %i, unload: %i): %s",
  (type, load, unload, does) => {
    const company = make(EoCompanySettings, {
      ScanAutoCompleteTaskLoad: load,
      ScanAutoCompleteTaskUnload: unload,
    });
    const info = stateOf({ details: { TaskTypeId: type }, facts: { company } });
    expect(info.autoContinueAfterScan).toBe(does);
  },
);
