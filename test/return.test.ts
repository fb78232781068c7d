/*
 * Leaves the app for a blank page and comes back twice. The first time the same document must go
 * on with its half-written message, and the second time it must give way to a window opened
 * meanwhile.
 */
import { expect, test } from "vitest";
import { connectTo } from "./company/driversApp";
import { useDriversPhone } from "./company/driversPhone";

/**
 * Playwright starts Chromium with this cache off, and without it going back would load the app
 * anew.
 */
const phone = useDriversPhone({ ignoreDefaultArgs: ["--disable-back-forward-cache"] });

test("who comes back from another page goes on writing, unless the app was opened in another window meanwhile", async () => {
  const { server } = phone;
  for (const operator of server.data.Operators) operator.ActivitiesEnabled = false;
  await phone.openApp();
  await phone.logIn();
  const { page } = phone;
  await page.tap("#primaryButtons .btnChat");
  await page.fill("#chatInput", "Bridge ");
  // This time is fixed when a document is created, so an equal value later proves that it wasn't
  // reloaded.
  const begin = await page.evaluate(() => performance.timeOrigin);
  await page.goto("about:blank");
  // A page from the cache doesn't load again, so only the commit is awaited.
  await page.goBack({ waitUntil: "commit" });
  await page.locator("#chatInput").pressSequentially("closed");
  await page.tap("#btnSendChatMsg");
  await page.locator(".chatOut .chatF", { hasText: /^sent/ }).waitFor();
  expect(server.data.ChatMessages.map(({ ChatMessage }) => ChatMessage)).toEqual(["Bridge closed"]);
  expect(await page.evaluate(() => performance.timeOrigin)).toBe(begin);

  const address = page.url();
  await page.goto("about:blank");
  const other = await page.context().newPage();
  await connectTo(server)(other);
  await other.goto(address);
  await other.locator("#tasks").waitFor();
  await page.goBack({ waitUntil: "commit" });
  await phone.reads("Karvo Derado is open in another window.");
});
