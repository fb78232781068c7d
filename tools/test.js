import { provideChromium, provideDependencies, run, useNoCompany } from "./setup.js";

/** @param {string} command */
const succeeds = (command) => run(`npm exec --no -- ${command}`, "inherit");

try {
  provideDependencies();
  provideChromium();
  useNoCompany();
  if (!process.stdout.isTTY) process.env.NO_COLOR ??= "1";
  // All run, whatever the first ones find.
  const failedChecks = ["tsc", "biome check --error-on-warnings"].filter((check) => !succeeds(check));
  if (!succeeds("vitest run")) process.exitCode = 1;
  // The summary of the tests may be green and is all that one looks at.
  if (failedChecks.length) throw new Error(`Failed before the tests: ${failedChecks.join(", ")}`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
