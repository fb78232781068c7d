import { onTestFinished } from "vitest";
import { SimulatedLocationService } from "./simulatedBackgroundGeolocation";
import { androidPhone, SimulatedPhone } from "./simulatedPhone";

/** An Android phone until the test ends. Its location service outlives the app, and so a session is taken up again. */
export function phoneWithLocationService(service = new SimulatedLocationService()): SimulatedLocationService {
  const phone = new SimulatedPhone({ device: androidPhone() });
  phone.becomeReady();
  service.install();
  onTestFinished(() => {
    service.remove();
    phone.remove();
  });
  return service;
}
