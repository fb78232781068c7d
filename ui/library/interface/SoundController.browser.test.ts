/*
 * Runs the sound controller against a simulated iPhone, a simulated Android phone and a plain
 * browser, on a fake clock. The simulated players write what they are asked to play into one
 * shared list, while the browser tests remove the phone and spy on the media element instead.
 * Together the tests cover muting, the choice of sound, failed playback and the repeat.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { TaskCurrentChangedSoundOption } from "../../../lib/library/session/companySettings/options";
import { memorySession, settle } from "../../../lib/testing/memorySession";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { androidPhone, iPhone, SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { SoundController } from "./SoundController";

const played: string[] = [];
const sounds = {
  soundPlayer: { play: async (file: string) => void played.push(file) },
  beeper: { beep: () => void played.push("beep") },
  vibration: { vibrate: (pattern: readonly number[]) => void played.push(`vibration ${pattern}`) },
};
let phone: SimulatedPhone;

beforeEach(() => {
  // The clock is faked before a controller exists, so its timers and remembered moments both
  // follow the time that a test sets.
  vi.useFakeTimers();
  played.length = 0;
  phone = new SimulatedPhone({ device: iPhone(), ...sounds });
});
afterEach(() => {
  phone.remove();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

async function openSound() {
  const session = await memorySession();
  const sound = new SoundController(session);
  await sound.initialize();
  return { session, sound };
}

test("a burst of events gives one sound, except where each has to be heard", async () => {
  const { sound } = await openSound();
  // The list is emptied after the wait and read right after the call, so the number counts this
  // one signal. That works because the simulated player adds the file before anything is awaited.
  const playAfter = async (ms: number, force = false) => {
    await settle(ms);
    played.length = 0;
    sound.playSuccess(force);
    return played.length;
  };
  expect(await playAfter(0)).toBe(1);
  expect(await playAfter(1000, true)).toBe(1);
  // The forced sound at 1000 ms did not restart the mute. Now 2999 ms have passed since the first
  // one, just short of the 3000; one more millisecond lets the next sound through.
  expect(await playAfter(1999)).toBe(0);
  expect(await playAfter(1)).toBe(1);
  // The clock now lies before the remembered moment. The signal has to sound all the same, not
  // stay silent until the clock has caught up.
  vi.setSystemTime(0);
  expect(await playAfter(0)).toBe(1);
});

test("news is the driver's own notification sound on Android, and one of the app's elsewhere", async () => {
  const { sound } = await openSound();
  sound.playNotification();
  Object.assign(phone.shell, { device: androidPhone() });
  // Forced, because the notification two lines up has just started the mute for the same key.
  sound.playNotification(true);
  expect(played).toEqual(["content/sounds/task.mp3", "beep", "vibration 100,100,100,100,200"]);
});

test("a browser plays the app's own sounds, and is silent until it may", async () => {
  phone.remove();
  const heard: string[] = [];
  const play = vi.spyOn(HTMLMediaElement.prototype, "play").mockImplementation(async function (
    this: HTMLAudioElement,
  ) {
    heard.push(new URL(this.src).pathname);
  });
  const { session, sound } = await openSound();
  const failed = vi.fn();
  session.OnException.subscribeToEvent(null, failed);
  sound.playNotification();
  // From here on playing is refused and no longer adds to the heard list. A failure has its own
  // mute key, so the notification before it doesn't silence it, and the refusal must not reach the
  // session as an exception.
  play.mockRejectedValue(new DOMException("", "NotAllowedError"));
  sound.playFailure();
  await settle(10);
  expect([heard, failed.mock.calls]).toEqual([[expect.stringMatching(/content\/sounds\/task.mp3$/)], []]);
});

test("a browser fetches the sound of a scan once, and again only when that has failed", async () => {
  phone.remove();
  const play = vi.spyOn(HTMLMediaElement.prototype, "play").mockResolvedValue();
  const { sound } = await openSound();
  const players = async () => {
    sound.playSuccess(true);
    await settle(10);
    // Counts the different audio elements on which play was called: 1 means that the same element
    // was used again.
    return new Set(play.mock.contexts).size;
  };
  const load = vi.spyOn(HTMLMediaElement.prototype, "load").mockReturnValue();
  const error = vi.spyOn(HTMLMediaElement.prototype, "error", "get").mockReturnValue(null);
  expect([await players(), await players()]).toEqual([1, 1]);
  expect(load).not.toHaveBeenCalled();
  // Only the next reading of the error gives one; after that it is null again. So of the two
  // sounds that follow just the first may load anew, on the same element.
  error.mockReturnValueOnce({} as MediaError);
  expect([await players(), await players()]).toEqual([1, 1]);
  expect(load).toHaveBeenCalledTimes(1);
});

test("where the company wants it, a changed stop sounds until the driver touches his phone", async () => {
  const { session, sound } = await openSound();
  session.State = sessionIn("working");
  session.CompanySettings.Item.TaskCurrentChangedSound = TaskCurrentChangedSoundOption.Repeat;
  sound.playTaskNotification();
  // One sound at once and repeats after 6 and 12 seconds make three. The touch then cancels the
  // timer, so another 12 seconds add none.
  await settle(12_000);
  expect(played).toHaveLength(3);
  window.dispatchEvent(new Event("pointerdown"));
  await settle(12_000);
  expect([played.length, sound.SoundRepeatActive]).toEqual([3, false]);
});
