/*
 * Leaves the app for another page, goes back in the history, and checks that the app starts anew
 * only after it has seen its work stored.
 */
import { expect, inject, onTestFinished, test } from "vitest";
import { WebKitWindow } from "./WebKitWindow";

test("a page to which the driver comes back starts again as the only window, once all that he entered is stored", async () => {
  const phone = await WebKitWindow.open(`${inject("address")}index.html`);
  onTestFinished(phone.close);
  await phone.until(() => m.Session.Initialized);
  await phone.run(() => {
    // The first reading says that there is unstored work, the second that there is none: the
    // number goes from 1 to 0 to -1. Below zero thus means that the app has asked again.
    let unstored = 1;
    Object.defineProperty(m.Session, "hasUnstoredWork", { get: () => unstored-- > 0 });
    // Listens for `pagehide` only once the page is shown again, so that leaving for robots.txt
    // records nothing.
    addEventListener("pageshow", () => {
      addEventListener("pagehide", () => sessionStorage.setItem("wasStored", String(unstored < 0)));
    });
    location.assign("robots.txt");
  });
  await phone.until(() => location.pathname.endsWith("robots.txt"));
  await phone.run(() => history.back());

  expect(await phone.until(() => m.Session.Initialized && sessionStorage.getItem("wasStored"))).toBe("true");
});
