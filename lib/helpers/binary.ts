/** Decodes base64 into the buffer, from its start, or into a new one of exactly the decoded length. */
export function decode(base64: string, buffer?: ArrayBuffer): Uint8Array<ArrayBuffer> {
  // Line breaks and padding say nothing; a lone last character holds no whole byte.
  const characters = base64.replace(/[^A-Za-z0-9+/]/g, "");
  const text = atob(characters.length % 4 === 1 ? characters.slice(0, -1) : characters);
  const bytes = new Uint8Array(buffer ?? new ArrayBuffer(text.length), 0, text.length);
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i);
  return bytes;
}

export function decodeArrayBuffer(base64: string): ArrayBuffer {
  return decode(base64).buffer;
}

/** The length of the base64 text for so many bytes, without padding. */
export function base64LengthToOutputLength(byteCount: number): number {
  return Math.ceil((4 * byteCount) / 3);
}

/** The app's pictures are all JPEG, whatever type the address names. */
export function dataURItoBlob(dataUri: string): Blob {
  return new Blob([decodeArrayBuffer(dataUri.slice(dataUri.indexOf(",") + 1))], { type: "image/jpeg" });
}

export function customSliceArrayBuffer(buffer: ArrayBuffer, start: number, end?: number): ArrayBuffer {
  return buffer.slice(start, end);
}
