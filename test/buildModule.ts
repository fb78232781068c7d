import { build, type Rolldown } from "vite";

/** Builds a module as the app is built, exports included. Its script, with all that it imports, comes first. */
export async function buildModule(input: string) {
  const built = await build({
    logLevel: "warn",
    envDir: false,
    build: {
      write: false,
      rolldownOptions: { input, output: { codeSplitting: false }, preserveEntrySignatures: "strict" },
    },
  });
  return (built as Rolldown.RolldownOutput).output;
}
