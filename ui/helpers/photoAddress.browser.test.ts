/*
 * Stores a picture of 4000 by 2000 and checks that its address gives one as wide as the screen's
 * longer side in device pixels, in the same proportions.
 */
import { expect, onTestFinished, test } from "vitest";
import { DeleteFile, writeFile } from "../../lib/helpers/files";
import { photoAddress } from "./photoAddress";

test("a large photo is shown whole, in the size of the screen", async () => {
  const canvas = new OffscreenCanvas(4000, 2000);
  // Some browsers make no blob of a canvas that has no context yet.
  canvas.getContext("2d");
  await writeFile("/photo.jpg", await canvas.convertToBlob({ type: "image/jpeg" }));
  onTestFinished(() => DeleteFile("/photo.jpg"));
  const image = Object.assign(new Image(), { src: await photoAddress("/photo.jpg") });
  await image.decode();
  const width = Math.max(screen.width, screen.height) * devicePixelRatio;
  expect([image.naturalWidth, image.naturalHeight]).toEqual([width, width / 2]);
});
