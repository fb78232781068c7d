import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SimulatedLocationService } from "../../platform/simulatedBackgroundGeolocation";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { EoStorePosition } from "../location/EoStorePosition";

const minute = 60_000;

// A day for each test: the throttles remember their last run.
let day = 0;
beforeEach(() => {
  day += 1;
  vi.useFakeTimers({ now: new Date(2027, 3, day, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** A trip of numbered positions, so that the company's can be compared with those of the vehicle. */
class Trip {
  readonly service = new SimulatedLocationService();
  readonly numbers: number[] = [];
  readonly driver: DriverOnTheRoad;

  constructor(...company: ConstructorParameters<typeof DriverOnTheRoad>) {
    this.driver = new DriverOnTheRoad(...company);
    this.driver.locationService = this.service;
  }

  async begin() {
    await this.driver.startApp();
    return this;
  }

  /** One position each minute. */
  async go(minutes: number) {
    for (let i = 0; i < minutes; i++) {
      this.numbers.push(this.numbers.length);
      this.service.moveTo(50 + this.numbers.length / 1000, 4, 20);
      await settle(minute);
    }
  }

  /** What the company has of a driver. */
  received(operatorId = 1) {
    return this.driver.company.Positions.filter(({ OpId }) => OpId === operatorId).map(
      ({ Lat = 0 }) => Math.round((Lat - 50) * 1000) - 1,
    );
  }
}

test("what was recorded while the app was closed reaches the company once and in order", async () => {
  const trip = await new Trip().begin();
  const { driver, service } = trip;
  await trip.go(5);
  driver.network.isOnline = false;
  driver.closeApp();
  await trip.go(60);
  await driver.startApp();
  expect(driver.session.IsRestoredSession).toBe(true);
  await trip.go(5);
  expect(trip.received()).toHaveLength(5);
  driver.network.isOnline = true;
  await trip.go(5);
  expect(trip.received()).toEqual(trip.numbers);
  expect([driver.store.rows(EoStorePosition), service.stored]).toEqual([[], []]);
});

test("each driver's positions go out in his name, also those that the service hands over after his logoff", async () => {
  const trip = new Trip(({ Operators }) => {
    const [first] = Operators;
    if (first) Operators.push({ ...first, LoginName: "second", OperatorId: 2, UserId: 2 });
  });
  const { driver, service } = await trip.begin();
  await trip.go(3);
  service.hangs = true;
  await trip.go(3);
  void driver.session.stop();
  await settle(minute);
  expect(driver.session.Started).toBe(false);
  service.hangs = false;
  await driver.logIn("second");
  await trip.go(5);
  expect(trip.received(1)).toEqual([0, 1, 2, 3, 4, 5]);
  expect(trip.received(2)).toEqual([6, 7, 8, 9, 10]);
});
