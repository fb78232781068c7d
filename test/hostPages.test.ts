import { expect, inject, test } from "vitest";
import { hosts } from "../pages/hosts";
import { inNativeShell, useChromium } from "./chromium";

const browser = useChromium();

test.each(hosts)("the page $name starts the app, from its own server alone", async ({ name }) => {
  const foreign: string[] = [];
  const { page, errors } = await browser.open(name, async (page) => {
    page.on("response", (response) => {
      if (!/^(data|blob):/.test(response.url()) && !response.url().startsWith(inject("address"))) {
        foreign.push(response.url());
      }
    });
    if (name === "uipg") await inNativeShell(page);
  });
  await page.locator("#login").waitFor();
  expect([errors, foreign]).toEqual([[], []]);
});

test("a driver walks through the pages by touch, and back with the phone's own button", async () => {
  const { page } = await browser.open("uipg", inNativeShell);
  const shows = (id: string) => page.locator(`#${id}`).waitFor();
  const goBack = () => page.evaluate(() => document.dispatchEvent(new Event("backbutton")));
  await shows("login");
  await page.tap(".btnSettings");
  await shows("index");
  await page.tap("#logoHeader .btnStateInfo");
  await shows("stateinfo");
  await page.tap(".btnSettings");
  await shows("index");
  await goBack();
  await shows("login");
  await page.keyboard.press("Tab");
  await page.locator(".btnSettings").press("Enter");
  await shows("index");
});
