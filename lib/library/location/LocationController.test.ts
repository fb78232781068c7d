import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { EoStorePosition } from "./EoStorePosition";

const minute = 60_000;

// A day for each test: the throttles remember their last run.
let day = 0;
beforeEach(() => {
  day += 1;
  vi.useFakeTimers({ now: new Date(2027, 2, day, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A trip on which each position has a number, so that the company's can be compared with those of the vehicle. */
class Trip {
  driver!: DriverOnTheRoad;
  readonly numbers: number[] = [];

  async begin(...company: ConstructorParameters<typeof DriverOnTheRoad>) {
    this.driver = await new DriverOnTheRoad(...company).startApp();
    return this;
  }

  /** One position each minute. */
  async go(minutes: number) {
    for (let i = 0; i < minutes; i++) {
      this.numbers.push(this.numbers.length);
      this.driver.vehicle.moveTo(50 + this.numbers.length / 1000, 4, 20);
      await settle(minute);
    }
  }

  get received() {
    return this.driver.company.Positions.map(({ Lat = 0 }) => Math.round((Lat - 50) * 1000) - 1);
  }
}

test("after an hour offline, in which the app was killed, the company has each position once and in order", async () => {
  const trip = await new Trip().begin();
  const { driver } = trip;
  await trip.go(5);
  driver.network.isOnline = false;
  driver.network.cut();
  await trip.go(30);
  await driver.restartApp();
  await trip.go(30);
  expect(trip.received).toHaveLength(5);
  driver.network.isOnline = true;
  await trip.go(5);
  expect(trip.received).toEqual(trip.numbers);
  expect(driver.store.rows(EoStorePosition)).toEqual([]);
});
