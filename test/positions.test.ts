/*
 * Moves a simulated phone from latitude to latitude and compares the list that the server holds.
 * Two positions are recorded while the server is down and the phone dies before it returns, so
 * they must survive in the phone's storage. The exact list shows gaps, repeats and swaps alike.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../lib/testing/eventually";
import { useDriversPhone } from "./company/driversPhone";

const phone = useDriversPhone({
  // A remote-controlled browser would say nothing about where it is.
  args: ["--disable-blink-features=AutomationControlled"],
  permissions: ["geolocation"],
  geolocation: { latitude: 50, longitude: 4 },
});
const intervalSeconds = 2;

beforeEach(() => {
  phone.server.data.CompanySettings.assign({ PositionIntervalMdaInSeconds: intervalSeconds });
});

/** One position in each interval. */
async function drive(...latitudes: number[]) {
  for (const latitude of latitudes) {
    await phone.page.context().setGeolocation({ latitude, longitude: 4 });
    // The app must have noticed the new place before the interval is waited out, or the next
    // latitude could replace it unsent.
    await phone.page.waitForFunction((last) => m.Session.Location.LastPosition?.latitude === last, latitude);
    await phone.page.waitForTimeout(intervalSeconds * 1000);
  }
}

const received = () => phone.server.data.Positions.map(({ Lat }) => Lat);

test("a company hears where the vehicle was once and in order, also when the phone dies without a network", async () => {
  await phone.openApp();
  await phone.logIn();
  await phone.tasksShow();
  await eventually(() => expect(received()).toEqual([50]));
  await drive(51, 52);

  await phone.server.stop();
  await drive(53, 54);
  await phone.dies();
  await phone.openApp();
  await phone.tasksShow();
  await phone.page.waitForFunction(() => m.Session.Location.LastPosition);
  await phone.server.start();
  // The last 50 belongs to the new start, when the phone is at its configured latitude again.
  await vi.waitFor(() => expect(received()).toEqual([50, 51, 52, 53, 54, 50]), 60_000);
});
