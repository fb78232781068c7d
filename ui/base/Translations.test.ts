import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { stubLocalStore } from "../../lib/testing/localStore";
import { english } from "../translations/english";
import { Translations } from "./Translations";

const dutch = { ...english, languageKey: "nl" };
const start = () => new Translations([dutch, english]);

let ofPhone: Map<string, string>;
let ofWindow: Map<string, string>;

beforeEach(() => {
  ofPhone = stubLocalStore();
  ofWindow = stubLocalStore("sessionStorage");
});
afterEach(() => {
  vi.unstubAllGlobals();
});

test.each([
  [["NL-be", "en"], "nl", dutch],
  [["fr-FR"], "fr", english],
  [[], "unspecified", english],
])("a first start on a phone that prefers %s keeps the key %s", (preferred, key, table) => {
  vi.stubGlobal("navigator", { languages: preferred });
  expect(start().Current).toBe(table);
  expect(ofPhone.get("language")).toBe(key);
});

test("the driver's choice reaches every subscriber at once and survives a restart", () => {
  const texts = start();
  const seen: string[] = [];
  texts.OnLanguageChanged.subscribeToEvent(null, () => seen.push(texts.Current.languageKey));
  texts.ChosenLanguageKey = "nl";
  expect(seen).toEqual(["nl"]);
  expect(start().Current).toBe(dutch);
});

test("a key without a language changes nothing on the screen", () => {
  vi.stubGlobal("navigator", { languages: ["en"] });
  ofPhone.set("language", "nl");
  const texts = start();
  const announce = vi.fn();
  texts.OnLanguageChanged.subscribeToEvent(null, announce);
  texts.ChosenLanguageKey = "EN";
  expect(texts.Current).toBe(dutch);
  expect(announce).not.toHaveBeenCalled();
  expect(texts.ChosenLanguageKey).toBe("en");
});

test("a language set for this window leaves the driver's own choice alone", () => {
  ofPhone.set("language", "nl");
  ofWindow.set("language", "nl");
  const texts = start();
  texts.ChosenLanguageKey = "en";
  expect(ofWindow.get("language")).toBe("en");
  expect(ofPhone.get("language")).toBe("nl");
  expect(start().Current).toBe(english);
});

test("a full store doesn't keep the driver from his language", () => {
  const texts = start();
  vi.spyOn(ofPhone, "set").mockImplementation(() => {
    throw new DOMException("The quota has been exceeded.", "QuotaExceededError");
  });
  texts.ChosenLanguageKey = "nl";
  expect(texts.Current).toBe(dutch);
});
