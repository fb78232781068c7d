import { releaseName } from "../ui/buildSettings.ts";

/** What one host page has of its own; all else stands in the template. */
export interface Host {
  /** The page's file name without ".html", and that of its start script in `pages/start`. */
  readonly name: string;
  /** Markup for the head, ahead of every script and style sheet. */
  readonly head: readonly string[];
}

const meta = (name: string, content: string) => `<meta name="${name}" content="${content}">`;

/** The state page shows these items, one a line. */
const viewport = (...items: string[]) => `<meta name="viewport" id="vp" content="${items.join("")}">`;
const viewportWithCutouts = viewport(
  "user-scalable=no,width=device-width, height=device-height, minimum-scale=1.0, initial-scale=1.0, ",
  "maximum-scale=1.0, target-densitydpi=device-dpi, viewport-fit=cover",
);

/** What the page may load and from where, so that text which got into the markup can't run or send anything. */
const policy = (rules: Record<string, string>) => {
  const content = Object.entries(rules).map(([kind, sources]) => `${kind} ${sources}`);
  return `<meta http-equiv="Content-Security-Policy" content="${content.join("; ")}">`;
};

const rulesForAll = {
  "script-src": "'self'",
  // Pictures of the driver and of his company come from the device's file system, as "blob:".
  "img-src": "'self' data: blob:",
  // Only the company lookup knows the company's servers.
  "connect-src": "* ws: wss:",
};

const browserPolicy = policy({
  "default-src": "'self'",
  ...rulesForAll,
  "style-src": "'self'",
  "style-src-attr": "'unsafe-inline'",
  "object-src": "'none'",
  "base-uri": "'none'",
  "form-action": "'none'",
});

const nativePolicy = policy({
  // The shell may serve its own frames and files under any of these.
  "default-src": "* data: blob: file:",
  ...rulesForAll,
  "img-src": `${rulesForAll["img-src"]} file:`,
  "style-src": "'self' 'unsafe-inline'",
});

const homeScreen = [
  '<link rel="icon" href="/favicon.svg">',
  meta("mobile-web-app-capable", "yes"),
  meta("apple-mobile-web-app-capable", "yes"),
  meta("format-detection", "telephone=no"),
  meta("handheldFriendly", "True"),
];

const homeScreenOfBrowsers = [
  ...homeScreen,
  meta("application-name", "Karvo Derado"),
  meta("msapplication-TileColor", "#dd922a"),
  '<link rel="apple-touch-icon" sizes="114x114" href="/res/icon/114.png">',
  '<link rel="apple-touch-icon" sizes="72x72" href="/res/icon/72.png">',
  '<link rel="apple-touch-startup-image" href="/res/splash/ios/KVO2_Splash_640x1136_Portait.png">',
];

export const hosts: readonly Host[] = [
  {
    name: "index",
    head: [
      browserPolicy,
      // For whoever watches the web app from outside.
      meta("crash-report-release", releaseName),
      viewportWithCutouts,
      ...homeScreenOfBrowsers,
      meta("apple-mobile-web-app-status-bar-style", "black-translucent"),
      '<link rel="manifest" href="/manifest.json">',
    ],
  },
  {
    name: "uiFF",
    head: [
      browserPolicy,
      viewport(
        "user-scalable=no,width=device-width, height=device-height, minimum-scale=1.0, initial-scale=1.0, ",
        "target-densitydpi=device-dpi, maximum-scale=1.0",
      ),
      ...homeScreenOfBrowsers,
    ],
  },
  { name: "uipg", head: [nativePolicy, viewportWithCutouts, ...homeScreen] },
];

/**
 * The whole page of one host: the template with the host's head, its start script and every screen's section. Those
 * that the template doesn't name follow in the order of their names.
 */
export function renderHost(template: string, host: Host, sections: ReadonlyMap<string, string>): string {
  const start = `<script type="module" src="/pages/start/${host.name}.ts"></script>`;
  const others = new Set([...sections.keys()].sort());
  return template
    .replace("<!--head-->", () => [...host.head, start].join("\n    "))
    .replace(/<!--section:(\w+)-->/g, (_, name) => {
      others.delete(name);
      return sections.get(name) ?? "";
    })
    .replace("<!--other sections-->", () => [...others].map((name) => sections.get(name)).join("\n"));
}
