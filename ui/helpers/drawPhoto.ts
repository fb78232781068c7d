/** A photo upright, and no larger than this. */
export async function drawPhoto(
  photo: Blob,
  maxWidth: number,
  maxHeight: number,
): Promise<HTMLCanvasElement> {
  const bitmap = await createImageBitmap(photo, { imageOrientation: "from-image" });
  try {
    // The 1 keeps a small photo from being enlarged; 4000 by 3000 within 1000 by 1000 gives 0.25,
    // thus 1000 by 750.
    const scale = Math.min(1, maxWidth / bitmap.width, maxHeight / bitmap.height);
    const [width, height] = [bitmap.width * scale, bitmap.height * scale].map(Math.round) as [number, number];
    const canvas = Object.assign(document.createElement("canvas"), { width, height });
    canvas.getContext("2d")?.drawImage(bitmap, 0, 0, width, height);
    return canvas;
  } finally {
    // Frees the pixels even when drawing fails.
    bitmap.close();
  }
}
