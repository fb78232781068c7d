/*
 * Runs the tests of the WebKit configuration once dependencies and browser are provided; a failed
 * run or thrown error gives exit code 1.
 */
import { provideDependencies, provideWebKit, run, useNoCompany } from "./setup.js";

try {
  provideDependencies();
  provideWebKit();
  useNoCompany();
  if (!process.stdout.isTTY) process.env.NO_COLOR ??= "1";
  if (!run("npm exec --no -- vitest run --config vitest.webkit.config.ts", "inherit")) process.exitCode = 1;
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
