import { build, type Rolldown } from "vite";

/** Builds a module with all that it imports as the app is built, exports included. Its own script comes first. */
export async function buildModule(input: string) {
  const built = await build({
    logLevel: "warn",
    envDir: false,
    build: { write: false, rolldownOptions: { input, preserveEntrySignatures: "strict" } },
  });
  return (built as Rolldown.RolldownOutput).output;
}
