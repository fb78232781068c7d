/*
 * Reads the pages, the style sheet and the scripts as plain text and compares the names found in
 * them, so a text key, icon or selector without a counterpart fails without a browser. The paths
 * are relative: the run has to start in the folder that holds both pages and ui.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { english } from "../ui/translations/textTable";

const filesIn = (folder: string, ending: string) =>
  readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(ending) && !file.endsWith(".test.ts"))
    .map((file) => readFileSync(join(folder, file), "utf8"));
const markup = filesIn("pages", ".html").join("\n");

test("every text that the markup names exists", () => {
  const groups: Record<string, Record<string, string>> = english.controllers;
  // Takes data-txt and data-txt-label alike; a value of a.b gives group a and key b.
  const names = [...markup.matchAll(/data-txt(?:-label)?="(\w+)\.(\w+)"/g)];
  // With no match at all, the next check would pass on an empty list.
  expect(names.length).toBeGreaterThan(0);
  // An empty text counts as missing too.
  expect(names.filter(([, group = "", key = ""]) => !groups[group]?.[key]).map(([name]) => name)).toEqual([]);
});

test("every icon in use has its glyph in the style sheet", () => {
  const style = readFileSync("pages/style/icons.css", "utf8");
  const used = [markup, ...filesIn("ui", ".ts")].join("\n");
  // A name that ends in a hyphen is put together at run time.
  const names = new Set(used.match(/\bfa-[a-z\d-]*[a-z\d]\b(?!-)/g));
  expect([...names].filter((name) => !style.includes(`.${name}::before`))).toEqual([]);
});

/** For buttons that a company's own page may have. */
const ofOthers = [".btnTask"];

test("every selector names ids and classes that something in the page has", () => {
  const sources = [...filesIn("ui", ".ts"), ...filesIn("pages", ".ts")].join("\n");
  const inMarkup =
    /\b(?:id|class(?:Name)?|containerCssId|buttons|cell|look) ?[=:] ?\$?\{?(?:"[^"]*"|`[^`]*`)/g;
  const setLater = /(?:toggleClass|setClasses|classList\.\w+)\([^)]*\)|^ +\w+: "/gm;
  const given = [markup, sources].flatMap((text) => [
    ...(text.match(inMarkup) ?? []),
    ...(text.match(setLater) ?? []),
  ]);
  // Splits into whole words, so class="a b" makes class, a and b known.
  const known = new Set(given.join(" ").match(/[\w-]+/g));

  const selectors = sources.matchAll(
    /(?:\$|\w*[sS]elector(?:All)?|closest|matches|onTapOf)(?:<\w+>)?\(\s*("[^"]*"|`[^`]*`)/g,
  );
  // An inserted expression becomes a space: #a .b${i} gives #a and .b.
  const sought = [...selectors].flatMap(
    ([, selector = ""]) => selector.replace(/\$\{[^}]*\}/g, " ").match(/[#.][a-z][\w-]*/gi) ?? [],
  );
  expect(sought.length).toBeGreaterThan(0);
  expect(sought.filter((name) => !known.has(name.slice(1)) && !ofOthers.includes(name))).toEqual([]);
});
