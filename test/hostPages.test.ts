import { expect, test } from "vitest";
import { hosts } from "../pages/hosts";
import { useChromium } from "./chromium";

const browser = useChromium();

test.each(hosts)("the page $name answers and starts the app", async ({ name }) => {
  const { page, errors } = await browser.open(name);
  await page.getByRole("heading", { name: "Karvo Derado" }).waitFor({ timeout: 5000 });
  expect(errors).toEqual([]);
});
