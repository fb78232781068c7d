import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Plugin } from "vite";
import { hosts, renderHost } from "../pages/hosts.ts";

/** Gives the build one page for each host, all made from the one template. */
export function hostPages(): Plugin {
  const pages = new Map(hosts.map((host) => [resolve(`${host.name}.html`), host]));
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
      const read = (file: string) => {
        const path = resolve("pages", file);
        this.addWatchFile(path);
        return readFileSync(path, "utf8");
      };
      return renderHost(read("template.html"), host, (name) => read(`sections/${name}.html`).trim());
    },
  };
}
