import type { TestProject } from "vitest/node";
import { ScriptedServer } from "./scriptedServer";

declare module "vitest" {
  interface ProvidedContext {
    /** Port of a server that breaks off the first upload of each picture after 40,000 bytes. */
    pictureServer: number;
  }
}

export default async function setup(project: TestProject) {
  const server = await new ScriptedServer().listen();
  server.script.cutUploadsAt = 40_000;
  project.provide("pictureServer", server.address.port);
  return () => server.close();
}
