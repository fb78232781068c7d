import { provideChromium, provideDependencies, run, useNoCompany } from "./setup.js";

/** All of them run, whatever the first ones find. The tests come last: their summary ends the output. */
const commands = ["tsc", "biome check --error-on-warnings", "vitest run"];

try {
  provideDependencies();
  provideChromium();
  useNoCompany();
  const failed = commands.filter((command) => !run(`npm exec --no -- ${command}`, "inherit"));
  if (failed.length) throw new Error(`Failed: ${failed.join(", ")}`);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
