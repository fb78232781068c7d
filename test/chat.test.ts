/*
 * Plays a driver's chat in the app's page against a test server. The driver writes through the
 * input field, the office through the server's back end, and the checks compare what the page
 * shows with what the server holds. The tests share one device object, and each has to log in
 * first.
 */
import { expect, test } from "vitest";
import { make } from "../lib/helpers/make";
import { EoDialNumber } from "../lib/library/lookupTables/EoDialNumber";
import { settings } from "../lib/settings";
import { useDriversApp } from "./company/driversApp";
import { problemsOf } from "./screenCheck";

const device = useDriversApp();

async function openChat() {
  await device.tasksShow();
  await device.page.tap("#primaryButtons .btnChat");
  // The keyboard types into whatever has the focus, so typing may begin only after this.
  await device.page.locator("#chatInput:focus").waitFor();
}

/**
 * Goes straight to the back end, so the office can write while the server is stopped.
 */
const officeWrites = (text: string) => device.server.backEnd?.sendChatMessage(1, text);
/** By its beginning: a time stands at the end of each, in which "2:" may be found as well. */
const message = (beginning: string) =>
  device.page.locator(":is(.chatIn, .chatOut)", { hasText: new RegExp(`^${beginning}`) });
const isSent = (text: string) => message(text).locator(".chatF", { hasText: /^sent/ }).waitFor();

/** What shows of the conversation, from top to bottom, without the times. */
const conversation = () =>
  device.page.evaluate(() =>
    [...document.querySelectorAll(":is(.chatIn, .chatOut)")].map((row) =>
      row.textContent?.replace(/ \| .*/, ""),
    ),
  );

test("what driver and office write while the app starts anew and the line is broken arrives once and in order", async () => {
  await device.logIn();
  await openChat();
  const { page, server } = device;
  await page.fill("#chatInput", "1: Bridge closed");
  await page.tap("#btnSendChatMsg");
  await isSent("1:");

  await server.stop();
  await page.keyboard.type("2: Now a traffic jam");
  await page.keyboard.press("Enter");
  // Without a server it can't be sent, so this waits only until it shows.
  await message("2:").waitFor();
  // The device knows him.
  await page.reload();
  await openChat();
  await page.keyboard.type("3: It moves again");
  await page.keyboard.press("Enter");
  await message("3:").waitFor();

  // Stored before the server is back, and so ahead of 2 and 3, which the device still holds.
  officeWrites("4: When will you be there?");
  await server.start();
  await message("4:").waitFor();
  await isSent("3:");
  officeWrites("5: Never mind");
  await message("5:").waitFor();
  // From the field over its button to the newest message.
  for (const key of ["Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  await message("5:").getByText("read |").waitFor();
  // The newest stands on top. Only the part from the bar on is cut off, so text and status run
  // together: "5: Never mind" and "read" become "5: Never mindread".
  expect(await conversation()).toEqual([
    "5: Never mindread",
    "4: When will you be there?tap here",
    "3: It moves againsent",
    "2: Now a traffic jamsent",
    "1: Bridge closedsent",
  ]);
  // The device tells the server that 5 was read. Until nothing is left to send, the server's list
  // may still say false.
  await page.waitForFunction(() => !m.Session.DirtyObjectInfo.HaveUnsentItems(true));
  const atOffice = server.data.ChatMessages.map(({ ChatMessage, IsRead }) => `${ChatMessage[0]} ${IsRead}`);
  // In the order in which the server got them, each by its first character: 4 comes before 2 and
  // 3. Only 5 was opened; 4 still says "tap here" on the page and stays unread.
  expect(atOffice).toEqual(["1 false", "4 false", "2 false", "3 false", "5 true"]);
});

const longWords = "Donaudampfschifffahrtsgesellschaft ".repeat(6);

test("a hundred messages and contacts are good to read, and a new one is found from among them", async () => {
  const { page, server } = device;
  // Odd entries get 210 characters of long words, even ones a short name, so that both kinds stand
  // side by side in the list.
  server.data.DialNumbers = Array.from({ length: 100 }, (_, i) =>
    make(EoDialNumber, { Name: `${i} ${i % 2 ? longWords : "Depot"}`, Number: `+31 (0)${i}` }),
  );
  for (let i = 0; i < 100; i++) officeWrites(`${i} ${i % 2 ? longWords : "Gate 4"}`);
  await device.logIn();
  await page.locator("#primaryButtons .btnChat", { hasText: "100" }).waitFor();
  await page.tap("#btnNotification2");
  await page.locator("#chatInput:focus").waitFor();
  // New messages come in at the top. Scrolled down by 1000 pixels, the list doesn't show the next
  // one, and the button that leads up to it appears.
  await page.locator("#chatMessages").evaluate((list) => list.scrollTo(0, 1000));
  officeWrites("The newest\nof all");
  await page.locator("#newChatMessageScrollUp").waitFor();
  // Problems are gathered from all three screens and compared at the end, so that one run names
  // them all.
  const problems = await problemsOf(page, "chat");
  await page.tap("#newChatMessageScrollUp");
  await message("The newest").tap();
  await message("The newest").getByText("read |").waitFor();

  await page.tap("#primaryButtons .btnContacts");
  problems.push(...(await problemsOf(page, "contacts")));
  officeWrites(longWords);
  await page.locator("#notification").waitFor();
  problems.push(...(await problemsOf(page, "chat-dialog")));
  expect(problems).toEqual([]);
});

test("a push message for a colleague brings him to the phone that he shares, where the message waits", async () => {
  const { data, backEnd } = device.server;
  // A copy of the first operator, with a login name and id of her own.
  data.Operators.push({ ...data.Operators[0]!, LoginName: "anna", OperatorId: 2 });
  // Takes effect with the next navigation, before the scripts of that page run. The fake shell
  // keeps the app's listener as the global send, through which the test later delivers the push
  // message.
  await device.page.addInitScript(() => {
    const pushMessaging = {
      requestPermission: async () => {},
      createChannel: async () => {},
      onForegroundMessage: (send: (message: object) => void) => Object.assign(globalThis, { send }),
      onBackgroundMessage: () => {},
      getToken: async () => "token",
      deleteToken: async () => {},
    };
    const phone = { platform: "Android", version: "13", manufacturer: "", model: "", uniqueId: "1" };
    const nativeShell = { ready: Promise.resolve(), events: document, device: phone, pushMessaging };
    Object.assign(globalThis, { nativeShell });
  });
  await device.page.goto(new URL("uipg.html", device.page.url()).href);
  await device.formShows();
  // Anna logs in and off before the first driver does, which makes the phone one that both have
  // used.
  await device.logIn(undefined, "anna");
  await device.page.waitForFunction(() => m.Session.User.Item.LastServerActivityTimestamp);
  await device.askForLogoff();
  await device.formShows();
  await device.logIn();
  await device.page.waitForFunction(() => m.Session.Operators.OperatorExist(2));
  backEnd?.sendChatMessage(2, "Ring me");
  // The push message carries the id and moment of the stored one, so that both stand for the same
  // message.
  const { MessageId: mid, MomentSent: moment } = data.ChatMessages.at(-1)!;
  const additional = JSON.stringify({ cid: settings.testDriver.companyId, uid: "anna", mid, moment });
  await device.page.evaluate((message) => Reflect.get(globalThis, "send")(message), {
    message: "Ring me",
    additional,
  });
  await device.reads("would you now like to logon as anna@qvsimulated");
  // The same button serves two dialogs: here it agrees to the change of user, below it opens the
  // message.
  await device.tap("btnNotification2");
  await device.page.locator(".btnChat", { hasText: "1" }).waitFor();
  await device.page.locator("#notificationMessage", { hasText: "Ring me" }).waitFor();
  await device.tap("btnNotification2");
  await message("Ring me").getByText("read |").waitFor();
});
