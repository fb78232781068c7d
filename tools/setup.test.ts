/*
 * Checks two decisions of the set-up without running npm: which locked packages to install, and
 * whether a Node.js is new enough.
 */
import { expect, test } from "vitest";
import { nodeProblem, outdatedPackages } from "./setup.js";

const lock = {
  packages: {
    "": { version: "0.1.0" },
    "node_modules/a": { version: "1.0.0" },
    "node_modules/a/node_modules/@x/b": { version: "2.0.0" },
    "node_modules/only-on-another-system": { version: "1.0.0", optional: true },
  },
};

test.each([
  ["a fresh clone", {}, ["a", "@x/b"]],
  ["a package of an older version", { "node_modules/a": { version: "0.9.0" } }, ["a", "@x/b"]],
  ["a missing package", { "node_modules/a": { version: "1.0.0" } }, ["@x/b"]],
  ["all there", { ...lock.packages, "node_modules/only-on-another-system": undefined }, []],
])("finds what to install: %s", (_, packages, outdated) => {
  expect(outdatedPackages(lock, { packages: packages as typeof lock.packages })).toEqual(outdated);
});

// Versions compare by number: as text 20.9.0 would come after 20.19, but 9 is less than 19.
test.each([
  ["18.20.4", "You need Node.js 20.19 or later, and this is 18.20.4."],
  ["20.9.0", expect.stringContaining("20.9.0")],
  ["20.19.0", undefined],
  ["24.1.0", undefined],
])("says whether Node.js %s will do", (version, problem) => {
  expect(nodeProblem(version, ">=20.19")).toEqual(problem);
});
