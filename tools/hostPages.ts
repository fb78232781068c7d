import { readdirSync, readFileSync } from "node:fs";
import { basename, join, resolve } from "node:path";
import type { HtmlTagDescriptor, Plugin, Rolldown } from "vite";
import { type Host, hosts, renderHost } from "../pages/hosts.ts";

/** What the start scripts load. */
const app = resolve("ui/main.ts");
/** What the app fetches once its first page shows. */
const afterLogin = resolve("ui/pagesAfterLogin.ts");

/** Gives the build, and the server for developers, one page for each host, all made from the one template. */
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
      return host && renderPage(host, (path) => this.addWatchFile(path));
    },
    configureServer({ middlewares, transformIndexHtml }) {
      middlewares.use(async ({ url = "" }, answer, next) => {
        const path = url.replace(/[?#].*/, "").replace(/\/$/, "/index.html");
        const host = hosts.find(({ name }) => path === `/${name}.html`);
        if (!host) return next();
        try {
          const page = await transformIndexHtml(path, renderPage(host));
          answer.setHeader("content-type", "text/html").end(page);
        } catch (error) {
          // Otherwise the server would end with it.
          next(error);
        }
      });
    },
    transformIndexHtml: {
      order: "post",
      handler(_, { bundle = {} }) {
        const atOnce = scriptsOf(app, bundle);
        const later = [...scriptsOf(afterLogin, bundle)].filter((path) => !atOnce.has(path));
        return [...[...atOnce].map(fetchAtOnce), ...later.map(fetchLater)];
      },
    },
  };
}

function renderPage(host: Host, noteFile = (_path: string) => {}) {
  const read = (path: string) => {
    noteFile(resolve(path));
    return readFileSync(path, "utf8").trim();
  };
  const folder = "pages/sections";
  const sections = readdirSync(folder).map(
    (file) => [basename(file, ".html"), read(join(folder, file))] as const,
  );
  return renderHost(read("pages/template.html"), host, new Map(sections));
}

/** Named in the page, a script is fetched with the others instead of after the one that imports it. */
const fetchAtOnce = (path: string): HtmlTagDescriptor => ({
  tag: "link",
  attrs: { rel: "modulepreload", crossorigin: true, href: `./${path}` },
  injectTo: "head",
});

/** Only named: the offline worker starts no build without it. */
const fetchLater = (path: string): HtmlTagDescriptor => ({
  tag: "meta",
  attrs: { name: "needed-later", content: `./${path}` },
  injectTo: "head",
});

/** The script of the module and those that it can't do without. */
function scriptsOf(module: string, bundle: Rolldown.OutputBundle): Set<string> {
  const found = new Set<string>();
  const add = (path: string) => {
    const script = bundle[path];
    if (found.has(path) || script?.type !== "chunk") return;
    found.add(path);
    script.imports.forEach(add);
  };
  const isSought = (file: Rolldown.OutputAsset | Rolldown.OutputChunk) =>
    file.type === "chunk" && file.facadeModuleId === module;
  add(Object.values(bundle).find(isSought)?.fileName ?? "");
  return found;
}
