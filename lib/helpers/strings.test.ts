/*
 * Pins down the edge cases of the text helpers: filling, trimming, escaping, replacing and turning
 * RTF into HTML. The helpers are called directly with literal texts and share no state, so the
 * tests can run in any order.
 */
import { expect, test } from "vitest";
import {
  escapeForRegExp,
  htmlEncode,
  htmlForTextWithEmbeddedNewlines,
  isNullEmptyOrWhiteSpace,
  replaceAll,
  rtf2html,
  startsWith,
  strPadLeft,
  strPadRight,
  trim,
} from "./strings";

test("texts are filled with whole pieces until they are long enough", () => {
  expect(strPadLeft("7", "0", 2)).toBe("07");
  expect(strPadLeft("2024", "0", 2)).toBe("2024");
  // Three characters are missing, and two whole pieces of "ab" make the result seven long, not
  // six.
  expect(strPadRight(1.5, "ab", 6)).toBe("1.5abab");
  // An empty fill could never reach the length, so the text stays as it is.
  expect(strPadLeft("7", "", 2)).toBe("7");
});

test("a no-break space is not trimmed, and not blank", () => {
  expect(trim("\r\n\t \u00a0a b\u00a0 ")).toBe("\u00a0a b\u00a0");
  expect(trim(null)).toBe("");
  expect([undefined, null, 5, "", " \t\r\n"].every(isNullEmptyOrWhiteSpace)).toBe(true);
  expect(isNullEmptyOrWhiteSpace("\u00a0")).toBe(false);
});

test("what a driver or the office typed shows literally", () => {
  const text = `a<b & "c" 'd'\u00a0>`;
  expect(htmlEncode(text)).toBe(`a&lt;b &amp; "c" 'd'&nbsp;&gt;`);
  expect(htmlForTextWithEmbeddedNewlines("a<b\nc")).toBe("a&lt;b<br/>c");
  expect(htmlEncode(null) + htmlEncode(12)).toBe("12");
});

// In a plain replacement string "$&" would insert the match; here it has to arrive literally.
test.each([
  ["C:\\dir\\File.jpg", "\\", "/", "C:/dir/File.jpg"],
  ["ABC abc", "abc", "$&", "$& $&"],
  ["a.b", ".", "", "ab"],
])("in %s, every %s becomes %s", (text, search, replacement, expected) =>
  expect(replaceAll(text, search, replacement)).toBe(expected),
);

test("an escaped text matches itself", () => {
  const text = "a-b [c] {d} (e)* +? . , \\ ^ $ # |\t\n";
  expect(new RegExp(`^${escapeForRegExp(text)}$`).test(text)).toBe(true);
});

test("white space before the beginning counts unless it is trimmed", () => {
  // This trimming is the built-in one, which also removes the no-break space that `trim` keeps.
  expect([startsWith(" abc", "ab"), startsWith("\u00a0abc", "ab", true)]).toEqual([false, true]);
});

// Each change of format closes the open span and starts another, so codes in a row can leave empty
// spans.
test.each([
  ["plain {text}", "plain {text}"],
  ["\\b bold\\b0 normal", '<span class="rtfB"> bold</span> normal'],
  ["\\fs28 big", '<span class="rtffslarge"> big</span>'],
  ["\\fs16 normal\\fs8", ' normal<span class="rtffssmall"></span>'],
  ["\\cf1\\b x", '<span class="rtfcf1"></span><span class="rtfB rtfcf1"> x</span>'],
  [
    "\\I\\u a\\i0 b\\u0",
    '<span class="rtfI"></span><span class="rtfI rtfU"> a</span><span class="rtfU"> b</span>',
  ],
  ["a\\pard\\tab\\u8364?5", "a<br/>d &euro;5"],
])("RTF %s", (rtf, html) => expect(rtf2html(rtf)).toBe(`<span class="rtf2html">${html}</span>`));
