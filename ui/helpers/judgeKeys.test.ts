/*
 * Sequences of keys are written as short strings, turned into timed keys and given to judge. The
 * first table holds what must count as a scan, with the barcode that comes out, the second what
 * must not.
 */
import { expect, test } from "vitest";
import { judge, type Key } from "./judgeKeys";

/**
 * "↵" ends a barcode, "◇" is a key that writes nothing, and "…" a hesitation. What stands between "«" and "»" came at
 * once.
 */
function recorded(keys: string, msPerKey: number): Key[] {
  let at = 0;
  return (keys.match(/«.*?»|./gu) ?? []).flatMap((key) => {
    // A hesitation makes no key, only a gap: at 20 ms per key, the one behind "…" comes 110 ms
    // after the last.
    at += key === "…" ? 90 : msPerKey;
    if (key === "…") return [];
    return { text: key.replace(/[↵◇«»]/gu, ""), isEnd: key === "↵", at };
  });
}

// The slow one sits on the limit: its sixth key comes 250 ms after the first, just what five gaps
// of 50 allow. From then on it stays a scan.
test.each([
  ["a quick scanner, of a short barcode", "A12↵", 1, "A12"],
  ["a slow one", "87120000012↵", 50, "87120000012"],
  ["one that says no end", "871200", 5, "871200"],
  ["one that hesitates, also before the end", "871200…00012…↵", 20, "87120000012"],
  ["one that grows slower", "871200…0…0…0…1…2…3", 5, "871200000123"],
  ["one that ends twice", "87120000012↵↵", 5, "87120000012"],
  ["one that presses other keys before and between the parts", "◇871200◇12◇AB↵◇", 5, "87120012AB"],
  ["one that hands over all at once", "«87120000012»↵", 5, "87120000012"],
  ["two barcodes in a row", "87120000012↵8712↵", 5, "8712"],
])("%s scans", (_, keys, msPerKey, barcode) => {
  const isOver = keys.includes("↵");
  expect(judge(recorded(keys, msPerKey))).toEqual({ verdict: "scan", barcode, isOver });
});

// In "No↵↵" three keys are too few for a scan, and the second Enter, coming after an end, empties
// the run, which makes it typing.
test.each([
  ["a syllable over which the hand rolls", "then", 5, "perhaps"],
  ["a word with digits, as long as it isn't ended", "«Dock 112»", 5, "perhaps"],
  ["the first key behind a scan", "87120000012↵8", 5, "typing"],
  ["a quick typist", "Noor de Vries↵", 60, "typing"],
  ["a word that the phone corrects when it is ended", "«Noor de Vries»↵", 5, "typing"],
  ["a single key", "8", 5, "typing"],
  ["a key that is held down, and others that write nothing", "a◇◇◇◇◇◇◇↵", 5, "typing"],
  ["an Enter after a word", "No↵↵", 5, "typing"],
])("%s is no scan", (_, keys, msPerKey, verdict) => {
  expect(judge(recorded(keys, msPerKey)).verdict).toBe(verdict);
});
