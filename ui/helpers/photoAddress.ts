import { OpenFile, readPicture } from "../../lib/helpers/files";

/**
 * Under which the page can show a stored photo, no larger than the screen. Of an original the browser keeps every pixel
 * for a while, also when others have taken its place: thirty of them fill a phone's memory.
 */
export async function photoAddress(path: string): Promise<string> {
  const file = await OpenFile(path, false, true);
  try {
    return await shrink(await readPicture(file));
  } catch {
    // The page says so when the file is no picture. Older phones have no way to shrink one.
    return file.address();
  }
}

async function shrink(photo: Blob): Promise<string> {
  const bitmap = await createImageBitmap(photo, { imageOrientation: "from-image" });
  try {
    const screenSize = Math.max(screen.width, screen.height) * devicePixelRatio;
    const scale = Math.min(1, screenSize / Math.max(bitmap.width, bitmap.height));
    const [width, height] = [bitmap.width * scale, bitmap.height * scale].map(Math.round) as [number, number];
    const canvas = Object.assign(document.createElement("canvas"), { width, height });
    canvas.getContext("2d")?.drawImage(bitmap, 0, 0, width, height);
    return canvas.toDataURL("image/jpeg");
  } finally {
    bitmap.close();
  }
}
