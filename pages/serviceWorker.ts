/**
 * Lets the web app start without a network. The page comes from the network as long as it answers; otherwise that of
 * the last build that is complete on the device starts. All else comes from the device where it has it.
 */

/** Written into the worker by the build, which thereby becomes a new one for the browser. */
declare const offlineFiles: {
  readonly version: string;
  /** The page itself: fetched, it might be that of a newer build already. */
  readonly page: string;
  /** What the page can't do without, each with its checksum. Their names tell their content. */
  readonly code: Readonly<Record<string, string>>;
  /** The scripts of the in-app tests, which no driver needs: they are kept as long as a run of them lasts. */
  readonly tests: readonly string[];
  /** All else. */
  readonly media: readonly string[];
};

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface RequestEvent extends WorkerEvent {
  readonly request: Request;
  respondWith(answer: Promise<Response>): void;
}

interface WorkerScope {
  readonly clients: { claim(): Promise<void> };
  readonly registration: { readonly navigationPreload?: { disable(): Promise<void> } };
  skipWaiting(): Promise<void>;
  addEventListener(type: "install" | "activate", listener: (event: WorkerEvent) => void): void;
  addEventListener(type: "fetch", listener: (event: RequestEvent) => void): void;
  addEventListener(type: "message", listener: (event: WorkerEvent & MessageEvent) => void): void;
}

const worker = self as unknown as WorkerScope;
const { version, page, code, tests, media } = offlineFiles;

worker.addEventListener("install", (event) => event.waitUntil(install()));
worker.addEventListener("activate", (event) => event.waitUntil(activate()));
// The page that is at work tells its script. One of this build has no need of the build before.
worker.addEventListener("message", (event) => {
  const { data, ports } = event;
  const answer = () => ports[0]?.postMessage(null);
  if (data === "test run begins") event.waitUntil(keepTests().finally(answer));
  if (data === "test run is over") event.waitUntil(caches.delete(testCache));
  if (Object.keys(code).some((path) => addressOf(path) === data)) worker.skipWaiting();
});
worker.addEventListener("fetch", (event) => {
  const { method, mode, url } = event.request;
  // What is sent never is in the cache, and the page hears of its progress only without a worker in between.
  if (method !== "GET" || !url.startsWith(addressOf("./"))) return;
  if (mode === "navigate" && appAddresses.includes(url.replace(/[?#].*/, ""))) {
    event.respondWith(answerPage(url));
  } else event.respondWith(keptOrFresh(event.request));
});

const addressOf = (path: string) => new URL(path, location.href).href;
const pagePath = "index.html";
const appAddresses = ["./", pagePath].map(addressOf);

/** Other folders of the host may have builds of their own, or other software that keeps something. */
const ownCaches = `${addressOf("./")} `;
const ownCache = ownCaches + version;
const testCache = `${ownCaches}tests`;

/** A page that takes longer than this starts from the device. */
const patienceMs = 4000;

/**
 * Fails when the network does: the worker in charge stays, and the next start goes on with what is missing. The page
 * comes last: a cache that has one holds a complete build.
 */
async function install() {
  const cache = await caches.open(ownCache);
  const keepCode = async ([path, integrity]: [string, string]) => {
    const kept = await find(path);
    const isOurs = kept && (await checksumOf(kept)) === integrity;
    await cache.put(path, isOurs ? kept : await fetch(path, { integrity }));
  };
  const keepMedia = async (path: string) => {
    const response = await fetch(path, { cache: "no-cache" });
    if (response.ok) await cache.put(path, response);
  };
  await Promise.all([...Object.entries(code).map(keepCode), ...media.map(keepMedia)]);
  const headers = { "content-type": "text/html; charset=utf-8" };
  await cache.put(pagePath, new Response(page, { headers }));
}

/** Any page of the host may have written something else into the cache. */
async function checksumOf(response: Response): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", await response.clone().arrayBuffer());
  return `sha256-${btoa(String.fromCharCode(...new Uint8Array(digest)))}`;
}

/** A run starts the app anew again and again, also where there is no network any more. */
const keepTests = async () => (await caches.open(testCache)).addAll([...tests]);

async function activate() {
  const others = (await builds()).filter((name) => name !== ownCache);
  await Promise.all(others.map((name) => caches.delete(name)));
  // Earlier builds had the browser ask for the page as well.
  await worker.registration.navigationPreload?.disable();
  await worker.clients.claim();
}

async function answerPage(url: string): Promise<Response> {
  // Without a word from its server the browser would show a page of its own cache for days.
  const network = fetch(url, { cache: "no-cache", redirect: "manual" });
  return (await inTime(completePage(network))) ?? (await lastPage()) ?? network;
}

const keptOrFresh = async (request: Request) => (await find(request)) ?? fetch(request);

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

/**
 * A new build only starts when its scripts have arrived as well: the page alone would stay empty. One without them is
 * not the app, but a notice of whoever runs the server.
 */
async function completePage(network: Promise<Response>): Promise<Response | undefined> {
  const fresh = await complete(network, isPage);
  if (!fresh?.ok) return fresh;
  const markup = await fresh.clone().text();
  const paths = [...markup.matchAll(/"(\.\/[^"]+\.(?:js|css))"/g)].map(([, path = ""]) => path);
  if (!paths.some((path) => path.startsWith("./scripts/"))) return undefined;
  const files = await Promise.all(
    paths.map(async (path) => (await find(path)) ?? complete(fetch(path), isCode)),
  );
  return files.every(Boolean) ? fresh : undefined;
}

/** Scripts and styles are named by their content, so that it doesn't matter which build has kept them. */
async function find(file: Request | string): Promise<Response | undefined> {
  try {
    for (const cacheName of await builds()) {
      const kept = await caches.match(file, { cacheName, ignoreVary: true });
      if (kept) return kept;
    }
  } catch {
    // On a damaged or full disk a browser may not read its caches any more. The network still has the app.
  }
  return undefined;
}

/** That of the newest complete build, which may still wait for its turn. */
const lastPage = () => find(pagePath);

/** The newest comes first. */
const builds = async () =>
  (await caches.keys())
    .filter((name) => name.startsWith(ownCaches))
    .sort()
    .reverse();
