import { afterEach, beforeEach, onTestFinished, vi } from "vitest";
import { setKvoUILib } from "../../lib/base/kvouiProxy";
import { replaceTransport } from "../../lib/helpers/ajax";
import { cancelTimers } from "../../lib/helpers/timers";
import { kvoLibConstructor } from "../../lib/library/kvoLibConstructor";
import type { SessionController } from "../../lib/library/session/SessionController";
import { type Login, SessionState } from "../../lib/library/session/SessionState";
import type { PhoneFunctions } from "../../lib/platform/PhoneFunctions";
import { type MemoryStore, silentNetwork } from "../../lib/testing/memorySession";
import { sessionIn } from "../../lib/testing/sessionIn";
import { androidPhone, SimulatedPhone } from "../../lib/testing/simulatedPhone";
import { workingDriver } from "../../lib/testing/workingDriver";
import { type Host, hosts, renderHost } from "../../pages/hosts";
import template from "../../pages/template.html?raw";
import { kvoUILib, type Shell, setShell } from "../kvoUILib";
import { UILibrary } from "../library/interface/UILibrary";

const files = import.meta.glob<string>("../../pages/sections/*.html", {
  query: "?raw",
  import: "default",
  eager: true,
});
const sections = new Map(
  Object.entries(files).map(([path, markup]) => [path.replace(/.*\/|\.html$/g, ""), markup]),
);

/** Puts the frame and the sections of all pages into the test's document, as a host page has them. */
function showFrame() {
  const [host] = hosts as [Host];
  const markup = renderHost(template, host, sections);
  document.body.innerHTML = new DOMParser().parseFromString(markup, "text/html").body.innerHTML;
  // Whether the browser plays sounds and opens its window for files depends on who has tapped before.
  vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  document.querySelector("#photoUploadInput")?.addEventListener("click", (tap) => tap.preventDefault());
}

/**
 * The started shell on the whole frame. Its session is the real one but never starts: the test plays it, with
 * `logIn`, `logOut` and the session's events.
 */
export async function openShell(isRestored = false): Promise<Shell> {
  replaceTransport(silentNetwork);
  const session = kvoLibConstructor("shell");
  Object.assign(session, { Initialized: true, disableLoggingController: true });
  vi.spyOn(session.User, "setUserSetting").mockResolvedValue();
  return openShellOf(session, isRestored);
}

/** The started shell in front of a session that is there already. */
async function openShellOf(session: SessionController, isRestored = false): Promise<Shell> {
  showFrame();
  vi.spyOn(session, "initialize").mockResolvedValue(isRestored);
  const shell = new UILibrary(session);
  setShell(shell);
  setKvoUILib(shell);
  await shell.initialize();
  return kvoUILib;
}

/** A driver at work who has the whole interface before him. Needs `useFakeTime`. */
export async function openAtWork(store?: MemoryStore) {
  const driver = await workingDriver(store, openShellOf);
  return { ...driver, shell: kvoUILib };
}

/** The started shell on a phone with these functions, an Android one unless they say otherwise. Needs `useFakeTime`. */
export async function openOnPhone(functions: PhoneFunctions) {
  const phone = new SimulatedPhone({ device: androidPhone(), ...functions });
  onTestFinished(() => phone.remove());
  const shell = await openShell();
  await vi.advanceTimersByTimeAsync(100);
  return { phone, shell };
}

/** In all tests of a file time passes only when they say so, and the console stays quiet. */
export function useFakeTime() {
  beforeEach(() => {
    // Far from midnight, whenever the tests run.
    const now = new Date().setHours(12, 0);
    vi.useFakeTimers({ now, toFake: ["setTimeout", "clearTimeout", "Date"] });
    vi.spyOn(Event.prototype, "timeStamp", "get").mockImplementation(() => Date.now());
    for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue();
  });
  afterEach(() => {
    cancelTimers("");
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
}

export function logIn({ Session }: UILibrary, login: Partial<Login> = {}) {
  Session.State = sessionIn("working", login);
  Session.OnSessionDataLoaded.triggerEvent();
}

export function logOut({ Session }: UILibrary) {
  Session.State = new SessionState();
  Session.OnStopped.triggerEvent();
}
