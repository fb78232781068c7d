import { expect, test } from "vitest";
import { withSpareTexts } from "./allTexts";
import { defaultLanguage, languages } from "./languages";
import { english, type TextTable, textTable } from "./textTable";

/** English texts that drivers of another country say as well, or have always read so. */
const alsoSaid: Record<string, string[]> = {
  nl: ["Error", "Login", "Demo login", "Document scan", "Order", " ({0} orders)", "Barcode"],
  de: ["Login", "Demo login", "Material", "Name", "Barcode", "Neutral"],
  tr: [
    "Good id",
    "Karvo Derado practise mode",
    "Picture",
    "Scanned",
    "There are only old tasks",
    " ({0} orders)",
    "Barcode",
  ],
  pl: ["Login", "On", "Off", "Order"],
  ro: ["Accept", "subtotal"],
};
const saidEverywhere = ["OK", "TransFollow", "€ {0}"];

/** Drivers know these Turkish texts without their special letters. */
const withoutLetters = [
  "ActivityController.GpsDisabledDialogContent",
  "ActivityController.ManuallySelectActivityTitle",
  "ActivityController.QueryPreviousActivityTitle",
  "DeviceController.NewScanDocumentContentIos",
  "LoginPage.AndroidCertificateInstructionDetails",
  "LoginPage.CancelButtonCaption",
  "LoginPage.LogoffButtonCaption",
  "LoginPage.TxtConnecting1",
  "LoginPage.TxtTutorialMode2",
  "LoginPage.TxtTutorialMode3",
  "NotificationController.KarvoNeedsAttention",
  "NotificationController.NoCaption",
  "StateInfoPage.PicturesInfoCaption",
  "StateInfoPage.SendHardwareCodeMessageBody",
  "TaskController.NavigationAppWontStartDeviceCantGeocode",
  "TaskController.TakePictureErrorTitle",
  "UILibrary.CloseApplicationConfirmationContent",
  "UILibrary.CloseApplicationConfirmationTitle",
  "UILibrary.FactoryDefaultsFailedDialogContentDesktop",
  "UILibrary.FactoryDefaultsFailedDialogContentNativeShell",
  "UILibrary.UpdateAvailableDialogContentAndroid",
  "UILibrary.UpdateAvailableDialogContentIOS",
];
/** It leaves out the present activity. */
const withoutPlaceholder = "ActivityController.ManuallySelectActivityTitle";

test.each(languages.filter(({ load }) => load))("$languageName says what English says", async (language) => {
  const texts = textsOf(withSpareTexts(language, textTable(await language.load!())));
  const known = [...saidEverywhere, ...(alsoSaid[language.languageKey] ?? [])];
  const stripped = strippedWords([...texts.values()]);
  const isTurkish = language.languageKey === "tr";
  const problemsOf = ([name, original]: [string, string]) => {
    const text = texts.get(name) ?? "";
    const problems = {
      "is empty": !text.trim(),
      "fills in something else":
        marksOf(text) !== marksOf(original) && !(isTurkish && name === withoutPlaceholder),
      "is still English": text === original && !known.includes(text) && !isTechnical(name),
      "holds markup": /&\w*;|<\w/.test(text),
      "lacks special letters":
        wordsOf(text).some((word) => stripped.has(word)) && !(isTurkish && withoutLetters.includes(name)),
    };
    return Object.entries(problems).flatMap(([problem, isFound]) => (isFound ? `${name} ${problem}` : []));
  };
  expect([...textsOf(withSpareTexts(defaultLanguage, english))].flatMap(problemsOf)).toEqual([]);
});

/** By group and key; without the addresses, which a company may leave out. */
const textsOf = ({ controllers }: TextTable) =>
  new Map(
    Object.entries(controllers).flatMap(([group, texts]) =>
      Object.entries<string>(texts)
        .filter(([key]) => !key.endsWith("Url"))
        // Three Dutch texts that nobody shows write it so.
        .map(([key, text]): [string, string] => [`${group}.${key}`, text.replace(/& ?euml;/, "ë")]),
    ),
  );

/** The driver reads these out to the help desk. */
const isTechnical = (name: string) => name.startsWith("StateInfoPage.");

/** What the app fills in, and the semicolons at which it begins a new line. */
const marksOf = (text: string) =>
  text
    .match(/%\w+%|\{\d\}|;/g)
    ?.sort()
    .join();

const wordsOf = (text: string) => text.toLowerCase().match(/\p{L}{4,}/gu) ?? [];

/** Words that another text writes with special letters; in the last place a letter may be an ending of its own. */
function strippedWords(texts: string[]) {
  const words = new Set(texts.flatMap(wordsOf));
  words.delete("lange"); // German, and no "Länge".
  const strip = (word: string) =>
    word.normalize("NFD").replace(/\p{M}/gu, "").replaceAll("ı", "i").replaceAll("ł", "l");
  const hasLetters = (word: string) => strip(word.slice(0, -1)) !== word.slice(0, -1);
  return new Set(
    [...words]
      .filter(hasLetters)
      .map(strip)
      .filter((word) => words.has(word)),
  );
}
