import { expect, inject, onTestFinished, test } from "vitest";
import { WebKitWindow } from "./WebKitWindow";

declare global {
  /** What became of each sound. */
  var sounds: string[];
}

function followSounds() {
  globalThis.sounds = [];
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    const playing = play.call(this);
    playing.then(
      () => sounds.push("played"),
      ({ name }) => sounds.push(name),
    );
    return playing;
  };
}

test("the office's news can be heard as soon as the driver has touched the page", async () => {
  const phone = await WebKitWindow.open(`${inject("address")}index.html`);
  onTestFinished(phone.close);
  await phone.prepare(followSounds);
  await phone.until(() => m.Session.Initialized);
  const hearNews = async () => {
    await phone.run(() => m.Sound.playNotification(true));
    return phone.until(() => sounds.pop());
  };
  expect(await hearNews()).toBe("NotAllowedError");
  // As the app itself does to open the phone's own pictures.
  await phone.run(() => document.body.click());
  expect(await hearNews()).toBe("NotAllowedError");
  await phone.tap("#edCompanyId");
  // Right after a tap anything may be played.
  await phone.until(() => !navigator.userActivation.isActive);
  // Whether this machine can play it is another question.
  expect(await hearNews()).not.toBe("NotAllowedError");
});
