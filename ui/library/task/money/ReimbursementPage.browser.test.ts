/*
 * Opens the reimbursement page at one stop and reads the last block it draws, the total or the
 * message in its place, while first the deposits and then a new amount to collect come in.
 */
import { expect, test } from "vitest";
import { EoPacking } from "../../../../lib/library/lookupTables/EoPacking";
import { settle } from "../../../../lib/testing/memorySession";
import { $ } from "../../../helpers/elements";
import { driverAtStop } from "../../../testing/driverAtStop";
import { useFakeTime } from "../../../testing/openShell";

useFakeTime();

const paidBack = { PackageTransactions: { Items: [{ TransferIn: 2, PackingId: 1 }] } };

test("the driver sees who pays whom, as soon as the deposits are known", async () => {
  const driver = await driverAtStop();
  const { Packing } = driver.session;
  const reads = () =>
    $("#reimbursementContent > :last-child").all[0]?.textContent?.replace(/\s+/g, " ").trim();
  await driver.receive({ TaskId: 1, TaskTypeId: 2, CashOnDelivery: -5, ...paidBack });
  await driver.open(1, "reimbursement");
  // Without a deposit the pallets make no row, and an amount below 0 alone makes no order to show.
  expect(reads()).toBe("No amount needs to be deducted");

  Packing.Item.PackingList = [EoPacking.new({ Id: 1, Amount: 15, Name: "Pallet" })];
  Packing.OnChanged.triggerEvent(Packing.Item);
  await settle(10);
  // Two pallets taken back at 15 make -30, and with the -5 that is -35.
  expect(reads()).toBe("subtotal€ -35,00 Total to receive from deliveryman € 35,00");

  await driver.receive({ TaskId: 1, TaskTypeId: 2, CashOnDelivery: 1234.5, ...paidBack });
  await settle(1000);
  expect(reads()).toBe("subtotal€ 1.204,50 Total due to deliveryman € 1.204,50");
});
