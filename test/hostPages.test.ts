import { expect, test } from "vitest";
import { hosts } from "../pages/hosts";
import { inNativeShell, useChromium } from "./chromium";
import { problemsOf } from "./screenCheck";

const browser = useChromium();

test.each(hosts)("the page $name starts the app", async ({ name }) => {
  const { page, errors } = await browser.open(name, name === "uipg" ? inNativeShell : undefined);
  await page.locator("#login").waitFor();
  expect(errors).toEqual([]);
});

test("the frame is good to read and to touch", async () => {
  const { page } = await browser.open("index");
  await page.locator("#login").waitFor();
  expect(await problemsOf(page, "frame")).toEqual([]);
});
