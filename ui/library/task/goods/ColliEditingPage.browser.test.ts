/*
 * Checks the page for correcting goods by tapping its buttons and reading back what it shows.
 * Before each test a driver is put at a started stop with two orders and three goods, and the page
 * is opened for it. Most tests compare the summary of the stop before and after a step; one looks
 * into the data store, and one calls packingsFor directly without the page.
 */
import { beforeEach, expect, test } from "vitest";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { settle } from "../../../../lib/testing/memorySession";
import { $ } from "../../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";
import { packingsFor } from "./ColliEditingPage";
import "../../../../pages/style/kvoui.css";

let driver: DriverAtStop;
const company = { GoodEditingEnabled: true, GoodEditingAllowChangePackaging: true };

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  const { CompanySettings, Packing } = driver.session;
  Object.assign(CompanySettings.Item, company);
  Packing.Item.PackagingForGoodEditing = [
    EoPacking.new({ Id: 1, Amount: 0, Name: "Box" }),
    EoPacking.new({ Id: 2, Amount: 0, Name: "Crate" }),
  ];
  // The second good of the first order has no packing name, for the sake of the "(unnamed)" cases.
  const good = (GoodId: number, Packing: string, Parts: number) => ({ GoodId, Packing, Parts });
  // Both tasks end up in one stop, so opening task 1 shows the goods of task 2 as well. The order
  // id 0 is there to show that such an order gets no heading.
  await driver.receive(
    { TaskId: 1, OrderId: 4711, Goods: { Items: [good(10, "Box", 3), good(11, "", 1)] } },
    { TaskId: 2, OrderId: 0, Goods: { Items: [good(20, "Box", 4)] } },
  );
  await driver.start(1, true);
  await driver.open(1, "colloEditing");
});

const texts = (selector: string) => $(selector).all.map((element) => element.textContent?.trim());
const summary = () => texts(".colliSumRow");

test("goods are corrected one by one; each step and each digit is stored, and the sum follows", async () => {
  // The summary adds up over the orders: 3 boxes of the first and 4 of the second make 7.
  expect([texts("h2"), summary()]).toEqual([["Order 4711"], ["1 × (unnamed)", "7 × Box"]]);
  const [field] = $("#colloT1_10 input").all as HTMLInputElement[];
  field?.focus();
  // Setting a value from a script fires no event, so the input event has to be sent by hand.
  if (field) field.value = "12";
  field?.dispatchEvent(new Event("input", { bubbles: true }));
  await driver.tap("#colloT1_10 .colloPartsInc");
  await driver.tap("#colloT2_20 .colloPartsDec");
  // The typed 12 becomes 13 by one step up, the 4 of the other order becomes 3 by one step down,
  // together 16.
  expect([summary(), field?.value]).toEqual([["1 × (unnamed)", "16 × Box"], "13"]);
  // Read from the store itself, since the screen would show 13 even if nothing had been persisted.
  const stored = JSON.stringify(await driver.session.DataStore.getRawAll("EoTask"));
  expect(stored).toContain('"Parts":13');
});

test("goods in the same packing are told apart by their barcodes", () => {
  // Within an order the last good comes first, so 11 stands before 10; the second order follows.
  expect(texts("#colloEditing .grow > p:not(.label, .quiet)")).toEqual([
    "ZQG0000000011",
    "ZQG0000000010",
    "ZQG0000000020",
  ]);
});

test("a good is packed in something else, and back in what it was", async () => {
  await driver.tap("#colloT1_10 .colloDropdown");
  await driver.choose("Crate");
  // The whole good moves: its 3 parts leave the 7 boxes and 4 remain.
  expect(summary()).toEqual(["1 × (unnamed)", "4 × Box", "3 × Crate"]);
  await driver.tap("#colloT1_10 .colloDropdown");
  await driver.choose("Box");
  expect(summary()).toEqual(["1 × (unnamed)", "7 × Box"]);
});

test("a question about a good goes when the office withdraws its stop", async () => {
  await driver.tap("#colloT1_10 .colloDropdown");
  // The new list has only task 3, which withdraws the stop while the question is open.
  await driver.receive({ TaskId: 3 });
  await settle(100);
  expect(driver.reads()).toBe("Task lifted");
});

// The first row offers Pallet although the company does not list it, because the good came in it.
// The third has Box both as original and in the list, yet offers it once.
test.each([
  ["Crate", "Pallet", ["Pallet", "Box"]],
  ["Crate", "Crate", ["Box"]],
  ["Crate", "Box", ["Box"]],
  ["", "", ["Box", "Crate"]],
])("instead of %j, and at first %j, a good may be packed in %j", (Packing, OriginalPacking, names) => {
  const packings = packingsFor({ Packing, OriginalPacking }, [{ Name: "Box" }, { Name: "Crate" }]);
  expect(packings.map(({ Name }) => Name)).toEqual(names);
});

test("a company that no longer wants it leads the driver back to his goods", async () => {
  const { CompanySettings } = driver.session;
  CompanySettings.Item.GoodEditingEnabled = false;
  // Assigning the setting tells nobody; the page reacts to this event.
  CompanySettings.OnCompanySettingChanged.triggerEvent(
    CompanySettings.Item,
    "GoodEditingEnabled",
    true,
    false,
  );
  await settle(100);
  expect(driver.shell.CurrentPage).toBe("colli");
});
