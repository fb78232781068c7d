import { expect, test, vi } from "vitest";
import { make } from "../../helpers/make";
import { logOn, MemoryStore, memorySession, settle } from "../../testing/memorySession";
import { EoChatMessage } from "../chat/EoChatMessage";
import { EoUser } from "./user/EoUser";

const dayMs = 24 * 60 * 60_000;

test("once a day what has grown old goes; of a driver who has left only what the office lacks stays", async () => {
  vi.useFakeTimers();
  const store = new MemoryStore();
  const session = await memorySession(store);
  const upkeep = vi.fn();
  session.OnUpkeep.subscribeToEvent(null, upkeep);
  await logOn(session);
  const { Chat, CompanySettings, Users } = session;
  CompanySettings.Item.VersionKarvo = "2055.4.99.#0";
  const lastSeen = {
    here: Date.now() - 20 * dayMs,
    gone: Date.now() - 27 * dayMs,
    unnoted: 0,
    deleted: Date.now(),
  };
  for (const [name, LastServerActivityTimestamp] of Object.entries(lastSeen)) {
    const user = make(EoUser, { Username: name, LastServerActivityTimestamp });
    await store.persistObject(user);
    if (name === "deleted") await store.deleteObject(user.clone());
    const text = { CompanyId: CompanySettings.Item.Id, UserId: user.Id };
    const unsent = EoChatMessage.new({ ...text, ChatMessage: `${name}, unsent` });
    unsent.RM_ChatMessageSend.IsDirty = true;
    await store.persistCollection([unsent, EoChatMessage.new({ ...text, ChatMessage: `${name}, sent` })]);
  }
  await Promise.all([Users.loadSessionData(), Chat.loadSessionData()]);
  const texts = () => store.rows(EoChatMessage).map(({ ChatMessage }) => ChatMessage);

  await settle(60_000);
  expect([upkeep.mock.calls.length, texts().length]).toEqual([1, 7]);
  for (let day = 1; day <= 2; day++) {
    // The phone slept: its timers stood still.
    vi.setSystemTime(Date.now() + dayMs);
    session.OnReturnToFront.triggerEvent(dayMs);
    await settle(20_000);
    expect(upkeep).toHaveBeenCalledTimes(1 + day);
  }
  const ofOthers = ["here, unsent", "here, sent", "unnoted, unsent", "unnoted, sent"];
  expect(texts().toSorted()).toEqual([...ofOthers, "gone, unsent", "deleted, unsent"].toSorted());
  void session.stop();
  await settle();
  vi.useRealTimers();
});
