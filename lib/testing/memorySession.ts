import { expect, onTestFinished, vi } from "vitest";
import { type Ajax, replaceTransport } from "../helpers/ajax";
import { cancelTimers } from "../helpers/timers";
import type { IDataStore } from "../library/dataStore/IDataStore";
import { kvoLibConstructor } from "../library/kvoLibConstructor";
import { EoQuorvaHost } from "../library/ruz/EoQuorvaHost";
import type { SessionController } from "../library/session/SessionController";
import { FakeDataStore } from "./fakeDataStore";
import { watchLeftovers } from "./sessionLeftovers";

export class MemoryStore extends FakeDataStore implements IDataStore {
  async initialize() {
    return true;
  }
  async deleteStore() {}
}

const unanswered = () => new Promise<never>(() => {});
const request = { abort() {} };
const upload = { ...request, onError: () => upload, onSuccess: () => upload, onProgress: () => upload };

/** A network on which nobody ever answers. */
export const silentNetwork: Ajax = {
  postJsonRequestReturnJsonString: () => request,
  postJsonRequest: unanswered,
  cancelJsonRequest() {},
  fixNonConformingJson: (text) => text,
  PostArrayBuffer: () => upload,
  KVOWebSocket: class {
    readonly readyState = 0;
    send() {}
    close() {}
  },
};

/**
 * The real session with all its controllers, started on a store in memory. No server answers: the test raises the
 * events of `Quorva` and `Ruz` in its place. Pass the store of an earlier session to test a restart, and a function
 * to prepare the session before it starts.
 */
export async function memorySession(
  store = new MemoryStore(),
  prepare?: (session: SessionController) => void,
): Promise<SessionController> {
  replaceTransport(silentNetwork);
  // A page that has just been opened has none, but here the session of an earlier test may have left some.
  cancelTimers("");
  const session = kvoLibConstructor("memory");
  Object.assign(session, { disableLoggingController: true });
  prepare?.(session);
  await session.initialize({ dataStoreInitializer: () => store });
  // The log begins to follow the session a moment after it was made.
  if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(1);
  checkLogoffs(session);
  return session;
}

/** Whatever the test is about, it fails when a session leaves something behind. */
function checkLogoffs(session: SessionController) {
  const found: string[] = [];
  let leftovers = (): string[] => [];
  session.OnStarted.subscribeToEvent(null, () => {
    leftovers = watchLeftovers(session);
  });
  session.OnStopped.subscribeToEvent(null, () => {
    // Only once all others have heard of it.
    queueMicrotask(() => found.push(...leftovers()));
  });
  onTestFinished(() => expect(found).toEqual([]));
}

/** Lets time pass on the fake clock; by default enough for a logoff. */
export const settle = (ms = 3000) => vi.advanceTimersByTimeAsync(ms);

/** A driver logs in, and the server accepts him. */
export async function logOn(session: SessionController, userName = "jan", password = "secret") {
  void session.start("1001", userName, password);
  await settle();
  session.Ruz.OnRuzCompanyLookup.triggerEvent("1001", [
    EoQuorvaHost.new({ CompanyId: "1001", Host: "server", HttpPort: 5263 }),
  ]);
  session.Quorva.OnAuthenticated.triggerEvent("Websocket");
  await settle();
}
