/** What one host page has of its own; all else stands in the template. */
export interface Host {
  /** The page's file name without ".html", and that of its start script in `pages/start`. */
  readonly name: string;
  /** Markup for the head, ahead of every script and style sheet. */
  readonly head: string;
}

const viewport = (items: string) => `<meta name="viewport" id="vp" content="${items}">`;

export const hosts: readonly Host[] = [
  { name: "index", head: viewport("width=device-width, initial-scale=1.0, viewport-fit=cover") },
  { name: "uiFF", head: viewport("width=device-width, initial-scale=1.0") },
  { name: "uipg", head: viewport("width=device-width, initial-scale=1.0, viewport-fit=cover") },
];

/** The whole page of one host: the template with the host's head and its start script. */
export function renderHost(template: string, host: Host): string {
  const start = `<script type="module" src="/pages/start/${host.name}.ts"></script>`;
  return template.replace("<!--head-->", () => `${host.head}\n    ${start}`);
}
