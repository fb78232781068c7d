import { expect, test } from "vitest";
import { make } from "../../../lib/helpers/make";
import { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import { fitPhoto } from "./camera";

const settings = make(EoCompanySettings, { PhotoTargetWidth: 800, PhotoTargetHeight: 800, PhotoQuality: 40 });

async function photo(width: number, height: number, quality: number) {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  canvas.getContext("2d")?.fillRect(0, 0, width / 2, height);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg", quality));
  return new File([blob ?? ""], "a.jpg", { type: "image/jpeg" });
}

test("a chosen photo goes out as large as the company wants it; what is small already stays as it is", async () => {
  const fitting = await createImageBitmap(await fitPhoto(await photo(4000, 3000, 1), settings));
  expect([fitting.width, fitting.height]).toEqual([800, 600]);
  for (const kept of [await photo(80, 60, 0.2), new File(["no picture"], "b.jpg")]) {
    expect(await fitPhoto(kept, settings)).toBe(kept);
  }
});
