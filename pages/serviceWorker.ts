/**
 * Lets the web app start without a network. Pages and scripts come from the network as long as it answers; otherwise
 * the last build that is complete on the device starts, with its own scripts. Style, fonts, pictures and sounds always
 * come from the device.
 */

/** Written into the worker by the build, which thereby becomes a new one for the browser. */
declare const offlineFiles: {
  readonly version: string;
  /** The page itself: fetched, it might be that of a newer build already. */
  readonly page: string;
  /** What the page can't do without, each with its checksum. Their names tell their content. */
  readonly code: Readonly<Record<string, string>>;
  /** All else. */
  readonly media: readonly string[];
};

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface RequestEvent extends WorkerEvent {
  readonly request: Request;
  /** What the browser asked for while the worker was starting. */
  readonly preloadResponse?: Promise<Response | undefined>;
  respondWith(answer: Promise<Response>): void;
}

interface WorkerScope {
  readonly clients: { claim(): Promise<void> };
  readonly registration: { readonly navigationPreload?: { enable(): Promise<void> } };
  skipWaiting(): Promise<void>;
  addEventListener(type: "install" | "activate", listener: (event: WorkerEvent) => void): void;
  addEventListener(type: "fetch", listener: (event: RequestEvent) => void): void;
  addEventListener(type: "message", listener: (event: MessageEvent) => void): void;
}

const worker = self as unknown as WorkerScope;
const { version, page, code, media } = offlineFiles;

worker.addEventListener("install", (event) => event.waitUntil(install()));
worker.addEventListener("activate", (event) => event.waitUntil(activate()));
// The page that is at work tells its script. One of this build has no need of the build before.
worker.addEventListener("message", ({ data }) => {
  if (Object.keys(code).some((path) => addressOf(path) === data)) worker.skipWaiting();
});
worker.addEventListener("fetch", (event) => {
  const { method, mode, url, destination } = event.request;
  // What is sent never is in the cache, and the page hears of its progress only without a worker in between.
  if (method !== "GET" || !url.startsWith(addressOf("./"))) return;
  if (mode === "navigate" && appAddresses.includes(url.replace(/[?#].*/, ""))) {
    event.respondWith(answerPage(event));
  } else if (destination === "script") event.respondWith(answerScript(event));
  else event.respondWith(keptOrFresh(event));
});

const addressOf = (path: string) => new URL(path, location.href).href;
const pagePath = "index.html";
const appAddresses = ["./", pagePath].map(addressOf);

/** Pages and scripts that take longer than this start from the device. */
const patienceMs = 4000;
/** The last page has waited for the network in vain, so that its scripts need not. */
let isNetworkSilent = false;

/**
 * Fails when the network does: the worker in charge stays, and the next start goes on with what is missing. The page
 * comes last: a cache that has one holds a complete build.
 */
async function install() {
  const cache = await caches.open(version);
  const keepCode = async ([path, integrity]: [string, string]) =>
    cache.put(path, (await find(path)) ?? (await fetch(path, { integrity })));
  const keepMedia = async (path: string) => {
    const response = await fetch(path, { cache: "no-cache" });
    if (response.ok) await cache.put(path, response);
  };
  await Promise.all([...Object.entries(code).map(keepCode), ...media.map(keepMedia)]);
  const headers = { "content-type": "text/html; charset=utf-8" };
  await cache.put(pagePath, new Response(page, { headers }));
}

async function activate() {
  const names = await caches.keys();
  await Promise.all(names.filter((name) => name !== version).map((name) => caches.delete(name)));
  await worker.registration.navigationPreload?.enable();
  await worker.clients.claim();
}

async function answerPage(event: RequestEvent): Promise<Response> {
  const network = load(event);
  const fresh = await inTime(completePage(network));
  isNetworkSilent = !fresh;
  return fresh ?? (await lastPage()) ?? network;
}

async function answerScript(event: RequestEvent): Promise<Response> {
  if (isNetworkSilent) return keptOrFresh(event);
  const network = load(event);
  return (await inTime(complete(network, isCode))) ?? (await find(event.request)) ?? network;
}

const keptOrFresh = async (event: RequestEvent) => (await find(event.request)) ?? load(event);

const load = async ({ request, preloadResponse }: RequestEvent) => (await preloadResponse) ?? fetch(request);

/** Nothing when the network fails or is slow. */
function inTime(answer: Promise<Response | undefined>): Promise<Response | undefined> {
  const patience = new Promise<undefined>((resolve) => setTimeout(resolve, patienceMs));
  return Promise.race([answer, patience]).catch(() => undefined);
}

/** Waits for the end of the answer, so that nothing stops in the middle. */
async function complete(network: Promise<Response>, isWanted: (response: Response) => boolean) {
  const response = await network;
  if (!isWanted(response)) return undefined;
  await response.clone().arrayBuffer();
  return response;
}

const isPage = ({ ok, type }: Response) => ok || type === "opaqueredirect";
/** Many servers answer with their start page where a file is gone. */
const isCode = ({ ok, headers }: Response) => ok && !headers.get("content-type")?.includes("html");

/** A new build only starts when its scripts have arrived as well: the page alone would stay empty. */
async function completePage(network: Promise<Response>): Promise<Response | undefined> {
  const fresh = await complete(network, isPage);
  const markup = (await fresh?.clone().text()) ?? "";
  const paths = [...markup.matchAll(/"(\.\/[^"]+\.(?:js|css))"/g)].map(([, path = ""]) => path);
  const files = await Promise.all(
    paths.map(async (path) => (await find(path)) ?? complete(fetch(path), isCode)),
  );
  return files.every(Boolean) ? fresh : undefined;
}

/** Scripts and styles are named by their content, so that it doesn't matter whose build has kept them. */
const find = (file: Request | string) => caches.match(file, { ignoreVary: true });

/** That of the newest complete build, which may still wait for its turn. */
async function lastPage(): Promise<Response | undefined> {
  for (const build of (await caches.keys()).sort().reverse()) {
    const kept = await caches.match(pagePath, { cacheName: build });
    if (kept) return kept;
  }
  return undefined;
}
