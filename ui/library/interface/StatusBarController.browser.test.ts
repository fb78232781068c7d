/*
 * Drives the whole shell on a simulated Android 11 phone with fake time, and looks at the header
 * icons and the permission bar as the page shows them. The tests change what the phone answers, or
 * raise a session or phone event, and then let enough time pass for the controller's timers and
 * its awaited permission checks. The office's chat and the session's permission request are
 * replaced, so that their calls can be counted.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { EoOperator } from "../../../lib/library/lookupTables/EoOperator";
import type { LocationPermissionStatus } from "../../../lib/platform/permissions";
import { androidPhone, answers, SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import { logIn, openShell, useFakeTime } from "../../testing/openShell";
import type { UILibrary } from "./UILibrary";

const request = vi.fn(answers(undefined));
const network = { type: "wifi" };
/**
 * The functions of the simulated phone read these at each call, so a test can grant or refuse a
 * permission while the shell runs.
 */
const allowed: { location: LocationPermissionStatus; overlay: boolean } = {
  location: "granted",
  overlay: false,
};
let phone: SimulatedPhone;
let shell: UILibrary;

useFakeTime();
beforeEach(async () => {
  phone = new SimulatedPhone({
    device: androidPhone("11"),
    network,
    locationAccess: {
      statuses: async (names) => Object.fromEntries(names.map((name) => [name, allowed.location])),
      requestAlways: answers(undefined),
      openAppSettings: answers(undefined),
    },
    overlayPermission: { isGranted: async () => allowed.overlay, request },
  });
  shell = await openShell();
});

afterEach(() => {
  phone.remove();
});

async function passHalfAnHour() {
  vi.advanceTimersByTime(30 * 60_000);
  // The first step only fires the check. Its answers come through promises, so the bar and the
  // message need this asynchronous step as well.
  await vi.advanceTimersByTimeAsync(1);
}

const isBarShown = () => $("#needPermissionBar.visible").length === 1;

test("a missing permission shows until it is granted; every half an hour the office hears of it", async () => {
  const { Session } = shell;
  const { Operators, OperatorSettings } = Session;
  const tellOffice = vi.spyOn(Session.Chat, "sendNewChatMessage").mockReturnValue();
  // The bar's handler has to catch this refusal itself; otherwise it would surface as an unhandled
  // rejection.
  const askSession = vi.spyOn(Session, "requestRequiredPermissions").mockRejectedValue("refused");
  await passHalfAnHour();
  expect([isBarShown(), tellOffice.mock.calls]).toEqual([false, []]);
  logIn(shell);
  // It is his first login: the office says only now that his hours are registered.
  const isShownAfter = async (news: () => void) => {
    news();
    // News schedules the check 1 ms later, and the check itself is asynchronous.
    await vi.advanceTimersByTimeAsync(10);
    return isBarShown();
  };
  const registerHours = (isOn: boolean) => () => {
    OperatorSettings.Item.ActivitiesEnabled = isOn;
    const change = ["ActivitiesEnabled", !isOn, isOn] as const;
    OperatorSettings.OnOperatorSettingChanged.triggerEvent(OperatorSettings.Item, ...change);
  };
  const listDrivers = () => {
    Operators.Items.push(new EoOperator());
    Operators.OnChanged.triggerEvent(Operators.Items);
  };
  const shown = [];
  // Registered hours alone don't show the bar: the list of drivers has to arrive too. After that
  // the bar follows the setting, off and on again.
  for (const news of [registerHours(true), listDrivers, registerHours(false), registerHours(true)]) {
    shown.push(await isShownAfter(news));
  }
  expect(shown).toEqual([false, true, false, true]);
  await passHalfAnHour();
  // No page tells more in this build.
  expect(tellOffice.mock.calls).toEqual([
    ["Systeembericht: deze chauffeur rijdt met ongeldige instellingen."],
  ]);

  const explain = vi.spyOn(shell.Notifications, "showNotification");
  $("#needPermissionBar .button").all[0]?.click();
  await vi.advanceTimersByTimeAsync(500);
  expect(explain.mock.calls[0]?.[0]?.headerTitle).toBe("Extra permission needed");
  // The phone may be asked only after the driver has answered the explanation, for which the
  // handler waits.
  expect(request).not.toHaveBeenCalled();
  $("#btnNotification2").all[0]?.click();
  await vi.advanceTimersByTimeAsync(500);
  expect([request.mock.calls.length, askSession.mock.calls]).toEqual([1, [[["WRITE_EXTERNAL_STORAGE"]]]]);

  const comeBack = async () => {
    // A resume counts only after a pause, so both are raised.
    for (const event of ["pause", "resume"] as const) phone.raise(event);
    await vi.advanceTimersByTimeAsync(1);
  };
  // The missing permission changes sides: drawing over other apps is granted now, and the refused
  // location alone must keep the bar up.
  Object.assign(allowed, { location: "denied", overlay: true });
  await comeBack();
  expect(isBarShown()).toBe(true);
  allowed.location = "granted";
  await comeBack();
  expect(isBarShown()).toBe(false);
});

test("the icons follow the connection", () => {
  const { Quorva, CompanySettings } = shell.Session;
  // The lock stays hidden unless both are true.
  for (const name of ["IsAuthenticated", "UsingTLS"] as const)
    vi.spyOn(Quorva, name, "get").mockReturnValue(true);
  // Looked up once, before the first refresh: on 3G the icon loses the class by which it is found
  // here.
  const [icon] = $(".connectionInfo .fa-wifi");
  const [lock] = $(".tlsLock");
  const states = ["3g", "wifi"].map((type, i) => {
    network.type = type;
    // TLS that the company didn't set colours the lock in the first round; in the second it is
    // expected and the lock turns transparent. Each round lasts one refresh of 500 ms.
    CompanySettings.Item.UseTLSAuthentication = i > 0;
    vi.advanceTimersByTime(500);
    return [icon?.className, icon?.textContent, lock?.className, lock?.style.color];
  });
  expect(states).toEqual([
    ["fas fa-square visible", "3G", "fal fa-lock visible", "lawngreen"],
    ["fal fa-wifi visible", "", "fal fa-lock visible", "transparent"],
  ]);
});
