import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { serveApp } from "../tools/serve.js";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the built app answers, with a slash at the end. */
    address: string;
  }
}

/** Builds and serves the app once for all runs, in a folder of its own: a started app stays as it is. */
export default async function setup(project: TestProject) {
  const folder = await mkdtemp(join(tmpdir(), "app-"));
  const { address, close } = await serveApp(folder, 4273);
  project.provide("address", address);
  return async () => {
    await close();
    await rm(folder, { recursive: true, force: true });
  };
}
