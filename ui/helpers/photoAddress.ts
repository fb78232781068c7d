import { OpenFile, readPicture } from "../../lib/helpers/files";
import { drawPhoto } from "./drawPhoto";

/**
 * Under which the page can show a stored photo, no larger than the screen. Of an original the browser keeps every pixel
 * for a while, also when others have taken its place: thirty of them fill a phone's memory.
 */
export async function photoAddress(path: string): Promise<string> {
  const file = await OpenFile(path, false, true);
  try {
    const screenSize = Math.max(screen.width, screen.height) * devicePixelRatio;
    const drawn = await drawPhoto(await readPicture(file), screenSize, screenSize);
    return drawn.toDataURL("image/jpeg");
  } catch {
    // The page says so when the file is no picture. Older phones have no way to shrink one.
    return file.address();
  }
}
