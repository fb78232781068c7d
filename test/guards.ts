import type { Page } from "playwright-core";

/** What has only just come up takes no taps. Waits until all that shows takes them. */
export const allIsSeen = (page: Page) =>
  page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ effect }) =>
          !(effect instanceof KeyframeEffect) ||
          !effect.getKeyframes().some((keyframe) => "pointerEvents" in keyframe),
      ),
  );

/** From now on whatever comes up counts as only just come up, however busy the machine is, until this is ended. */
export async function keepUnseen(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Animation.enable");
  await devtools.send("Animation.setPlaybackRate", { playbackRate: 0.0001 });
  return async () => {
    await devtools.send("Animation.setPlaybackRate", { playbackRate: 1 });
    await devtools.detach();
  };
}
