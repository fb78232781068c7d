import { expect, test, vi } from "vitest";
import { make } from "../../helpers/make";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { EoChatMessage } from "../chat/EoChatMessage";
import { EoTask } from "../tasks/records/EoTask";
import { EoUser } from "./user/EoUser";

const dayMs = 24 * 60 * 60_000;

test("once a day what has grown old goes; of a driver who has left only what the office lacks stays", async () => {
  vi.useFakeTimers();
  const store = new MemoryStore();
  const session = await memorySession(store);
  const upkeep = vi.fn();
  session.OnUpkeep.subscribeToEvent(null, upkeep);
  await logOn(session);
  const { Chat, CompanySettings, Tasks, Users } = session;
  CompanySettings.Item.VersionKarvo = "2055.4.99.#0";
  const ofCompany = CompanySettings.Item.Id;
  const drivers = [
    { name: "here", seen: Date.now() - 20 * dayMs, CompanyId: ofCompany },
    { name: "gone", seen: Date.now() - 26.5 * dayMs, CompanyId: ofCompany },
    { name: "elsewhere", seen: Date.now() - 26.5 * dayMs, CompanyId: ofCompany + 1 },
    { name: "unnoted", seen: 0, CompanyId: ofCompany },
    { name: "deleted", seen: Date.now(), CompanyId: ofCompany },
  ];
  for (const { name, seen, CompanyId } of drivers) {
    const user = make(EoUser, { Username: name, LastServerActivityTimestamp: seen });
    await store.persistObject(user);
    if (name === "deleted") await store.deleteObject(user.clone());
    const text = { CompanyId, UserId: user.Id };
    const unsent = EoChatMessage.new({ ...text, ChatMessage: `${name}, unsent` });
    unsent.RM_ChatMessageSend.IsDirty = true;
    await store.persistCollection([unsent, EoChatMessage.new({ ...text, ChatMessage: `${name}, sent` })]);
    await store.persistObject(make(EoTask, text));
  }
  await Promise.all([Users, Chat, Tasks].map((controller) => controller.loadSessionData()));
  const texts = () => store.rows(EoChatMessage).map(({ ChatMessage }) => ChatMessage);
  const passDays = async (days: number) => {
    // The phone slept: its timers stood still.
    vi.setSystemTime(Date.now() + days * dayMs);
    session.OnReturnToFront.triggerEvent(days * dayMs);
    await settle(20_000);
  };

  await settle(60_000);
  expect([upkeep.mock.calls.length, texts().length]).toEqual([1, 9]);
  const wrongClock = 1500;
  await passDays(wrongClock);
  await passDays(1 - wrongClock);
  await passDays(1);
  expect([upkeep.mock.calls.length, texts().length]).toEqual([4, 9]);
  await passDays(1);
  const unsent = drivers.map(({ name }) => `${name}, unsent`);
  expect(texts().toSorted()).toEqual([...unsent, "here, sent", "unnoted, sent"].toSorted());
  // A plan grows old sooner.
  expect(store.rows(EoTask)).toHaveLength(1);
  void session.stop();
  await settle();
  vi.useRealTimers();
});
