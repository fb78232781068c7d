/*
 * Plays one working day of a driver while network, phone and server fail between his steps, and at
 * the end compares what the company has with the record kept on the driver's side. It is a single
 * test because each failure has to meet the state that earlier steps have left; moving a step
 * changes what is being tried.
 */
import { expect, test } from "vitest";
import { StorePodTaskState } from "../lib/library/tasks/records/EoQVStorePod";
import { useDriversDay } from "./company/driversDay";

const day = useDriversDay();

test("a driver's whole day is at his company as he did it, each thing once, whatever got in the way", async () => {
  const { barcodesOf, driver, network, office, phone, server } = day;

  await driver.logsIn();
  await driver.beginsShift();
  // Set up before he refuels, or the message could pass unnoticed; awaited afterwards, so that the
  // ride surely starts without a network.
  const isGone = network.goesAfter("RefuellingStop");
  await driver.refuels(212.4, 359.3, 100_180);
  await isGone;
  await driver.startsRide(100_200);

  const [firstBarcode = "", ...otherBarcodes] = barcodesOf(1);
  await driver.arrivesAt(1);
  await driver.scans(firstBarcode);
  // The network is still away, so the first scan has to survive on the phone alone.
  await phone.dies();
  await network.returns();
  await driver.scans(...otherBarcodes);
  await driver.delivers(7, 3);
  await driver.writesDown("Noor");
  await driver.finishes();

  await driver.arrivesAt(2);
  office.changes(2, { Instructions: "At the back" });
  await driver.readsThatStopChanged();
  await driver.finishes();

  await driver.arrivesAt(3);
  await driver.writesDown("Sam");
  await network.goes();
  await driver.getsSignature(2);
  await driver.finishes();
  await driver.writes("Traffic jam");
  office.writes("Where are you?");
  await network.returns();
  await driver.reads("Where are you?");

  await driver.arrivesAt(4);
  await server.restarts();
  await driver.finishes("Refused");
  await driver.takesBreak();

  await driver.arrivesAt(5);
  await driver.scans(...barcodesOf(5));
  // Here it is the completion of stop 5 after which the network goes.
  const isGoneAgain = network.goesAfter(`"TaskStateId":${StorePodTaskState.Completed}`);
  await driver.finishes();
  await isGoneAgain;
  await driver.arrivesAt(6);
  await phone.dies();
  await network.returns();
  await driver.endsRest();

  await driver.arrivesAt(7);
  await driver.takesPictures(2);
  await network.goes();
  await driver.finishes();
  await network.returns();

  // From now on 20 stands in for 9, so he goes there after stop 8.
  office.replaces(9, 20);
  await driver.arrivesAt(8);
  await driver.finishes();
  await driver.arrivesAt(20);
  await network.goes();
  await driver.finishes();
  // Stop 20 was finished without a network, which returns only after the ride has ended.
  await phone.dies();
  await driver.arrivesAt(10, 11);
  await driver.finishes();
  await driver.endsRide(100_400);
  await network.returns();
  await driver.endsShift();

  // Equality fails on a thing too many as it does on a missing one.
  expect(day.atCompany()).toEqual(driver.record);
}, 300_000);
