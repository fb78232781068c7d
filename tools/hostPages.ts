import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Plugin } from "vite";
import { hosts, renderHost } from "../pages/hosts.ts";

/** Gives the build one page for each host, all made from the one template. */
export function hostPages(): Plugin {
  const pages = new Map(hosts.map((host) => [resolve(`${host.name}.html`), host]));
  const template = resolve("pages/template.html");
  return {
    name: "host-pages",
    enforce: "pre",
    config: ({ build }) => ({
      build: { rolldownOptions: { input: build?.rolldownOptions?.input ? undefined : [...pages.keys()] } },
    }),
    resolveId: (id) => (pages.has(id) ? id : undefined),
    load(id) {
      const host = pages.get(id);
      if (!host) return;
      this.addWatchFile(template);
      return renderHost(readFileSync(template, "utf8"), host);
    },
  };
}
