import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type { AxeResults } from "axe-core";
import type { Page } from "playwright-core";
import { languages } from "../ui/translations/languages";
import { layoutProblems } from "./layoutProblems";

const axeSource = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8");

const views = {
  portrait: { width: 390, height: 780 },
  narrow: { width: 320, height: 568 },
  landscape: { width: 667, height: 375 },
  tablet: { width: 1024, height: 768 },
};
const themes = ["light", "dark"];

/**
 * What is wrong with the screen that shows, for a driver with any phone, light or dark, and with texts twice as
 * large. Give the screen a name to see it: with `SCREENSHOTS=folder` set, its pictures are saved there.
 *
 *     expect(await problemsOf(page, "login")).toEqual([]);
 */
export async function problemsOf(page: Page, name?: string): Promise<string[]> {
  const before = page.viewportSize();
  const wasDark = await page.evaluate(() => document.body.classList.contains("ui-dark-mode"));
  const problems: string[] = [];
  // No colour is caught on its way to another.
  await page.emulateMedia({ reducedMotion: "reduce" });
  // What had begun before goes on.
  await page.waitForFunction(() => !document.getAnimations().some((one) => one instanceof CSSTransition));
  for (const [view, size] of Object.entries(views)) {
    await resize(page, size);
    problems.push(...(await layoutProblemsIn(page, view)));
    for (const theme of themes) {
      await setTheme(page, theme === "dark");
      await save(page, name, `${view}-${theme}`);
      // Colours and names are the same in every view.
      if (view === "portrait") problems.push(...(await axeProblems(page, theme)));
    }
  }
  await setTheme(page, wasDark);
  problems.push(...(await problemsOfLargeTexts(page, name)));
  if (before) await resize(page, before);
  await page.emulateMedia({ reducedMotion: null });
  return problems;
}

/** What is wrong with the texts of the screen on the narrowest phone, as they are and twice as large. */
export async function textProblemsOf(page: Page, name?: string): Promise<string[]> {
  await resize(page, views.narrow);
  await save(page, name, "narrow");
  return [...(await layoutProblemsIn(page, "narrow")), ...(await problemsOfLargeTexts(page, name))];
}

/** The same in each language of the app, which then is as before. */
export async function textProblemsInAllLanguages(page: Page, name: string): Promise<string[]> {
  const before = await page.evaluate(() => document.documentElement.lang);
  const problems: string[] = [];
  for (const { languageKey } of languages) {
    await chooseLanguage(page, languageKey);
    problems.push(...(await textProblemsOf(page, `${name}-${languageKey}`)));
  }
  await chooseLanguage(page, before);
  return problems;
}

async function chooseLanguage(page: Page, languageKey: string) {
  await page.evaluate((key) => void Object.assign(m.Translations, { ChosenLanguageKey: key }), languageKey);
  await page.locator(`html[lang=${languageKey}]`).waitFor();
}

const setTheme = (page: Page, isDark: boolean) =>
  page.evaluate((dark) => document.body.classList.toggle("ui-dark-mode", dark), isDark);

/** The header follows a moment after the phone was turned. */
async function resize(page: Page, size: { width: number; height: number }) {
  await page.setViewportSize(size);
  await page.waitForFunction(
    () => document.body.classList.contains("landscape") === innerWidth > innerHeight,
  );
}

async function problemsOfLargeTexts(page: Page, name?: string) {
  await resize(page, views.narrow);
  const setTextSize = (fontSize: string) =>
    page.evaluate(
      (size) => Object.assign(document.documentElement.style, { fontSize: size }) && undefined,
      fontSize,
    );
  await setTextSize("200%");
  await save(page, name, "large-texts");
  const problems = await layoutProblemsIn(page, "texts at 200 %");
  await setTextSize("");
  return problems;
}

async function layoutProblemsIn(page: Page, view: string) {
  return (await page.evaluate(layoutProblems)).map((problem) => `${view}: ${problem}`);
}

async function save(page: Page, name: string | undefined, view: string) {
  const folder = process.env.SCREENSHOTS;
  if (folder && name) await page.screenshot({ path: join(folder, `${name}-${view}.png`) });
}

async function axeProblems(page: Page, theme: string): Promise<string[]> {
  await page.evaluate(axeSource);
  const { violations } = await page.evaluate(() =>
    (globalThis as unknown as { axe: { run(options: object): Promise<AxeResults> } }).axe.run({
      runOnly: ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa"],
      // The app keeps its own size under two fingers; texts follow the size that is set in the phone.
      rules: { "meta-viewport": { enabled: false } },
    }),
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${theme}: ${id}: ${html} ${failureSummary}`),
  );
}
