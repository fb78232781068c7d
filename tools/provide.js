/*
 * Installs missing dependencies; on failure prints the message and exits with 1.
 */
import { provideDependencies } from "./setup.js";

try {
  provideDependencies();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
