/*
 * Checks the decoding of base64 into new buffers, a given buffer and a picture, with inputs whose
 * padding, line breaks or lone last character must not change the bytes.
 */
import { expect, test } from "vitest";
import { base64LengthToOutputLength, dataURItoBlob, decode, decodeArrayBuffer } from "./binary";

test.each([
  ["QQ==", "A"],
  ["QUI=", "AB"],
  ["QUJD", "ABC"],
  ["QU\r\nI", "AB"],
  ["QUJDR", "ABC"],
  ["", ""],
])("decodes %j", (base64, text) => {
  expect(new TextDecoder().decode(decodeArrayBuffer(base64))).toBe(text);
});

test("decodes into the beginning of a given buffer", () => {
  const buffer = new ArrayBuffer(4);
  expect(decode("/+8=", buffer)).toEqual(new Uint8Array([255, 239]));
  expect(new Uint8Array(buffer)).toEqual(new Uint8Array([255, 239, 0, 0]));
});

test("a picture's address becomes its bytes", async () => {
  const blob = dataURItoBlob("data:image/png;base64,QUJD");
  expect([blob.type, await blob.text()]).toEqual(["image/jpeg", "ABC"]);
  // Four bytes need 16 / 3 characters without padding, rounded up to 6.
  expect(base64LengthToOutputLength(4)).toBe(6);
});
