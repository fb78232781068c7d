/**
 * Keeps the web app's style, fonts, pictures, sounds and languages on the device. Pages and all other scripts come
 * from the network, so that no page ever runs with the scripts of another build.
 */

/** Written into the worker by the build, which thereby becomes a new one for the browser. */
declare const offlineFiles: { readonly version: string; readonly paths: readonly string[] };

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
}

const worker = self as unknown as WorkerScope;
const { version, paths } = offlineFiles;

worker.addEventListener("install", (event) => event.waitUntil(install()));
worker.addEventListener("activate", (event) => event.waitUntil(activate()));
worker.addEventListener("fetch", (event) => {
  // What is sent never is in the cache, and the page hears of its progress only without a worker in between.
  if (event.request.method === "GET") event.respondWith(answer(event));
});

/** Fails when a file can't be fetched: the worker in charge stays, and the next start tries again. */
async function install() {
  const cache = await caches.open(version);
  await Promise.all(
    paths.map(async (path) => {
      const response = await fetch(path, { cache: "no-cache" });
      if (response.ok) await cache.put(path, response);
    }),
  );
  await worker.skipWaiting();
}

async function activate() {
  const names = await caches.keys();
  await Promise.all(names.filter((name) => name !== version).map((name) => caches.delete(name)));
  await worker.registration.navigationPreload?.enable();
  await worker.clients.claim();
}

async function answer({ request, preloadResponse }: RequestEvent): Promise<Response> {
  // Scripts and fonts are asked for with other headers than those with which they were fetched.
  const kept = await caches.match(request, { ignoreVary: true });
  return kept ?? (await preloadResponse) ?? fetch(request);
}
