/*
 * Checks how a language is picked, fetched, stored and announced. Dutch is the default language
 * under another key with a mocked `load`, so each test decides when its texts come, or whether
 * they do. Two stubbed stores hold the key, one for the phone and one for the window. Calling
 * `start` again on the same stores plays a restart of the app.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { stubLocalStore } from "../../lib/testing/localStore";
import * as texts from "../translations/english";
import { defaultLanguage, type Language } from "../translations/languages";
import { Translations } from "./Translations";

const loadDutch = vi.fn<NonNullable<Language["load"]>>();
const dutch: Language = { ...defaultLanguage, languageKey: "nl", load: loadDutch };

let ofPhone: Map<string, string>;
let ofWindow: Map<string, string>;

beforeEach(() => {
  ofPhone = stubLocalStore();
  ofWindow = stubLocalStore("sessionStorage");
  loadDutch.mockReset().mockResolvedValue(texts);
  vi.stubGlobal("navigator", { languages: ["en"] });
});
afterEach(() => {
  // The test with fake timers would otherwise leave the next one waiting for a timeout that never
  // fires.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Waits for the first choice to settle, so that an event awaited afterwards comes from the test's
 * own choice.
 */
async function start() {
  const translations = new Translations([dutch, defaultLanguage]);
  await translations.whenStarted;
  return translations;
}

// "fr" has no language in the list: the phone's key is stored all the same, and the texts stay
// English.
test.each([
  [["NL-be", "en"], "nl", "nl"],
  [["fr-FR"], "fr", "en"],
  [[], "unspecified", "en"],
])("a first start on a phone that prefers %s keeps the key %s", async (preferred, key, shown) => {
  vi.stubGlobal("navigator", { languages: preferred });
  expect((await start()).Current.languageKey).toBe(shown);
  expect(ofPhone.get("language")).toBe(key);
});

test("the driver's choice reaches every subscriber and survives a restart", async () => {
  const translations = await start();
  const seen: string[] = [];
  translations.OnLanguageChanged.subscribeToEvent(null, () => seen.push(translations.Current.languageKey));
  translations.ChosenLanguageKey = "nl";
  await translations.OnLanguageChanged.next();
  expect(seen).toEqual(["nl"]);
  expect((await start()).Current.languageKey).toBe("nl");
});

test.each([
  ["can't be fetched", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["doesn't come", () => new Promise<never>(() => {})],
])("a language that %s leaves the present one, and the next try gets it", async (_, load) => {
  vi.useFakeTimers();
  const translations = await start();
  // Holds for one call only; the second choice gets the texts that `beforeEach` set.
  loadDutch.mockImplementationOnce(load);
  translations.ChosenLanguageKey = "nl";
  // Taken before the clock moves, or the event could pass with nobody waiting. The 15 seconds are
  // the longest wait for texts.
  const isMissing = translations.OnLanguageMissing.next();
  await vi.advanceTimersByTimeAsync(15_000);
  await isMissing;
  expect(translations.MissingLanguage).toBe(dutch);
  // The key is stored only once the texts are there, so a restart doesn't ask for the missing
  // language.
  expect([translations.Current.languageKey, ofPhone.get("language")]).toEqual(["en", "en"]);
  translations.ChosenLanguageKey = "nl";
  await translations.OnLanguageChanged.next();
  expect([translations.Current.languageKey, translations.MissingLanguage]).toEqual(["nl", undefined]);
});

test("a driver who changes his mind while a language is on its way keeps the last one", async () => {
  const translations = await start();
  const slowly = new Promise<typeof texts>((resolve) => setTimeout(resolve, 1, texts));
  loadDutch.mockReturnValueOnce(slowly);
  translations.ChosenLanguageKey = "nl";
  // When the Dutch texts arrive, the chosen language is English, so they are dropped.
  translations.ChosenLanguageKey = "en";
  await slowly;
  await null; // The service hears of it after us.
  expect([translations.Current.languageKey, ofPhone.get("language")]).toEqual(["en", "en"]);
});

test("a key without a language changes nothing on the screen", async () => {
  ofPhone.set("language", "nl");
  const translations = await start();
  const announce = vi.fn();
  translations.OnLanguageChanged.subscribeToEvent(null, announce);
  // No language answers to "EN", so the browser's key "en" is stored at once, without an event,
  // while Dutch stays on the screen.
  translations.ChosenLanguageKey = "EN";
  expect(translations.Current.languageKey).toBe("nl");
  expect(announce).not.toHaveBeenCalled();
  expect(translations.ChosenLanguageKey).toBe("en");
});

test("a language set for this window leaves the driver's own choice alone", async () => {
  ofPhone.set("language", "nl");
  // With a key in the window's store, a new choice is written there, and the next start reads it
  // before the phone's.
  ofWindow.set("language", "nl");
  const translations = await start();
  translations.ChosenLanguageKey = "en";
  await translations.OnLanguageChanged.next();
  expect(ofWindow.get("language")).toBe("en");
  expect(ofPhone.get("language")).toBe("nl");
  expect((await start()).Current.languageKey).toBe("en");
});

test("a full store doesn't keep the driver from his language", async () => {
  const translations = await start();
  // If this error came through, the choice would end before the texts are set, and the event
  // awaited below would never fire.
  vi.spyOn(ofPhone, "set").mockImplementation(() => {
    throw new DOMException("The quota has been exceeded.", "QuotaExceededError");
  });
  translations.ChosenLanguageKey = "nl";
  await translations.OnLanguageChanged.next();
  expect(translations.Current.languageKey).toBe("nl");
});
