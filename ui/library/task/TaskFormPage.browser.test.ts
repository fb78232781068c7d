/*
 * Types into the form of a started stop in a real browser and checks that the text survives
 * whatever happens meanwhile: changes of the plan, a restart, a switch to another stop. Further
 * tests cover the layout on small screens and what the form leaves out by company setting or type
 * of stop. `work` brings the driver to the form; `written` reads the fields, while stored values
 * are read from the task's `Completion`.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { TaskTypesIdEx } from "../../../lib/library/lookupTables/TaskTypesIdEx";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import { typeByHand } from "../../testing/typing";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
});

/**
 * The order counts: the plan must have arrived before stop 1 can be started, and it is started
 * before its form opens.
 */
async function work(...tasks: object[]) {
  await driver.receive(...tasks.map((task, i) => ({ TaskId: i + 1, TaskTypeId: 2, ...task })));
  await driver.start(1, true);
  await driver.open(1, "taskForm");
}

/**
 * Runs of white space become one blank, so that line breaks in the templates don't matter.
 */
const texts = (selector: string) =>
  $(`#taskFormContent ${selector}`).all.map((element) => element.textContent.trim().replace(/\s+/g, " "));
/**
 * In the order of the page: name, reference, remarks. Fields that the form leaves out are missing
 * here too, which shifts those behind them.
 */
const written = () => $("#taskFormContent textarea").all.map((field) => (field as HTMLTextAreaElement).value);
const type = typeByHand;

test("each letter is kept, through a change of the plan while he types and a restart", async () => {
  await work({ ReferenceOur: "REF1" });
  await type("Noo");
  // Arrives between "Noo" and "r": the same task with new instructions, and another one. Redrawing
  // the form must cost neither the letters nor the focus.
  await driver.receive(
    { TaskId: 5, TaskTypeId: 2 },
    { TaskId: 1, TaskTypeId: 2, ReferenceOur: "REF1", Instructions: "!" },
  );
  await type("r{Enter}REF{Enter}");
  await settle(1000);
  await driver.confirm();
  $("#taskFormComment").all[0]?.focus();
  await type("At the back{Enter}");
  $("#taskFormReferenceOur").all[0]?.focus();
  // The field still holds "REF", so a 1 at its end makes "REF1".
  await type("{End}1");
  const entered = ["Noor", "REF1", "At the back"];
  expect(written()).toEqual(entered);

  await settle(10);
  // A second driver on the same store stands for the restart: he can only know what was stored.
  // The short wait before it lets the storing finish.
  driver = await driverAtStop(driver.store);
  await driver.open(1, "taskForm");
  expect(written()).toEqual(entered);
});

test("on a small phone the field for the name is in sight, however much stands above it", async () => {
  // Registered first, so that the size is restored for later tests even when an expectation fails.
  onTestFinished(() => page.viewport(414, 896));
  await work({});
  for (let height = 440; height < 600; height += 20) {
    await page.viewport(320, height);
    // Leaving the form and opening it again makes it set itself up for the new height; the loop
    // tries 440 to 580 in steps of 20.
    driver.shell.CurrentPage = "tasks";
    await driver.open(1, "taskForm");
    const [field, region] = $("#taskFormName, #taskFormScroll").all.map((part) =>
      part.getBoundingClientRect(),
    );
    // A missing region counts as 0, so the test fails instead of passing unnoticed.
    expect(field?.bottom).toBeLessThan(region?.bottom ?? 0);
  }
});

test("no letter is lost while the office withdraws the order with the form", async () => {
  await work({}, {});
  // The new plan names only task 2, which withdraws task 1 from the stop that both shared. The
  // name must then show on the form and be stored with the task that remains.
  await driver.receive({ TaskId: 2, TaskTypeId: 2 });
  await type("Noor");
  await settle(1000);
  expect([written()[0], driver.task(2).Storage.Completion.Name]).toEqual(["Noor", "Noor"]);
});

test("another stop's form never takes what was written for this one", async () => {
  // Different cities make two stops of these tasks.
  await work({ Address: { City: "Leiden" } }, { Address: { City: "Delft" } });
  await type("Noor");
  await driver.start(2);
  await driver.open(2, "taskForm");
  expect(written()).toEqual(["", "", ""]);
  await type("Mies");
  expect([1, 2].map((id) => driver.task(id).Storage.Completion.Name)).toEqual(["Noor", "Mies"]);
});

test("the form follows what the company lets him change", async () => {
  const Goods = {
    Items: [
      { GoodId: 1, Parts: 3, Packing: "Crate" },
      { GoodId: 2, Parts: 2 },
    ],
  };
  await work({ Goods, CashOnDelivery: 5 });
  expect(texts(".colliSum li")).toEqual(["2 × (unnamed)", "3 × Crate"]);
  expect($("#taskFormContent .addressSection .btnReimbursement")).toHaveLength(1);
  const { CompanySettings } = driver.session;
  for (const name of ["DontEditReferenceOur", "GoodEditingEnabled"] as const) {
    CompanySettings.Item[name] = true;
    // Setting the value tells nobody; the event is triggered by hand so that the open form
    // follows.
    CompanySettings.OnCompanySettingChanged.triggerEvent(CompanySettings.Item, name, false, true);
  }
  await settle(10);
  expect(texts("label")).toEqual(["Name:", "Remarks:"]);
  await type("Noor{Enter}!");
  // With the reference gone, Enter neither moves on to the remarks nor adds a line: the "!" lands
  // right behind "Noor".
  expect(written()).toEqual(["Noor!", ""]);
  await driver.tap(".btnColliEdit");
  expect(driver.shell.CurrentPage).toBe("colloEditing");
});

test("a stop that is finished once more shows when it ended before", async () => {
  await work({});
  const { Completion } = driver.task(1).Storage;
  const show = async (DateTimeEnd: string) => {
    Object.assign(Completion, { DateTimeEnd });
    // Redraws the open page without a change of page, so that it reads the new end time.
    driver.shell.PageTaskForm.setupPage(false);
    return texts(".taskFormFields > p").join();
  };
  expect(await show("2020-01-01T08:00:00Z")).toBe("");
  expect(await show("2099-01-01T08:00:00Z")).toMatch(/^Remembered endtime: .*2099/);
});

test("a break has no form, and shows no date that nobody has set", async () => {
  await work({ TaskTypeIdEx: TaskTypesIdEx.break });
  // Without planned times both ends of the period read "unknown", and there is no field to write
  // in.
  expect([texts("h1"), written()]).toEqual([["unknown - unknown"], []]);
});
