import { EndedError } from "../base/KVOError";
import type { HasRides } from "../library/rides/HasRides";
import { RidesAskForMileageModeOption } from "../library/session/companySettings/options";
import { DriverOnTheRoad } from "./driverOnTheRoad";

interface Question {
  answer(kilometers: number): void;
  withdraw(): void;
}

/** The dialog in which the driver is asked for the odometer reading: one at a time, as on the screen. */
class OdometerDialog {
  /** How often he was asked. */
  asked = 0;
  #question?: Question;

  get isOpen(): boolean {
    return this.#question !== undefined;
  }

  /** For a session that starts: the dialog of the last one is gone. */
  readonly prepare = ({ Rides }: HasRides) => {
    this.#question = undefined;
    Rides.OnCancelCurrentRidesQuery.subscribeToEvent(null, () => this.#take()?.withdraw());
    Rides.OnQueryMilleage.subscribeToEvent(null, () => this.#ask());
  };

  answer(kilometers: number) {
    const question = this.#take();
    if (!question) throw new Error("Nobody asks for the odometer reading.");
    question.answer(kilometers);
  }

  #ask(): Promise<number> {
    this.#take()?.withdraw();
    this.asked += 1;
    return new Promise((answer, reject) => {
      this.#question = { answer, withdraw: () => reject(new EndedError("The dialog")) };
    });
  }

  #take(): Question | undefined {
    const question = this.#question;
    this.#question = undefined;
    return question;
  }
}

/** A driver on the road whose company wants to know the odometer reading of each start and end, or says when. */
export async function ridingDriver(RidesAskForMileageMode = RidesAskForMileageModeOption.Always) {
  const odometer = new OdometerDialog();
  const driver = new DriverOnTheRoad(
    ({ CompanySettings }) => CompanySettings.assign({ RidesAskForMileageMode }),
    odometer.prepare,
  );
  return { driver: await driver.startApp(), odometer };
}

export type RidingDriver = Awaited<ReturnType<typeof ridingDriver>>;
