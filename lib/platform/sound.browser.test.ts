import { test } from "vitest";
import { userEvent } from "vitest/browser";
import { browserSoundPlayer } from "./sound";

test("the first tap doesn't end the sound of a scan just before it", async () => {
  const player = browserSoundPlayer();
  const file = "/pages/public/content/sounds/success.mp3";
  // Whoever has pressed a key may be told something.
  await userEvent.keyboard("1");
  const playing = player?.play(file);
  player?.unlock?.([file]);
  await playing;
});
