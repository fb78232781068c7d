/*
 * Opens dialogs over the app in a browser, with the app's stylesheet, and checks what they leave
 * untouched: the page behind them, the focus and the sight of their own field. The tests compare
 * the page before and after a dialog, change the page behind an open one, and shrink the window
 * under another.
 */
import { expect, onTestFinished, test } from "vitest";
import { page as screen } from "vitest/browser";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import type { PageName } from "../../pages";
import { driverAtStop } from "../../testing/driverAtStop";
import { openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

/** Those with fields, but for the login page. */
const pages: PageName[] = [
  "chat",
  "refuellingStop",
  "tasks",
  "colli",
  "packaging",
  "taskForm",
  "colloEditing",
];

useFakeTime();

test("a message leaves each page behind it as it was, in whatever field the driver is about to write", async () => {
  const driver = await driverAtStop();
  const company = { ChatEnabled: true, GoodEditingEnabled: true, RegistrationModuleTrackingEnabled: true };
  Object.assign(driver.session.CompanySettings.Item, company);
  const Goods = {
    Items: Array.from({ length: 20 }, (_, i) => ({ GoodId: i + 1, Barcode: `B${i}`, Parts: 2 })),
  };
  const PackageTransactions = { Items: [{ TransferIn: 2, PackingId: 1 }] };
  const others = Array.from({ length: 20 }, (_, i) => ({ TaskId: i + 2, Address: { City: `Delft ${i}` } }));
  await driver.receive({ TaskId: 1, TaskTypeId: 2, Goods, PackageTransactions }, ...others);
  await driver.start(1);
  await driver.open(1);

  for (const page of pages) {
    driver.shell.CurrentPage = page;
    await settle(1000);
    const regions = $(`#${page} .scrollRegion`).all;
    const fields = $(`#${page} :is(input, textarea, select, [contenteditable])`).all;
    // A field that isn't rendered can't take the focus, so it would prove nothing.
    const shown = fields.filter((field) => field.checkVisibility());
    // Without a visible field the loop below would pass without checking anything. The name stands
    // on both sides so that a failure tells which page it was.
    expect([page, shown.length > 0]).toEqual([page, true]);
    for (const field of shown.slice(0, 5)) {
      const look = () => [
        ...[driver.shell.CurrentPage, document.activeElement],
        ...regions.flatMap((region) => [region.scrollTop, region.textContent]),
        ...$(`#${page} [class]`).all.map(({ className }) => className),
      ];
      // The focus comes first, because it may scroll the field into view and so undo the scrolling
      // below.
      field.focus();
      for (const region of regions) region.scrollTop = 40;
      await settle(500);
      // Read only now: a region with too little in it to scroll stays at 0 instead of 40.
      const before = look();
      driver.shell.Notifications.showNotification({ content: "Ring at the back" });
      await settle(100);
      await driver.confirm();
      expect(look()).toEqual(before);
    }
  }
});

test("whoever types an answer goes on typing while another page comes up behind the dialog", async () => {
  const shell = await openShell();
  const { Notifications, PageLogin } = shell;
  PageLogin.form.fill("any", "jan", "trucking");
  Notifications.showInputQuery({ headerTitle: "Enter mileage" });
  await settle(400);
  const [field] = $("#notificationInput").all;
  field?.focus();
  for (const page of ["photos", "login"] as const) {
    shell.CurrentPage = page;
    await settle(400);
    expect([shell.CurrentPage, document.activeElement]).toEqual([page, field]);
  }
});

test.each([
  ["upright", 360, 300],
  ["held sideways", 740, 170],
])("on a phone %s the keyboard leaves the field of a dialog in sight", async (_, width, height) => {
  const { Notifications } = await openShell();
  // The size belongs to the browser and would last into the next test. Registered before the
  // change, this also runs when an expectation fails.
  onTestFinished(() => screen.viewport(414, 896));
  Notifications.showInputQuery({ headerTitle: "Enter mileage", title: "Mileage?", canCancel: true });
  await settle(400);
  // The field has to be measured where it comes to rest, not halfway through a movement.
  for (const movement of document.getAnimations()) movement.finish();
  await screen.viewport(width, height);
  const [field] = $("#notificationInput").all;
  field?.scrollIntoView({ block: "center" });
  const { x, y, height: fieldHeight } = field?.getBoundingClientRect() ?? new DOMRect();
  // Two points, 20 pixels in from the left: for a field 40 high they lie 4 and 36 below its top.
  // Whatever covers the field there is found in its place, and a point outside the window gives
  // null.
  const hit = [4, fieldHeight - 4].map((below) => document.elementFromPoint(x + 20, y + below));
  expect(hit).toEqual([field, field]);
});
