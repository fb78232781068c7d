/*
 * Walks through the task list and the pages behind the menu as a driver does, checking layout,
 * keyboard use and scroll positions. The first test takes one ride from the filter to its start
 * and a reload, the second shows page after page in all languages, and the third compares scroll
 * positions before and after leaving a page.
 */
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages, textProblemsOf } from "./screenCheck";

const device = useDriversApp();

test("a driver finds his way through his day by touch and by keyboard, before and during a ride", async () => {
  const { page, server } = device;
  const [ride] = server.data.Tasks.Rides.Items;
  // Done before the login, so that the app gets the ride in this form. The note is what the dialog
  // shows after the ride has been started.
  Object.assign(ride ?? {}, {
    NameManual: "Morning round through Nordrhein-Westfalen",
    StartMomentPta: ride?.StartMomentAta,
    EndMomentPta: ride?.EndMomentAtd,
    AddressStartStreetOnly: "Quay Road",
    AddressStartNumber: "8",
    AddressStartCity: "Delft",
    MaterialName: "Trailer 7",
    Notes: "Mind the dog",
  });
  await device.logIn();
  await device.tasksShow();
  await page.locator("#liTask_1").waitFor();
  expect(await problemsOf(page, "tasks")).toEqual([]);

  await device.fill("inputTaskFilter", "zqg0000000000");
  await device.reads("No tasks matches this filter");
  expect(await textProblemsOf(page, "no-tasks")).toEqual([]);
  await page.tap("#tasksHeader .clear");

  await page.locator(".startRideButton").first().tap();
  await page.getByRole("button", { name: "Yes" }).tap();
  await device.reads("Mind the dog");
  await page.getByRole("button", { name: "OK", exact: true }).tap();
  // The class in the selector makes the tap wait until the list shows the ride as started.
  await page.locator("#liTask_1.rideStarted .tapbutton").tap();
  await page.locator("#taskDetails").waitFor();

  await page.reload();
  await device.tasksShow();
  // Enter goes to whatever has the focus, so the check in between must leave it on this button.
  await page.locator("#liTask_1 .tapbutton").focus();
  expect(await problemsOf(page, "ride")).toEqual([]);
  await page.keyboard.press("Enter");
  await page.locator("#taskDetails").waitFor();
});

test("what the menu leads to fits a narrow phone in every language", async () => {
  const { page } = device;
  await device.logIn();
  await page.locator("#liTask_1").waitFor();
  await page.evaluate(() => m.Session.Chat.sendNewChatMessage("The bridge is closed"));
  const problems: string[] = [];
  for (const name of ["tasks", "chat", "contacts", "stateinfo", "index"] as const) {
    await page.evaluate((next) => {
      m.CurrentPage = next;
    }, name);
    // Without this wait the texts of the page before could be measured.
    await page.locator(`#${name}.visible`).waitFor();
    problems.push(...(await textProblemsInAllLanguages(page, name)));
  }
  expect(problems).toEqual([]);
});

test("a driver sees the beginning of another stop, and of his list after a login; else a page is as he left it", async () => {
  const { page } = device;
  const place = (id: string) => page.locator(`#${id}`).evaluate((region) => region.scrollTop);
  const scroll = async (id: string) => {
    await page.locator(`#${id}`).evaluate((region) => region.scrollTo(0, 90));
    // A region scrolls no further than its content allows. If it were too short for 90, the later
    // comparisons would prove nothing; the small viewport makes room for it.
    expect(await place(id)).toBe(90);
  };
  const open = async (taskId: number) => {
    await page.tap(`#liTask_${taskId} .tapbutton`);
    await page.locator("#taskDetails.visible").waitFor();
    return place("taskInfoScroll");
  };
  const goBack = async () => {
    await page.tap(".btnPrevious");
    await device.tasksShow();
  };
  await page.setViewportSize({ width: 320, height: 440 });
  await device.logIn();
  expect(await open(1)).toBe(0);
  await scroll("taskInfoScroll");
  await goBack();
  // The same stop again keeps its 90, while stop 2 begins at 0 although it uses the same region.
  expect(await open(1)).toBe(90);
  await goBack();
  expect(await open(2)).toBe(0);
  await goBack();
  await scroll("tasksScroll");
  await device.askForLogoff();
  await device.formShows();
  await device.logIn();
  // The list has to be filled first, as an empty one would stand at 0 in any case.
  await page.locator(".startRideButton").first().waitFor();
  expect(await place("tasksScroll")).toBe(0);
});
