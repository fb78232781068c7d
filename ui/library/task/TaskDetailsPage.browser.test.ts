/*
 * Checks in a browser what the details page shows for a stop and what its rows do when tapped.
 * Before each test a new driver is set up; `open` then sends him a plan and opens the stop with
 * task 1, and `texts` reads back what was rendered. Most expectations compare the visible text, so
 * missing data must leave no empty row behind.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import { shortened } from "./TaskDetailsPage";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
});

const texts = (selector: string) =>
  $(`#taskInfoContent ${selector}`).all.map((element) => element.textContent.trim());

/**
 * The defaults stand before the spread, so a test can override them. Ids count from 1 in the order
 * of the arguments, which is why `driver.open(1)` shows the first task given.
 */
async function open(...tasks: object[]) {
  await driver.receive(...tasks.map((task, i) => ({ TaskId: i + 1, TaskTypeId: 2, ...task })));
  await driver.open(1);
}

test("the driver reads where to go and what each order is about, and only what is known", async () => {
  const Address = { Name: "Bakery & Sons", Street: "Canal Street 12", PostalCode: "2312 AB", City: "Leiden" };
  await open(
    {
      Address,
      OrderId: 4712,
      Client: { Name: "<b>Mill</b>" },
      Instructions: "At the back",
      CashOnDelivery: 1234.5,
    },
    { Address, ReferenceYour: "GB-2031" },
  );
  expect(texts(".addressSection .grow > *")).toEqual(["Bakery & Sons", "Canal Street 12", "2312 AB Leiden"]);
  // Only the first order has a number; the second gets no heading rather than an empty one.
  expect(texts(".taskInfoHeader")).toEqual(["Order 4712"]);
  expect(texts("dt")).toEqual(
    [
      "Customer",
      "Requested",
      "Goods",
      "Cash on delivery",
      "Instructions",
      "Customer",
      "Requested",
      "Goods",
      "Reference",
    ].map((caption) => `${caption}:`),
  );
  // If the client's name were inserted as markup, its text would read "Mill"; the tags still being
  // there proves that it was escaped.
  expect(texts("dd")).toEqual(
    expect.arrayContaining(["<b>Mill</b>", "€ 1.234,50", "At the back", "GB-2031"]),
  );
});

test("a tap calls, or starts the way to the exact place", async () => {
  const openExternalUrl = vi.spyOn(driver.shell, "openExternalUrl").mockReturnValue();
  const startNavigation = vi.spyOn(driver.shell.Task, "startNavigation").mockResolvedValue();
  // The blank `Derado` must give no row: a second phone link would add an entry to the texts
  // expected below.
  await open({ Address: { Phone: "+31 00 000", Derado: " ", Latitude: 52.37021578, Longitude: 4.5 } });
  await driver.tap(".taskInfoTelephone");
  await driver.tap(".btnPlanRouteToGpsLocation");
  expect(openExternalUrl.mock.calls).toEqual([["tel:+3100000"]]);
  // The tap runs through the controller's `startNavigationToGpsLocation`, which passes `true` to
  // insist on the coordinates.
  expect(startNavigation).toHaveBeenCalledExactlyOnceWith(driver.task(1).Details.Address, true);
  expect(texts(".taskInfoTelephone, .planRouteToGpsLocation .menuItemDescription")).toEqual([
    "(52.3702, 4.5)",
    "+31 00 000",
  ]);
});

// Digits are cut off, not rounded: 4.89516791 becomes 4.8951, where rounding would give 4.8952. A
// whole number such as 51 stays as it is.
test.each([
  ["51,4.5", "51, 4.5"],
  ["-52.37029,4.89516791", "-52.3702, 4.8951"],
])("the place %s is shown as %s", (location, shown) => expect(shortened(location)).toBe(shown));

test("a break shows when it is, and follows what the office changes", async () => {
  const rest = { TaskTypeIdEx: TaskTypesIdEx.break, Address: { Name: "Nowhere" } };
  await open({ ...rest, Planned: { DateTimeBegin: "2020-01-06T12:00:00Z" } });
  expect(texts("h1, dt")).toEqual([expect.stringMatching(/2020.* - unknown$/)]);
  // The same task id now arrives as an ordinary stop. The page isn't opened again, so the new
  // heading must come from its own reaction to the plan.
  await driver.receive({ TaskId: 1, TaskTypeId: 2, Address: { Name: "Mill" } });
  await settle(1000);
  expect(texts("h1")).toEqual(["Mill"]);
});

test.each([
  ["%T_CITY%, %task_c%, %t_xyz%, %t_%", "Delft & <i>, Delft & <i>, %t_xyz%, %t_%"],
  ["%t_co% %t_cod%.", "Cash $& Co ."],
  ["\\b Cold\\b0  first\\par \\u8364? 5", "Cold  first € 5"],
  ["<img src=x onerror=alert(1)> & more", "<img src=x onerror=alert(1)> & more"],
])("of the office's text %j he reads %j", async (InformationFromTemplate, read) => {
  await open({ InformationFromTemplate, Address: { City: "Delft & <i>", Name: "Cash $& Co" } });
  expect(texts(".taskExtraContent")).toEqual([read]);
  expect($(".rtfB").length).toBe(read.startsWith("Cold") ? 1 : 0);
});
