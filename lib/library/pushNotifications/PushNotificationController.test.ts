/*
 * Plays a phone that two drivers of one company share, and checks what push messages and tokens do
 * as they log in and out. Each test starts from phoneOfTwo, which leaves "user" logged in and
 * "anna" known to the device. Messages go in through the simulated push service, and the tests
 * then look at the chat, the stored rows, the offers to change driver and the token. The clock is
 * faked, so hours of waiting cost nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dayMs } from "../../helpers/dates";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { EoChatMessage } from "../chat/EoChatMessage";

beforeEach(() => {
  // Date counts months from 0, so this is the first of May.
  vi.useFakeTimers({ now: new Date(2027, 4, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** Anna drives for the same company, and was logged in on this phone. */
async function phoneOfTwo() {
  const offered = vi.fn();
  const driver = new DriverOnTheRoad(
    ({ Operators }) => {
      // Anna is a copy of the first operator with a name and ids of her own. Without her among the
      // operators, her messages would be dropped as those of an unknown driver.
      const [first] = Operators;
      if (first) Operators.push({ ...first, LoginName: "anna", OperatorId: 2, UserId: 2 });
    },
    ({ PushNotifications: { OnNotificationForOtherIdentity } }) =>
      OnNotificationForOtherIdentity.subscribeToEvent(null, offered),
  );
  await driver.startApp();
  const { company } = driver;
  const changeTo = async (name: string) => {
    void driver.session.stop();
    await settle();
    await driver.logIn(name);
  };
  // One login makes the device know Anna as a user. The second makes "user" the current driver
  // again, so that she is the other one.
  await changeTo("anna");
  await changeTo("user");
  /** What the office writes to her also comes as a push message. */
  const pushToAnna = (changes = {}) => {
    driver.office.sendChatMessage(2, "Ring me");
    // The push message carries the number and moment of the chat message that the server holds
    // too, so both stand for one text.
    const { MessageId: mid = 0, MomentSent: moment } = company.ChatMessages.at(-1) ?? {};
    // The changes come last and replace single fields, which is how the tests below spoil a
    // message.
    const additional = JSON.stringify({ cid: "qvsimulated", uid: "anna", mid: `${mid}`, moment, ...changes });
    return { message: "Ring me", additional };
  };
  return { driver, changeTo, offered, pushToAnna };
}

const textsOf = (messages: readonly EoChatMessage[]) => messages.map(({ ChatMessage }) => ChatMessage);

test("a push message for a colleague offers him the phone, and he finds it there once", async () => {
  const { driver, changeTo, offered, pushToAnna } = await phoneOfTwo();
  const message = pushToAnna();
  // The same text comes twice, which makes two offers but must leave one row in the store.
  for (const inForeground of [true, false]) driver.pushMessaging.send(message, inForeground);
  await settle();
  const { Chat } = driver.session;
  expect([textsOf(Chat.Items), Chat.UnreadCount]).toEqual([[], 0]);
  expect(textsOf(driver.store.rows(EoChatMessage))).toEqual(["Ring me"]);
  expect(offered).toHaveBeenCalledWith("Ring me", "qvsimulated", "anna", true, true, false);
  await changeTo("anna");
  // The login hands the kept text to the controller once more. It now belongs to the current
  // driver, so there are still two offers and not three.
  expect([textsOf(Chat.Items), Chat.UnreadCount, offered.mock.calls.length]).toEqual([["Ring me"], 1, 2]);
  expect(driver.company.ChatMessages).toMatchObject([{ IsSent: true }]);
});

// The first age is just no longer below the limit of seven days, and the second is negative. Both
// ends of the range are refused.
test.each([
  ["a week ago", 7 * dayMs],
  ["tomorrow, since the clock was set back,", -dayMs],
])("a colleague who was here %s must type his password", async (_, age) => {
  const { driver, offered, pushToAnna } = await phoneOfTwo();
  const anna = driver.session.Users.LookupUserByIdentity("qvsimulated", "anna");
  if (anna) anna.LastServerActivityTimestamp = Date.now() - age;
  driver.pushMessaging.send(pushToAnna());
  await settle(0);
  expect(offered.mock.calls.map(([, , , canAutologin]) => canAutologin)).toEqual([false]);
});

test("whatever else reaches the phone changes nothing", async () => {
  const { driver, offered, pushToAnna } = await phoneOfTwo();
  // The first six fail in readPushedText; "null" does so because it parses, but has no fields. The
  // last two are well formed and are dropped later, as the device knows no such user.
  const junk = [
    {},
    { message: "Ring me", additional: "{" },
    { message: "Ring me", additional: "null" },
    { ...pushToAnna(), message: { text: "Ring me" } },
    pushToAnna({ mid: "a" }),
    pushToAnna({ moment: 0 }),
    pushToAnna({ uid: "stranger" }),
    pushToAnna({ cid: "another company" }),
  ];
  for (const message of junk) driver.pushMessaging.send(message);
  await settle();
  expect([driver.store.rows(EoChatMessage), offered.mock.calls]).toEqual([[], []]);
});

test("a message by which the driver opens the app is there once he is logged in", async () => {
  const { driver, pushToAnna, changeTo } = await phoneOfTwo();
  await changeTo("anna");
  driver.closeApp();
  // The line goes before the office writes, so Anna's chat can have the text only from the message
  // that launched the app.
  driver.network.isOnline = false;
  driver.pushMessaging.launchMessage = pushToAnna();
  await driver.startApp();
  await driver.logIn("anna");
  expect(textsOf(driver.session.Chat.Items)).toEqual(["Ring me"]);
});

test("a driver who logs in without a line gets his messages once there is one", async () => {
  const { driver, changeTo } = await phoneOfTwo();
  // Without the service the login gets no token, and the controller has to ask again once the
  // server has authenticated the driver.
  Object.assign(driver.pushMessaging, { isInReach: false });
  driver.network.isOnline = false;
  driver.network.cut();
  await changeTo("anna");
  driver.pushMessaging.isInReach = true;
  driver.network.isOnline = true;
  await settle(60_000);
  expect(driver.pushMessaging.token).toBeTruthy();
  expect(driver.session.GlobalSettings.PushRegistrationToken).toBe(driver.pushMessaging.token);
});

test("a driver who logs in while the phone still forgets the last one gets his messages all the same", async () => {
  const { driver, changeTo } = await phoneOfTwo();
  // The deletion begun at the logoff now ends long after Anna's login, and takes her first token
  // with it.
  driver.pushMessaging.deletionMs = 20_000;
  await changeTo("anna");
  await settle(20_000);
  const { PushRegistrationToken } = driver.session.GlobalSettings;
  expect(PushRegistrationToken).toBeTruthy();
  // Comparing the two shows that the settings don't hold a token which the service has already
  // forgotten.
  expect(driver.pushMessaging.token).toBe(PushRegistrationToken);
});
