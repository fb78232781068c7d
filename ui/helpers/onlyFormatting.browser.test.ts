/*
 * Puts the cleaned markup into the body and compares the HTML that results: formatting tags stay
 * without their attributes, links and buttons leave only their text, and styles and scripts go
 * with all that they hold.
 */
import { expect, test } from "vitest";
import { onlyFormatting } from "./onlyFormatting";

test.each([
  ["<b>Ring</b> twice<br>at the <em>back</em>", "<b>Ring</b> twice<br>at the <em>back</em>"],
  ['<a href="https://example.com">Log in</a> here', "Log in here"],
  ['<form action="/x"><input name="password"><button>Go</button></form>', "Go"],
  ["<style>.app { display: none }</style><link rel=stylesheet href=x>Text", "Text"],
  [
    '<p id="btnNotification2" class="button" style="position: fixed" data-txt="a" aria-label="b">Yes</p>',
    "<p>Yes</p>",
  ],
  ["<img src=x onerror=alert(1)><script>alert(1)</script><svg><b>a</b></svg>", "<b>a</b>"],
])("of %s stays %s", (markup, kept) => {
  document.body.replaceChildren(onlyFormatting(markup) ?? "");
  expect(document.body.innerHTML).toBe(kept);
});
