/*
 * Puts a simulated phone in place, starts the app on it, and plays a driver up to two steps beyond
 * the details of stop 1. The phone comes first, so it is there when the app starts.
 */
import { onTestFinished } from "vitest";
import type { PhoneFunctions } from "../../lib/platform/PhoneFunctions";
import { androidPhone, answers, SimulatedPhone } from "../../lib/testing/simulatedPhone";
import { driverAtStop } from "./driverAtStop";

interface Plan {
  readonly task?: object;
  readonly others?: readonly object[];
  readonly company?: object;
}

/** A driver who has started his stop, on a phone with these functions. Needs `useFakeTime`. */
export async function driverWithPhone(functions: PhoneFunctions, { task, others = [], company }: Plan = {}) {
  // `functions` comes last: a `runtimePermissions` in it replaces the whole default, not one
  // answer of it.
  const phone = new SimulatedPhone({
    device: androidPhone(),
    runtimePermissions: { isGranted: answers(true), request: answers(undefined) },
    ...functions,
  });
  onTestFinished(() => phone.remove());
  phone.becomeReady();
  const driver = await driverAtStop();
  Object.assign(driver.session.CompanySettings.Item, { VersionKarvo: "2026.1.0.#0", ...company });
  // A `task` with another id would leave `open(1)` without this stop, and an `Address` in it
  // replaces city and street together.
  await driver.receive(
    { TaskId: 1, Address: { City: "Leiden", Street: "Canal Street 12" }, ...task },
    ...others,
  );
  await driver.open(1);
  await driver.goOn();
  await driver.goOn();
  return driver;
}
