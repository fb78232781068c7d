import type { TestGroupBase } from "./TestGroupBase";
import type { TestRequirementBase } from "./TestRequirementBase";

export interface TestInfo {
  Name: string;
  Description: string;
  /** Half an hour when missing. */
  MaxDurationMs?: number;
  /** The test method is called once for each step; 1 when missing or 0. */
  Steps?: number;
  /** Prepared before the test, in this order, and cleaned up after it. */
  Requirements?: readonly TestRequirementBase[];
  /** While somebody looks for a fault: only tests with this mark run, and the run stops behind them. */
  DebugTest?: boolean;
  NoTimeouts?: boolean;
}

export interface TestRegistration extends TestInfo {
  Requirements: readonly TestRequirementBase[];
  TargetPropertyKey: string;
}

export type TestGroupClass = new () => TestGroupBase;

export interface TestGroupRegistration {
  Name: string;
  Description: string;
  TargetConstructor: TestGroupClass;
  Tests: TestRegistration[];
}

/** Where it answers "Reload" or "ReloadWithSessionRestore", the page reloads before the next step. */
export type TestMethod = (step: number) => unknown;

/** All tests that a run goes through. */
export const registeredTestGroups: TestGroupRegistration[] = [];

/** Marks a method as a test. Tests run in the order of their methods. */
export function Test(info: TestInfo) {
  return <Method extends TestMethod>(
    group: TestGroupBase,
    key: string,
    _method: TypedPropertyDescriptor<Method>,
  ) => {
    const { Tests } = RegisterTestGroup(group.constructor as TestGroupClass);
    if (Tests.some(({ TargetPropertyKey }) => TargetPropertyKey === key)) return;
    Tests.push({ Requirements: [], ...info, TargetPropertyKey: key });
  };
}

/** Marks a class as a test group. A run names it also while it has no tests. */
export function TestGroup(target: TestGroupClass) {
  RegisterTestGroup(target);
}

export function RegisterTestGroup(target: TestGroupClass): TestGroupRegistration {
  const known = registeredTestGroups.find(({ TargetConstructor }) => TargetConstructor === target);
  if (known) return known;
  const { Name, Description } = new target();
  const group = { Name, Description, TargetConstructor: target, Tests: [] };
  registeredTestGroups.push(group);
  return group;
}
