/*
 * Follows three pictures from the file chooser through the photo page to the company. One is
 * deleted on the way, and a reload in between shows that the other two are kept on the device.
 * Completing the stop then lets them go out, and the server's copies are measured against the file
 * sizes announced for them. The layout and the texts are checked both with pictures and without.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { useDriversApp } from "./company/driversApp";
import { problemsOf, textProblemsInAllLanguages } from "./screenCheck";

const device = useDriversApp();

/** Files of a browser, each with a picture of its colour. */
const photos = (page: Page, ...colours: string[]) =>
  Promise.all(
    colours.map(async (colour) => {
      // The browser paints the JPEG itself and returns it as a data URL. Everything up to the
      // comma is its header, and the rest is base64.
      const address = await page.evaluate((fill) => {
        const canvas = Object.assign(document.createElement("canvas"), { width: 480, height: 360 });
        const pen = canvas.getContext("2d")!;
        pen.fillStyle = fill;
        pen.fillRect(0, 0, 480, 360);
        return canvas.toDataURL("image/jpeg");
      }, colour);
      const buffer = Buffer.from(address.slice(address.indexOf(",") + 1), "base64");
      return { name: `${colour}.jpg`, mimeType: "image/jpeg", buffer };
    }),
  );

test("a driver adds pictures to his stop, looks through them and sees them on their way to the company", async () => {
  const { page, server } = device;
  const place = (text: string) => page.locator("#photos .pageno", { hasText: text }).waitFor();
  // The width stays 0 until an image is decoded, so 480 means that the picture really shows and
  // not just its element.
  const pictureShows = () =>
    page.waitForFunction(
      () => document.querySelector<HTMLImageElement>("#photos .photo")?.naturalWidth === 480,
    );
  await device.logIn();
  await page.tap('.taskContent[data-task-id="6"]');
  for (const step of ["Accept", "Arrival"]) {
    await page.locator(".ui-page.visible .btnTaskNext:not(.disabled)", { hasText: step }).tap();
  }
  const chooser = page.waitForEvent("filechooser");
  await page.tap("#taskForm .btnTakePicture");
  await (await chooser).setFiles(await photos(page, "red", "green", "blue"));
  await page.getByText("Damage picture").tap();
  await page.tap("#btnNotification2:not(.disabled)");
  await place("3 / 3");
  await pictureShows();
  expect(await problemsOf(page, "pictures")).toEqual([]);
  expect(await textProblemsInAllLanguages(page, "pictures")).toEqual([]);

  // From the last picture the button goes round to the first.
  await page.tap("#photos .next");
  await place("1 / 3");
  await page.tap("#photos .deleteButton");
  await page.tap("#btnNotification2");
  await place("2 / 2");
  await page.reload();
  await page.tap(".continueTask");
  await place("2 / 2");
  await pictureShows();

  await page.evaluate(() => m.Session.ConsolidatedTasks.completeCurrentConsolidatedTask());
  await page.evaluate(() => {
    m.CurrentPage = "stateinfo";
    m.CurrentPage = "photos";
  });
  await device.reads("All pictures are sent");
  // A whole picture gives 1 and half of one 0.5. Two entries also show that the deleted picture
  // stayed behind.
  const received = server.data._PhotoUploads.map(({ Content, Filesize }) => Content.length / Filesize);
  expect(received).toEqual([1, 1]);
  expect(await problemsOf(page, "no-pictures")).toEqual([]);
});
