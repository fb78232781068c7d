/** Electronic consignment notes are signed in an app of their own, with the company's account there. */
import { KVOError } from "../../../lib/base/KVOError";
import { whileSessionLasts } from "../../../lib/base/whileSessionLasts";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import { phone } from "../../../lib/platform/phone";
import { signingIntent } from "../../../lib/platform/signing";
import { settings } from "../../../lib/settings";
import type { DeviceController } from "./DeviceController";

type Signer = Pick<DeviceController, "Session" | "checkAndroidAppAvailability" | "answerFromInFront">;
type SigningApp = ReturnType<typeof signingIntent>;

/** Whether the company has an account and the phone the app. */
export async function canSign(device: Signer): Promise<boolean> {
  const { Started, SessionDataLoaded, CompanySettings } = device.Session;
  const { TransFollowUsername, TransFollowPassword, TransFollowUseTestEnv } = CompanySettings.Item;
  const hasAccount = ![TransFollowUsername, TransFollowPassword].some(isNullEmptyOrWhiteSpace);
  if (!Started || !SessionDataLoaded || !hasAccount || !phone("signingService")) return false;
  const { id, testId } = settings.signingApp;
  return device.checkAndroidAppAvailability(TransFollowUseTestEnv ? testId : id);
}

/** Logs in to the signing app, each time anew, and asks it for something. */
export async function askSigningApp(
  device: Signer,
  freightDocumentId: string,
  ask: (app: SigningApp) => Promise<string>,
): Promise<string> {
  if (isNullEmptyOrWhiteSpace(freightDocumentId)) {
    throw new KVOError("freightDocumentId should have a value");
  }
  const service = (await canSign(device)) && phone("signingService");
  if (!service) throw new KVOError("ZIZU not available for current user");
  const { TransFollowUsername, TransFollowPassword } = device.Session.CompanySettings.Item;
  const app = signingIntent(service);
  // The next driver must not find another one's document open.
  await whileSessionLasts(device.Session, app.login(TransFollowUsername, TransFollowPassword));
  return device.answerFromInFront(ask(app));
}

/** The app also answers when nothing was signed; only its wording tells. */
export function requireSuccess(answer: string): string {
  const isSigned =
    answer.includes("Het ondertekenen is geslaagd") ||
    answer.includes("Het ondertekenen door middel van Sign on Glass is geslaagd") ||
    answer.toLowerCase().includes(" successfull") ||
    answer.startsWith("Successfull");
  if (isSigned) return answer;
  throw new KVOError(`returned ZIZU result does NOT indicate a successfull signing: "${answer}".`);
}
