import { onTestFinished, vi } from "vitest";
import { replaceTransport } from "../helpers/ajax";
import { network as realNetwork } from "../helpers/ajax/network";
import { cancelTimers } from "../helpers/timers";
import type { SessionController } from "../library/session/SessionController";
import type { DeviceFacts } from "../platform/device";
import { setSimulatedZQState } from "../selftest/backEnd/simulateZQRequest";
import { ZQDataSet } from "../selftest/backEnd/ZQDataSet";
import { ZQStateController } from "../selftest/backEnd/ZQStateController";
import { settings } from "../settings";
import { phoneWithLocationService } from "./androidPhone";
import { BadNetwork } from "./badNetwork";
import { MemoryStore, memorySession, settle, silentNetwork } from "./memorySession";
import type { SimulatedLocationService } from "./simulatedBackgroundGeolocation";
import { SimulatedVehicle } from "./simulatedGeolocation";
import { iPhone, SimulatedPhone } from "./simulatedPhone";
import { SimulatedPushMessaging } from "./simulatedPushMessaging";

const { companyId, userName, password } = settings.testDriver;
const company = { DefaultEndPoint: ["office", 5263] as const, CompanyId: companyId };

/**
 * A driver in his vehicle, whose app talks to the virtual company on a moving clock. The test moves the vehicle,
 * disturbs the network and kills the app:
 *
 *     const driver = await new DriverOnTheRoad().startApp();
 *     driver.vehicle.moveTo(52.1, 4.3, 20);
 *     driver.network.isOnline = false;
 *     await driver.restartApp();
 *     expect(driver.company.Positions).toHaveLength(1);
 */
export class DriverOnTheRoad {
  /** What the company has, and what it gets. */
  readonly company: ZQDataSet;
  readonly office: ZQStateController;
  readonly network = new BadNetwork();
  vehicle!: SimulatedVehicle;
  readonly pushMessaging = new SimulatedPushMessaging();
  /** Of an Android phone: set it before the app starts, and the positions come from there. */
  locationService?: SimulatedLocationService;
  /** What he has otherwise. */
  protected readonly device: DeviceFacts = iPhone();
  session!: SessionController;
  store = new MemoryStore();

  /** `prepare` runs before the app starts, each time. */
  constructor(
    changeCompany?: (data: ZQDataSet) => void,
    private readonly prepare?: (session: SessionController) => void,
  ) {
    this.company = new ZQDataSet(company, {}, changeCompany);
    this.office = new ZQStateController(company, this.company);
    setSimulatedZQState(this.office);
    vi.stubGlobal("WebSocket", class {});
    onTestFinished(() => {
      cancelTimers("");
      setSimulatedZQState(null);
      replaceTransport(realNetwork);
      vi.unstubAllGlobals();
    });
  }

  async startApp(name = userName): Promise<this> {
    // What an old page still has to do at once must begin nothing in the new one.
    await settle(1);
    this.vehicle = new SimulatedVehicle();
    if (this.locationService) phoneWithLocationService(this.locationService, this.vehicle);
    else this.#takePhone();
    let session: SessionController | undefined;
    void memorySession(this.store, this.prepare).then((started) => {
      session = started;
    });
    while (!session) await settle(100);
    this.session = session;
    replaceTransport(this.network.ajax);
    if (!this.session.Started) await this.logIn(name);
    return this;
  }

  #takePhone() {
    const { device, vehicle: geolocation, pushMessaging } = this;
    const phone = new SimulatedPhone({ device, geolocation, pushMessaging });
    onTestFinished(() => phone.remove());
  }

  async logIn(name = userName) {
    void this.session.start(companyId, name, password);
    await settle(10_000);
  }

  /** Without notice: only what the device has by now is left. */
  closeApp() {
    cancelTimers("");
    this.network.forgetApp();
    // What it still does after its end reaches nobody.
    replaceTransport(silentNetwork);
    this.locationService?.loseApp();
    this.pushMessaging.loseApp();
    this.store = this.store.copy();
  }

  async restartApp(): Promise<void> {
    this.closeApp();
    await this.startApp();
  }
}
