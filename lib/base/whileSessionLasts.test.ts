import { expect, test } from "vitest";
import { Delegate } from "./events";
import { EndedError } from "./KVOError";
import { whileSessionLasts } from "./whileSessionLasts";

test("who waits for an answer that never comes is told when the session ends", async () => {
  const session = { OnStopped: new Delegate("session") };
  const answer = whileSessionLasts(session, Promise.resolve("here"));
  const silence = whileSessionLasts(session, new Promise(() => {}));
  expect(await answer).toBe("here");
  session.OnStopped.triggerEvent();
  await expect(silence).rejects.toBeInstanceOf(EndedError);
  expect(session.OnStopped.SubscriberCount).toBe(0);
});
