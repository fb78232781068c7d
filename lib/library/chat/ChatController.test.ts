import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { fakeChat } from "../../testing/fakeChat";
import { fakeTasksSession } from "../../testing/fakeTasksSession";
import { settle } from "../../testing/memorySession";
import { EoChatMessage } from "./EoChatMessage";

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const textsOf = (messages: readonly EoChatMessage[]) => messages.map(({ ChatMessage }) => ChatMessage);

test("a full phone shows a message; the office hears that it has arrived once there was room for it", async () => {
  const driver = await new DriverOnTheRoad().startApp();
  const shown = vi.fn();
  driver.session.Chat.OnNewChatMessage.once(null, shown);
  const isAtOffice = async () => {
    await settle(10_000);
    return driver.company.ChatMessages[0]?.IsSent;
  };
  driver.store.isFull = true;
  driver.office.sendChatMessage(1, "Bridge closed");
  expect([await isAtOffice(), shown.mock.calls.length]).toEqual([false, 1]);
  // After each new connection it comes again.
  driver.network.cut();
  expect(await isAtOffice()).toBe(false);
  driver.store.isFull = false;
  driver.network.cut();
  expect(await isAtOffice()).toBe(true);
  expect(textsOf(driver.store.rows(EoChatMessage))).toEqual(["Bridge closed"]);
});

test.each([
  [
    "while his company checks his new password",
    ({ company }: DriverOnTheRoad) => {
      const [driver] = company.Operators;
      if (driver) driver.Password = "new";
    },
  ],
  [
    "while the device can't read his messages",
    ({ store }: DriverOnTheRoad) => {
      const read = store.loadCollection.bind(store);
      const end = Date.now() + 15_000;
      store.loadCollection = async (type, ...selection) => {
        if (type.name === "EoChatMessage" && Date.now() < end) throw "locked";
        return read(type, ...selection);
      };
    },
  ],
])("a message that the office repeats %s is no second one", async (_, hinder) => {
  const driver = await new DriverOnTheRoad().startApp();
  driver.office.sendChatMessage(1, "Bridge closed");
  await settle(10_000);
  // The office has not heard that it arrived.
  Object.assign(driver.company.ChatMessages[0] ?? {}, { IsSent: false });
  void driver.session.stop();
  await settle();
  hinder(driver);
  void driver.session.start("qvsimulated", "user", driver.company.Operators[0]?.Password ?? "");
  await settle(30_000);
  driver.network.cut();
  await settle(90_000);
  expect(textsOf(driver.session.Chat.Items)).toEqual(["Bridge closed"]);
  expect(driver.company.ChatMessages).toMatchObject([{ IsSent: true }]);
});

test("a text that the office refuses is no longer on its way, and goes out again when the driver wants it", async () => {
  const driver = await new DriverOnTheRoad().startApp();
  const { Chat } = driver.session;
  const refused = vi.fn();
  Chat.OnChatMessageRefused.subscribeToEvent(null, refused);
  driver.network.passFrame = (frame) => frame.replaceAll("irSuccess", "irFailure");
  Chat.sendNewChatMessage("help");
  const [message] = Chat.Items;
  expect(message?.IsRefused).toBe(false);
  await settle(10_000);
  expect([message?.IsRefused, refused.mock.calls]).toEqual([true, [[message]]]);
  driver.network.passFrame = (frame) => frame;
  if (message) Chat.sendAgain(message);
  await settle(10_000);
  expect([message?.IsSent, message?.IsRefused]).toEqual([true, false]);
});

test("messages without a number are two", async () => {
  const driver = await new DriverOnTheRoad().startApp();
  driver.network.passFrame = (frame) => frame.replaceAll(/"MessageId":-?\d+,/g, "");
  for (const text of ["Bridge closed", "Bridge open"]) driver.office.sendChatMessage(1, text);
  await settle(10_000);
  expect(textsOf(driver.session.Chat.Items)).toEqual(["Bridge closed", "Bridge open"]);
});

test("a hundred messages are kept, and beyond that what the office has yet to get", async () => {
  const session = fakeTasksSession();
  session.Quorva.IsAuthenticated = false;
  const { Chat } = fakeChat(session);
  for (let i = 1; i <= 60; i++) {
    Chat.sendNewChatMessage(`from driver ${i}`);
    await Chat.addInBoundMessage(
      EoChatMessage.new({ OperatorId: 70, Inbound: true, ChatMessage: `from office ${i}` }),
    );
  }
  const kept = textsOf(Chat.Items);
  expect([kept.length, kept.filter((text) => text.startsWith("from driver")).length]).toEqual([100, 60]);
  expect(kept.slice(0, 2)).toEqual(["from driver 1", "from driver 2"]);
  expect(textsOf(session.DataStore.rows(EoChatMessage)).toSorted()).toEqual(kept.toSorted());

  for (let i = 61; i <= 101; i++) Chat.sendNewChatMessage(`from driver ${i}`);
  await Chat.addInBoundMessage(
    EoChatMessage.new({ OperatorId: 70, Inbound: true, ChatMessage: "the newest" }),
  );
  expect([Chat.Count, Chat.Items.at(-1)?.ChatMessage]).toEqual([102, "the newest"]);
});

test("who logs off after a dead zone waits for the office's answers only, whatever he has written there", async () => {
  const { session, network, company } = await new DriverOnTheRoad().startApp();
  await settle(30_000);
  network.isOnline = false;
  network.cut();
  const texts = Array.from({ length: 10 }, (_, i) => `Text ${i}`);
  for (const text of texts) session.Chat.sendNewChatMessage(text);
  await settle(10_000);
  network.isOnline = true;
  while (!session.Quorva.IsAuthenticated) await settle(100);
  session.requestStop();
  await settle(10_000);
  expect([session.Started, textsOf(company.ChatMessages)]).toEqual([false, texts]);
});
