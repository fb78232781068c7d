import { onTestFinished } from "vitest";
import { SimulatedLocationService } from "./simulatedBackgroundGeolocation";
import { SimulatedVehicle } from "./simulatedGeolocation";
import { androidPhone, SimulatedPhone } from "./simulatedPhone";

/**
 * An Android phone until the test ends. Its location service outlives the app, and so a session is taken up again. Where
 * that fails, its web view tells where the vehicle is.
 */
export function phoneWithLocationService(
  service = new SimulatedLocationService(),
  geolocation = new SimulatedVehicle(),
): SimulatedLocationService {
  const phone = new SimulatedPhone({ device: androidPhone(), geolocation });
  phone.becomeReady();
  service.install();
  onTestFinished(() => {
    service.remove();
    phone.remove();
  });
  return service;
}
