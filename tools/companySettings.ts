/*
 * Compares the VITE_ variables of a build with those that readSettings really reads, and stops the
 * build when one is left over.
 */
import type { Plugin } from "vite";
import { readSettings } from "../lib/settings.ts";

/** A slip in a company's settings fails its build, and not its drivers. */
export function companySettings(): Plugin {
  return {
    name: "company-settings",
    apply: "build",
    configResolved({ env, logger }) {
      const known = new Set<string>();
      // The names need no list of their own, as the proxy notes each one read. add returns the
      // set, which is truthy, so the value itself comes out.
      const noteNames = { get: (all: typeof env, name: string) => known.add(name) && all[name] };
      const { lookupServers } = readSettings(new Proxy(env, noteNames));
      const unknown = Object.keys(env).filter((name) => name.startsWith("VITE_") && !known.has(name));
      if (unknown.length) throw new Error(`There is no setting ${unknown.join(", ")}; see lib/settings.ts.`);
      logger.info(`The app asks ${lookupServers.join(" and ") || "nobody"} for its company's servers.`);
    },
  };
}
