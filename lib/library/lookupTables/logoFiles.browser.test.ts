/*
 * Runs the logo file functions against a simulated iPhone, from writing through reading to
 * deleting a company's folder.
 */
import { afterEach, expect, test } from "vitest";
import { DeleteDirectory } from "../../helpers/files";
import { iPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import { logoFolder, logoPath, readLogoUrl, writeLogo } from "./logoFiles";

const phone = new SimulatedPhone({ device: iPhone() });
afterEach(() => phone.remove());

test("on iOS a logo is kept as its data URL, until its company is deleted", async () => {
  // The line break inside the base64 text must be gone when the URL is read back.
  await writeLogo(logoPath("1001", 7), "QU\r\nI=");
  // This company's id begins with the other one's, so deleting by a bare prefix of the path would
  // take its logo along.
  await writeLogo(logoPath("10012", 7), "Qw==");
  expect(await readLogoUrl(logoPath("1001", 7))).toBe("data:image/png;base64,QUI=");
  await DeleteDirectory(logoFolder("1001"));
  await expect(readLogoUrl(logoPath("1001", 7))).rejects.toThrow("7.PNG");
  expect(await readLogoUrl(logoPath("10012", 7))).toBe("data:image/png;base64,Qw==");
});
