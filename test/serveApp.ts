import type { TestProject } from "vitest/node";
import { serveApp } from "../tools/serve.js";

declare module "vitest" {
  interface ProvidedContext {
    /** Where the built app answers, with a slash at the end. */
    address: string;
  }
}

/** Builds and serves the app once for all runs. */
export default async function setup(project: TestProject) {
  const { address, close } = await serveApp(4273);
  project.provide("address", address);
  return close;
}
