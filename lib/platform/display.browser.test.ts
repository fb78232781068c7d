/*
 * Checks that a page counts as landscape only if the media query matches and the screen's type,
 * where there is one, doesn't begin with "portrait".
 */
import { afterEach, expect, test, vi } from "vitest";
import { browserOrientation } from "./display";

afterEach(() => vi.restoreAllMocks());

test.each<[held: string, screenIs: OrientationType | undefined, isWide: boolean, isLandscape: boolean]>([
  ["upright, with its keyboard open", "portrait-primary", true, false],
  ["sideways", "landscape-primary", true, true],
  ["by an older browser", undefined, true, true],
  ["as a narrow window of a desk", "landscape-primary", false, false],
])("a page that is held %s", (_, type, matches, isLandscape) => {
  // Has to come before `browserOrientation()`, which calls `matchMedia` as soon as it runs.
  vi.spyOn(globalThis, "matchMedia").mockReturnValue({ matches } as MediaQueryList);
  vi.spyOn(screen, "orientation", "get").mockReturnValue((type && { type }) as ScreenOrientation);
  expect(browserOrientation()?.isLandscape()).toBe(isLandscape);
});
