/*
 * Plays one shift from login to break and compares the activities that reach the company's server.
 * Operators are set up in the server's data before the login, and the questions then come in a
 * fixed order, each answered by choose or enter, which also confirm the answer.
 */
import { expect, test } from "vitest";
import { eventually } from "../lib/testing/eventually";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();

test("a driver begins his shift with a colleague and takes a break, and his company hears of it", async () => {
  const { Operators } = device.server.data;
  const [driver] = Operators;
  if (!driver) throw new Error("The company has no driver");
  const colleague = { LoginName: "mia", Name: "Mia", Password: "road", OperatorId: 2, UserId: 2 };
  // The colleague's fields come last and replace the driver's; the other way round there would be
  // two operators with the same name and id.
  Operators.push({ ...driver, ...colleague });
  for (const operator of Operators) operator.ActivitiesEnabled = true;
  const choose = async (text: string) => {
    await device.page.locator(".entryRow").getByText(text, { exact: true }).tap();
    await device.tap("btnNotification2");
  };
  const enter = async (password: string) => {
    await device.fill("notificationInput", password);
    await device.tap("btnNotification2");
  };

  await device.logIn();
  await choose("Mia");
  await enter("raod");
  await device.reads("The entered password was incorrect!");
  await device.tap("btnNotification2");
  // After a wrong password the question starts again at the choice of the colleague.
  await choose("Mia");
  await enter("road");
  await choose("Start new shift");
  await device.reads("What are you about to do?");
  expect(await problemsOf(device.page, "activities")).toEqual([]);
  await choose("Waiting");
  await device.page.locator("#primaryButtons .btnSelectActivity").tap();
  await device.reads("Now: Waiting");
  await choose("Break");

  await device.page.locator("#primaryButtons").getByText("Break").waitFor();
  expect(await textProblemsInAllLanguages(device.page, "activity")).toEqual([]);

  const received = () =>
    device.server.data.ActivityChanges.map(({ ActivityId, OperatorIdSecond }) => [
      ActivityId,
      OperatorIdSecond,
    ]);
  // Changes arrive some time after the screen shows them, so the comparison is repeated. The
  // second number of each pair is Mia's OperatorId, and the pairs stand in the order of his
  // choices.
  await eventually(() =>
    expect(received()).toEqual([
      [4, 2],
      [8, 2],
    ]),
  );
});
