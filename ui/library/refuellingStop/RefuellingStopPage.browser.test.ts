/*
 * Fills in and sends the refuelling form as a driver would, and reads the result from the rows of
 * EoRefuellingStop, the page shown and the focus. Before each test a new driver gets two vehicles,
 * the first of them his own. Two delays of the page decide how long the tests settle: it sets the
 * focus 150 ms after it opens, and goes back 500 ms after the form is sent.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoRide } from "../../../lib/library/lookupTables/EoRide";
import { EoVehicle } from "../../../lib/library/lookupTables/EoVehicle";
import { EoRefuellingStop } from "../../../lib/library/refuellingStop/EoRefuellingStop";
import { settle } from "../../../lib/testing/memorySession";
import { $ } from "../../helpers/elements";
import { type DriverAtStop, driverAtStop } from "../../testing/driverAtStop";
import { useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

let driver: DriverAtStop;

useFakeTime();
beforeEach(async () => {
  driver = await driverAtStop();
  const vehicles = [
    EoVehicle.new({ Id: 1, Brand: "Northline", Model: "440", LicenceNumber: "AB-1" }),
    EoVehicle.new({ Id: 2, Brand: "", Model: "", LicenceNumber: "CD-2" }),
  ];
  driver.session.Vehicles.Item.Items = vehicles;
  driver.session.OperatorSettings.Item.VehicleId = 1;
});

/**
 * The inputs exist only while the form is rendered; before the page opens and after a logoff this
 * gives undefined, despite the cast.
 */
const field = (name: string) => $(`#refuellingStop${name}`).all[0] as HTMLInputElement;
const focused = () => document.activeElement?.id;

async function open() {
  await driver.tap(".btnGasStation");
}

function type(name: string, text: string) {
  // Setting the value fires no event, so the page wouldn't notice it. The event has to bubble
  // because the page listens on the element around the form.
  field(name).value = text;
  field(name).dispatchEvent(new Event("input", { bubbles: true }));
}

/**
 * A shorter list leaves the defaults for the rest: fillIn("0") still has an amount of 359. An
 * empty string is kept, and so empties its field.
 */
function fillIn(litres = "212", amount = "359", mileage = "248310") {
  type("Litres", litres);
  type("Amount", amount);
  type("MileageKms", mileage);
}

/** The finger comes down, and leaves the screen again. */
function touchSubmit() {
  const [button] = $(".btnRefuellingStopNext").all;
  // The page sends at this event already, and only for the primary pointer; the click after it
  // must not send a second time.
  button?.dispatchEvent(new PointerEvent("pointerdown", { isPrimary: true, bubbles: true }));
  button?.click();
  window.dispatchEvent(new KeyboardEvent("keydown"));
}

const registered = () =>
  driver.store
    .rows(EoRefuellingStop)
    .map(({ VehicleId, Litres, Amount, MileageKms, Notes }) => [
      VehicleId,
      Litres,
      Amount,
      MileageKms,
      Notes,
    ]);

// A dot followed by three digits groups thousands on the odometer, so "123.456" is 123456. With
// two different separators the last one is the decimal sign: "1.020,50" is 1020.5. A mileage loses
// its decimals, so 248310,5 becomes 248310.
test.each([
  [
    ["12", "45", "123.456"],
    [12, 45, 123456],
  ],
  [
    ["1’020,4", "1.020,50", "248 310,5"],
    [1020.4, 1020.5, 248310],
  ],
])("%j is read as on the receipt and on the odometer", async (typed, numbers) => {
  await open();
  fillIn(...typed);
  await driver.tap(".btnRefuellingStopNext");
  await settle(500);
  expect(registered()).toEqual([[1, ...numbers, ""]]);
});

test("what the driver has refuelled is on its way once, however often he taps, and he is back where he was", async () => {
  driver.shell.CurrentPage = "contacts";
  await open();
  fillIn("12,5", "45.30", "123456,7");
  // insertText writes into whatever has the focus. Having it in a typed field also keeps the page
  // from moving it to the litres.
  field("Notes").focus();
  document.execCommand("insertText", false, " Pump 4\nno receipt ");
  touchSubmit();
  touchSubmit();
  await settle(100);
  // 100 ms after sending, the form is empty but the timer for going back still runs, so the tap is
  // ignored and marks no fields as missing either.
  await driver.tap(".btnRefuellingStopNext");
  await settle(500);
  expect(registered()).toEqual([[1, 12.5, 45.3, 123456, "Pump 4\nno receipt"]]);
  expect(driver.shell.CurrentPage).toBe("contacts");
});

// Each case leaves exactly one field wrong. "1.020" is refused as an amount because it can mean
// 1.02 or 1020.
test.each([
  ["no litres", ["0"]],
  ["no amount", ["1", ""]],
  ["a mileage below one", ["1", "1", "0,9"]],
  ["words", ["full"]],
  ["an amount that can be two", ["1", "1.020"]],
])("%s can't be sent, and the driver sees where it is missing", async (_, typed) => {
  await open();
  fillIn(...typed);
  expect($(".btnRefuellingStopNext.disabled").length).toBe(1);
  // The button only looks disabled: it still reacts, as this is how the driver gets the missing
  // field marked.
  touchSubmit();
  // Longer than the 500 ms after which a sent form would have left the page.
  await settle(600);
  expect([registered(), driver.shell.CurrentPage]).toEqual([[], "refuellingStop"]);
  expect($(".field.error > input").length).toBe(1);
});

test("whoever is faster than the page writes where he has begun", async () => {
  driver.shell.CurrentPage = "refuellingStop";
  // Comes before the 150 ms are over, so the page must find a typed field in use and leave the
  // focus there.
  field("MileageKms").focus();
  await settle(600);
  expect(focused()).toBe("refuellingStopMileageKms");
});

test("the vehicle of the ride is chosen, else the driver's own, else he is asked for it first", async () => {
  const { Rides, RidesList, OperatorSettings } = driver.session;
  const seen: unknown[] = [];
  const look = async () => {
    // Leaving first makes the next opening a page change, and only then is the vehicle chosen
    // anew. Nothing has been typed, so no entries hold on to the old one.
    driver.shell.CurrentPage = "tasks";
    await open();
    seen.push([field("Vehicle").value, focused()]);
  };
  await look();
  // The ride knows its vehicle by licence number only: "CD-2" leads to the vehicle with Id 2.
  RidesList.Items.push(make(EoRide, { RideId: 7, VehicleName: "CD-2" }));
  vi.spyOn(Rides, "Started", "get").mockReturnValue(true);
  vi.spyOn(Rides, "currentRideId", "get").mockReturnValue(7);
  await look();
  // The ride still counts as started but is no longer found, so the driver's own vehicle is used.
  // -1 isn't in the list, which leaves the choice empty and puts the focus there.
  RidesList.Items.length = 0;
  OperatorSettings.Item.VehicleId = -1;
  await look();
  expect(seen).toEqual([
    ["1", "refuellingStopLitres"],
    ["2", "refuellingStopLitres"],
    ["", "refuellingStopVehicle"],
  ]);
});

test("whoever answers the office in the middle of the form finds his entries again, until he has sent them", async () => {
  const entries = () => ["Vehicle", "Litres", "Amount"].map((name) => field(name).value);
  const seen: string[][] = [];
  const lookAtChat = async () => {
    driver.shell.CurrentPage = "chat";
    await open();
    seen.push(entries());
  };
  await open();
  fillIn("12", "45", "");
  // No event is fired here: the page reads the vehicle from the field itself when it renders the
  // form again.
  field("Vehicle").value = "2";
  await lookAtChat();
  type("MileageKms", "248310");
  touchSubmit();
  await settle(600);
  await lookAtChat();
  // Something unsent has to be in the form, so that the logoff below is seen to empty it all the
  // same.
  type("Litres", "9");
  expect(seen).toEqual([
    ["2", "12", "45"],
    ["1", "", ""],
  ]);
  void driver.session.stop();
  await settle(5000);
  expect($("#refuellingStopContent input").length).toBe(0);
});

test("a logoff leaves a tap on the form that it has emptied without effect", async () => {
  await open();
  fillIn();
  const tap = vi.fn(() => driver.shell.PageRefuellingStop.__OnBtnNextClick());
  // By the time the tap comes, the page has removed its fields. toHaveReturned fails if the
  // handler throws on the missing inputs.
  driver.session.OnStopped.once(null, () => void setTimeout(tap, 50));
  void driver.session.stop();
  await settle(5000);
  expect(tap).toHaveReturned();
  expect(registered()).toEqual([]);
});

test("a new list of vehicles leaves the driver's entries alone", async () => {
  await open();
  fillIn();
  const { Vehicles } = driver.session;
  // Put first, so that the chosen vehicle moves to another position and must be selected again by
  // its Id.
  Vehicles.Items.unshift(EoVehicle.new({ Id: 3, Brand: "", Model: "", LicenceNumber: "AA-0" }));
  Vehicles.OnChanged.triggerEvent(Vehicles.Items);
  expect([field("Vehicle").value, field("Litres").value]).toEqual(["1", "212"]);
});

test("where hours are registered, refuelling ends the started stop, also while the driver looks at another one", async () => {
  const { ActivityEngine, ConsolidatedTasks } = driver.session;
  vi.spyOn(ActivityEngine, "Started", "get").mockReturnValue(true);
  const choose = vi.spyOn(ActivityEngine, "setManualChosenActivity").mockReturnValue();
  // Two addresses make two stops, so the city in the question tells which one would be left: the
  // started one in Leiden, not the one in Delft that is open.
  await driver.receive(
    { TaskId: 1, Address: { City: "Leiden", Street: "A" } },
    { TaskId: 2, Address: { City: "Delft", Street: "B" } },
  );
  await driver.open(1);
  await driver.start(1);
  await driver.open(2);
  await open();
  expect($("#notificationMessage").all[0]?.textContent).toContain("Leiden");
  await driver.refuse();
  expect([driver.shell.CurrentPage, ConsolidatedTasks.CurrentStarted?.TaskId]).toEqual(["taskDetails", 1]);
  await open();
  await driver.confirm();
  expect([driver.shell.CurrentPage, ConsolidatedTasks.CurrentStarted]).toEqual(["refuellingStop", null]);
  // He may choose another one meanwhile.
  for (const page of ["chat", "refuellingStop"] as const) driver.shell.CurrentPage = page;
  // 3 is refuellingActivityId. One call in all: neither the refusal nor coming back to the page
  // from the chat may choose the activity again.
  expect(choose.mock.calls).toEqual([[3, expect.any(Number)]]);
});
