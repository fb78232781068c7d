/*
 * Drives the login page in a real browser, with its true layout and focus, and checks what a
 * driver sees and which session calls result. Each test opens a shell of its own, replaces or
 * watches methods of its session, and then taps, types or calls the page directly. Time is faked,
 * so timers advance only where a test says so. A mocked `start` has to set the session's state
 * before it triggers OnStarted, because the page chooses its panel from that state.
 */
import { expect, test, vi } from "vitest";
import { RememberPasswordOption } from "../../../lib/library/session/companySettings/options";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { $ } from "../../helpers/elements";
import { openShell, useFakeTime } from "../../testing/openShell";
import { typeByHand } from "../../testing/typing";
import "../../../pages/style/kvoui.css";

useFakeTime();

test("a second tap neither logs in again nor hits the button that has taken the place of the first", async () => {
  const shell = await openShell();
  const start = vi.spyOn(shell.Session, "start").mockImplementation(async () => {
    shell.Session.State = sessionIn("starting", { CompanyId: "any", InTutorialMode: true });
    shell.Session.OnStarted.triggerEvent();
  });
  const requestStop = vi.spyOn(shell.Session, "requestStop").mockReturnValue();
  shell.PageLogin.offerTutorial(true);
  // The element is kept, so both clicks go to the same button even if the page has put another
  // panel in its place.
  const [button] = $("#btnPerformLoginTutorialMode");
  button?.click();
  await vi.advanceTimersByTimeAsync(215);
  button?.click();
  await vi.advanceTimersByTimeAsync(1000);
  expect([start.mock.calls.length, requestStop.mock.calls.length]).toEqual([1, 0]);
});

test("a second tap on the button that gives up a login begins no other one", async () => {
  const shell = await openShell();
  // Without a mock implementation the spy still calls the real `start`.
  const start = vi.spyOn(shell.Session, "start");
  shell.PageLogin.offerTutorial(false);
  shell.PageLogin.form.fill("any", "jan", "trucking");
  shell.PageLogin.__OnLogin();
  await vi.advanceTimersByTimeAsync(1000);
  for (const area of $("#login, #loginContent")) for (const unseen of area.getAnimations()) unseen.finish();
  // Measured once, before the first tap: both taps go to the same spot on the screen, whatever
  // lies there by then.
  const { x = 0, y = 0 } = $("#btnPerformLogoff2").all[0]?.getBoundingClientRect() ?? {};
  const tap = async () => {
    (document.elementFromPoint(x + 20, y + 20) as HTMLElement).click();
    await vi.advanceTimersByTimeAsync(150);
  };
  await tap();
  // The button that starts a tutorial has now come up, so a second tap that got through could
  // begin another login. The one call counted below is that of `__OnLogin`.
  expect($("#btnPerformLoginTutorialMode").length).toBe(1);
  await tap();
  expect(start).toHaveBeenCalledTimes(1);
});

test.each(["the app still loads", "the last session still ends"])(
  "a driver can give up his login while %s",
  async (what) => {
    const shell = await openShell();
    const { Session, PageLogin } = shell;
    let goOn = () => {};
    // Stands for whatever the login waits for, and stays open until the test calls `goOn`.
    const ready = new Promise<void>((resolve) => {
      goOn = resolve;
    });
    const start = vi.spyOn(Session, "start").mockImplementation(async () => {
      await ready;
      Session.State = sessionIn("starting", { CompanyId: "any" });
      Session.OnStarted.triggerEvent();
    });
    const stop = vi.spyOn(Session, "stop").mockResolvedValue();
    const isLoading = what === "the app still loads";
    // Here the login hangs before `start`; in the other case it hangs inside it.
    if (isLoading) vi.spyOn(shell, "openPages").mockReturnValue(ready);
    PageLogin.login.startSession("any", "jan", "trucking");
    await vi.advanceTimersByTimeAsync(100);
    $("#btnPerformLogoff2").all[0]?.click();
    await vi.advanceTimersByTimeAsync(1000);
    expect($("#pnLogin").all.map((form) => form.checkVisibility())).toEqual([true]);
    goOn();
    await vi.advanceTimersByTimeAsync(1000);
    // Given up while the pages load, the login sees its aborted signal and never calls `start`.
    // Given up later, `start` can't be called back, so the session does start, and OnStarted then
    // stops it at once: one call of each.
    expect([start.mock.calls.length, stop.mock.calls.length]).toEqual(isLoading ? [0, 0] : [1, 1]);
  },
);

test("whoever tries again after a refusal finds no field marked from before, also when he typed nothing", async () => {
  const { PageLogin } = await openShell();
  PageLogin.offerTutorial(false);
  PageLogin.form.fill("any", "jan", "trucking");
  PageLogin.form.refuse("This company is unknown!", "edCompanyId");
  const marked = () => $("#pnLogin [aria-invalid=true]").all.map(({ id }) => id);
  expect(marked()).toEqual(["edCompanyId"]);
  // No key is pressed, so the handler that unmarks a field on keydown plays no part. `read` clears
  // the marks, and the page is redrawn before the login first waits, which is why the next line
  // needs no advance of time.
  PageLogin.__OnLogin();
  expect(marked()).toEqual([]);
});

test("what a password manager has filled in stays until the driver takes another company or name", async () => {
  (await openShell()).PageLogin.offerTutorial(false);
  const [company, ...others] = $("#edCompanyId, #edUsername, #edPassword").all as HTMLInputElement[];
  for (const field of others) {
    field.value = "filled in";
    // A plain Event has no inputType, which is how the form recognises a password manager and
    // leaves the other fields alone.
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }
  const seen: string[][] = [];
  // "any" goes into an empty field, so the form treats it as a beginning and keeps the rest. The
  // blur ends that; "where", typed behind the existing text, then counts as another company and
  // empties the name and the password.
  for (const typed of ["any", "{End}where"]) {
    company?.focus();
    await typeByHand(typed);
    company?.blur();
    seen.push([company, ...others].map((field) => field?.value ?? ""));
  }
  expect(seen).toEqual([
    ["any", "filled in", "filled in"],
    ["anywhere", "", ""],
  ]);
});

test("who opens the settings while his data are still loading, and closes them again, stays logged in", async () => {
  const shell = await openShell();
  const requestStop = vi.spyOn(shell.Session, "requestStop").mockReturnValue();
  shell.CurrentPage = "login";
  shell.Session.State = sessionIn("starting", { CompanyId: "any" });
  for (const page of ["index", "tasks"] as const) shell.CurrentPage = page;
  // The page has been entered again with a session whose data aren't loaded, which must not count
  // as a request to log off.
  expect([shell.CurrentPage, requestStop.mock.calls.length]).toEqual(["login", 0]);
});

test.each([
  [RememberPasswordOption.Remember, "trucking"],
  [RememberPasswordOption.Dont, ""],
])("who gives up his login leaves a password only where his company allows it: %s", async (rule, left) => {
  const { Session, PageLogin } = await openShell();
  vi.spyOn(Session, "start").mockImplementation(async (CompanyId, UserName, Password) => {
    Session.State = sessionIn("starting", { CompanyId, UserName, Password });
    // Has to be set before the stop, since the page reads the rule when OnStopping comes.
    Session.CompanySettings.Item.RememberPassword = rule;
    Session.OnStarted.triggerEvent();
  });
  PageLogin.offerTutorial(false);
  PageLogin.form.fill("any", "jan", "trucking");
  PageLogin.__OnLogin();
  await vi.advanceTimersByTimeAsync(1000);
  // Not awaited, because timers that it may depend on fire only when the next line advances the
  // time.
  void Session.stop();
  await vi.advanceTimersByTimeAsync(100);
  const [field] = $("#edPassword").all as HTMLInputElement[];
  // The rule decides about the field alone; the separately kept typed password has to be gone in
  // both cases.
  expect([field?.value, PageLogin.form.typedPassword.text]).toEqual([left, ""]);
});
