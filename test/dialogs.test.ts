/*
 * Tries the app's dialogs by touch, by keyboard and with two quick taps on one spot, and also
 * while the app is still starting. All tests but that last one begin with openApp, which needs no
 * login. askForDetails requests four dialogs at once and gathers their answers in the page's
 * title, where the touch and keyboard tests read the whole sequence. The tests with two taps first
 * let the target come to rest with a trial action, then call keepUnseen and tapTwice.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { eventually } from "../lib/testing/eventually";
import { useChromium } from "./chromium";
import { keepUnseen } from "./guards";
import { problemsOf } from "./screenCheck";

const browser = useChromium();

async function openApp() {
  const { page } = await browser.open("index");
  await page.locator("#pnLogin").waitFor();
  // The login form is waited for first, so that the app is up when its pages are opened.
  await page.evaluate(() => m.openPages());
  return { page, dialog: page.locator("#notification") };
}

/** Asks for a stop's details one after another; the answers gather in the page's title. */
const askForDetails = (page: Page) =>
  page.evaluate(() => {
    const { Notifications } = m;
    const note = (answer: unknown) => {
      // Each answer is put behind a space; the browser strips the leading one when the title is
      // read, so \"yes\" comes first without a gap.
      document.title += ` ${answer}`;
    };
    document.title = "";
    // None of the four requests waits for the one before. The dialogs still have to come up one at
    // a time and in this order.
    Notifications.askForConfirmation({ title: "Damaged?" }).confirmed(() => note("yes"));
    Notifications.showInputQuery({ title: "Pallets", inputType: "number" }).success(note);
    Notifications.showInputQuery({ title: "Delivered on", inputType: "date" }).success(note);
    Notifications.showSelectList({
      title: "Received by",
      collection: ["Reception", "Warehouse", "Neighbour"].map((name) => ({ name })),
      columnPropertyNames: ["name"],
    }).selected((place) => note(place?.name));
  });

test("a row of dialogs is answered by touch", async () => {
  const { page, dialog } = await openApp();
  await askForDetails(page);
  await dialog.getByRole("button", { name: "Yes" }).tap();
  await dialog.getByRole("textbox", { name: "Pallets" }).tap();
  await page.keyboard.type("12");
  await dialog.getByRole("button", { name: "OK" }).tap();
  await dialog.getByRole("textbox", { name: "Delivered on" }).tap();
  // Day, month and year are typed without separators, and 31122024 has to arrive as 2024-12-31.
  await page.keyboard.type("31122024");
  await dialog.getByRole("button", { name: "OK" }).tap();
  // A tap in the list only selects. The second choice replaces the first, and OK then answers with
  // Warehouse alone.
  await dialog.getByText("Neighbour").tap();
  await dialog.getByText("Warehouse").tap();
  await dialog.getByRole("button", { name: "OK" }).tap();
  await dialog.waitFor({ state: "hidden" });
  expect(await page.title()).toBe("yes 12 2024-12-31 Warehouse");
});

/** Twice on the same place; the second tap comes when the page has answered the first, or sooner. */
async function tapTwice(page: Page, x: number, y: number, inBetween?: () => Promise<unknown>) {
  // This tap isn't awaited, so that the second can be sent while the page is still dealing with
  // it.
  const first = page.touchscreen.tap(x, y);
  // With a condition given, the second tap waits for both the first tap and that condition.
  if (inBetween) await Promise.all([first, inBetween()]);
  await Promise.all([first, page.touchscreen.tap(x, y)]);
}

// Each row gives the wording for the title, the milliseconds for which the page is blocked, and
// whether the second tap waits until the next dialog is up.
test.each([
  ["at once", 0, false],
  ["while the page is busy", 200, false],
  ["once the dialog has come up", 0, true],
])("a second tap on the same place, %s, answers no dialog that nobody has seen", async (_, busy, isUp) => {
  const { page, dialog } = await openApp();
  await page.evaluate(() => {
    // Both dialogs have a Yes button, so a second tap that counted would agree to deleting the
    // picture.
    for (const title of ["Damaged?", "Delete the picture?"]) m.Notifications.askForConfirmation({ title });
  });
  const yes = dialog.getByRole("button", { name: "Yes" });
  // The trial waits until the button is visible, still and able to take a click, but doesn't
  // click. Measured sooner, its place could still change.
  await yes.click({ trial: true });
  const { x = 0, y = 0 } = (await yes.boundingBox()) ?? {};
  await keepUnseen(page);
  // The loop blocks the page's only thread. It isn't awaited here, because the taps have to arrive
  // while it runs; with 0 it ends at once.
  const isBusy = page.evaluate((ms) => {
    for (const end = Date.now() + ms; Date.now() < end; );
  }, busy);
  const next = dialog.getByText("Delete the picture?");
  const comesUp = async () => {
    await next.waitFor();
    // Until then the button takes no other tap anyway.
    await dialog.locator(".button:not(.onActive)", { hasText: "Yes" }).waitFor();
  };
  // The offset moves the tap from the button's corner to its inside.
  await tapTwice(page, x + 20, y + 20, isUp ? comesUp : undefined);
  await isBusy;
  // The second question shows that the first tap was taken, and its being still there shows that
  // the second wasn't.
  await next.waitFor();
  expect(await dialog.isVisible()).toBe(true);
});

test("a second tap on the same place hits nothing on the page that the first has opened", async () => {
  const { page } = await openApp();
  await page.evaluate(() => {
    // A button over the whole page leads from login to index, and another from index to stateinfo.
    // If the second tap reached the button on the new page, the test would end on stateinfo
    // instead of index.
    const next = { login: "index", index: "stateinfo" } as const;
    for (const [from, to] of Object.entries(next)) {
      const button = document.createElement("button");
      Object.assign(button, { className: "button", style: "position: absolute; inset: 0; z-index: 1" });
      button.addEventListener("vtap", () => Object.assign(m, { CurrentPage: to }));
      document.getElementById(from)?.append(button);
    }
  });
  // The login page itself has only just come up.
  await page.locator("#login > .button").last().tap({ trial: true });
  await keepUnseen(page);
  await tapTwice(page, 200, 300, () => page.locator("#index.visible").waitFor());
  expect(await page.locator(".ui-page.visible").getAttribute("id")).toBe("index");
});

test("a second tap on the button of the menu doesn't close what the first has opened", async () => {
  const { page } = await openApp();
  const button = page.locator(".btnSettings");
  await button.tap({ trial: true });
  const { x = 0, y = 0 } = (await button.boundingBox()) ?? {};
  await keepUnseen(page);
  // The second tap is held back until the menu's page is up and the button is ready again, the
  // moment at which it could close the page.
  await tapTwice(page, x + 20, y + 20, async () => {
    await page.locator("#index.visible").waitFor();
    // Until then the button takes no other tap anyway.
    await page.locator(".btnSettings:not(.onActive)").waitFor();
  });
  expect(await page.locator(".ui-page.visible").getAttribute("id")).toBe("index");
});

test("while the app starts a dialog can be answered, and nothing else reacts", async () => {
  // A bare EventTarget accepts listeners but never reports success or an error, so whatever waits
  // for the database keeps waiting.
  const { page } = await browser.open("index", (page) =>
    // The device's store never answers.
    page.addInitScript(() => Object.assign(IDBFactory.prototype, { open: () => new EventTarget() })),
  );
  // The global m doesn't exist until the app's script has run, hence the optional access.
  await page.waitForFunction(() => globalThis.m?.Initialized);
  await page.tap(".btnSettings");
  await page.evaluate(() => m.Notifications.askForConfirmation({ title: "Damaged?" }));
  await page.getByRole("button", { name: "Yes" }).tap();
  await page.locator("#notification").waitFor({ state: "hidden" });
  // The tap on the menu button came before the dialog, so a page that is visible now would have
  // been opened by it.
  expect(await page.locator(".ui-page.visible").count()).toBe(0);
});

test("a row of dialogs is answered by keyboard, and the Enter of a scanner answers none", async () => {
  const { page, dialog } = await openApp();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await askForDetails(page);
  await dialog.getByText("Damaged?").waitFor();
  // The first three keys act like a scan of the barcode 12, whose Enter must leave the question
  // open. Only then do two Tabs lead to the Yes button, which the last Enter presses.
  await press("1", "2", "Enter", "Tab", "Tab", "Enter");
  await dialog.getByRole("textbox", { name: "Pallets" }).waitFor();
  await press("4", "Enter");
  await dialog.getByRole("textbox", { name: "Delivered on" }).waitFor();
  // Day 5, month 6 and year 24 are typed, two Backspaces take the 24 back, and 2024 replaces it.
  // The result is 2024-06-05.
  await press(..."5624", "Backspace", "Backspace", ..."2024", "Enter");
  await dialog.getByText("Received by").waitFor();
  // Space selects the first entry, ArrowDown moves on to Warehouse, and two more Tabs reach the OK
  // button.
  await press("Tab", "Space", "ArrowDown", "Tab", "Tab");
  // This button has just been pressed for the date.
  await dialog.locator(".button:not(.onActive)", { hasText: "OK" }).waitFor();
  await press("Enter");
  await dialog.waitFor({ state: "hidden" });
  expect(await page.title()).toBe("yes 4 2024-06-05 Warehouse");
});

test("a long list is good to read and to touch", async () => {
  const { page, dialog } = await openApp();
  await page.evaluate(() => {
    const collection = Array.from({ length: 20 }, (_, i) => ({ icon: "fas fa-truck", name: `Vehicle ${i}` }));
    m.Notifications.showSelectList({
      headerTitle: "Fahrzeugwechsel",
      title: "Welches Sattelkraftfahrzeug nehmen Sie?",
      collection,
      columnPropertyNames: ["class:icon", "name"],
      cancelCaption: "Später entscheiden",
      canClose: true,
    });
  });
  // The exact match is needed because Vehicle 10 to Vehicle 19 contain the same text.
  await dialog.getByText("Vehicle 1", { exact: true }).tap();
  expect(await problemsOf(page, "dialog")).toEqual([]);
});

test("a picture comes from the device's own chooser, which opens by itself", async () => {
  const { page, dialog } = await openApp();
  await page.evaluate(() => {
    // The store of pictures, as far as this dialog needs it.
    const addPicture = async (_type: number, content: Blob) => {
      // The content goes into the browser's private file system under a.jpg, so that the path
      // returned below leads to a real file.
      const folder = await navigator.storage.getDirectory();
      const file = await (await folder.getFileHandle("a.jpg", { create: true })).createWritable();
      await file.write(content);
      await file.close();
      // The final answer is expected to be this name without its -4, and not the name of the file
      // that was chosen.
      return { FileName: "ZQT12-20240101120001-4.jpg", FullPath: "/a.jpg" };
    };
    Object.assign(m.Session.Pictures, { addPicture });
  });
  // The wait begins before the dialog is asked for, because the chooser opens without a tap and
  // its event would be missed afterwards.
  const chooser = page.waitForEvent("filechooser");
  await page.evaluate(() => {
    const note = (name?: string) => {
      document.title = name ?? "";
    };
    m.Notifications.showImagePicker({ headerTitle: "Damage", title: "Show the damage" }).success(note);
  });
  // A screenshot supplies a genuine JPEG, which the dialog can show as an image.
  const buffer = await page.screenshot({ type: "jpeg" });
  const name = "IMG_20240131_134501_0123456789_damage.jpg";
  await (await chooser).setFiles({ name, mimeType: "image/jpeg", buffer });
  await dialog.locator("img[src^='data:image']").waitFor();
  expect(await problemsOf(page, "picture")).toEqual([]);
  await dialog.getByRole("button", { name: "OK" }).tap();
  await dialog.waitFor({ state: "hidden" });
  // Whoever asked hears the answer a moment after the dialog has gone.
  await eventually(async () => expect(await page.title()).toBe("ZQT12-20240101120001.jpg"));
});
