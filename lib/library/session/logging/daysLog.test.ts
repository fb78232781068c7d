import { expect, test, vi } from "vitest";
import { settle } from "../../../testing/memorySession";
import { Photographer } from "../../../testing/photographer";
import { RidesAskForMileageModeOption } from "../companySettings/options";

const company = { RidesAskForMileageMode: RidesAskForMileageModeOption.Never };

test("support finds what a driver has done in the log, each thing once", async () => {
  vi.useFakeTimers();
  const log: string[] = [];
  const driver = await new Photographer(
    ({ CompanySettings }) => CompanySettings.assign(company),
    ({ LoggingTransportHandler: logger }) => {
      vi.spyOn(logger, "logTxt").mockImplementation((_, text) => void log.push(text));
      vi.spyOn(logger, "logObj").mockImplementation((_, entry) => void log.push(JSON.stringify(entry)));
    },
  ).startApp();
  const { Pictures, Rides, Traces, User } = driver.session;
  Rides.startup(1);
  await driver.begin(1);
  await Traces.setNewPreparedScanInfo({
    BarcodeScanned: "87110",
    SubTaskId: 1,
    GoodId: 1,
    TraceTypeId: 1,
    IsNewTrace: true,
  });
  await Traces.processPreparedScanInfo();
  await Pictures.deletePicture(await driver.photograph("damage"));
  driver.office.sendChatMessage(User.CurrentUserOperatorId, "Bridge closed");
  await settle(10_000);
  void Rides.stopRide();
  await settle(10_000);
  const entries = [
    '"startOfRideEvent"',
    "Adding scanned barcode: 87110",
    "Photo or document scan successful",
    "Successfully removed picture:",
    "Bridge closed",
    '"endOfRideEvent"',
  ];
  const found = log.flatMap((line) => entries.filter((entry) => line.includes(entry)));
  expect(found).toEqual(entries);
});
