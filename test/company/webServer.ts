import { createHash, X509Certificate } from "node:crypto";
import { once } from "node:events";
import { request, type ServerResponse } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeEach, inject } from "vitest";
import { selfSignedCertificate } from "../../lib/testing/selfSignedCertificate";
import { serveApp } from "../../tools/serve.js";

const certificate = selfSignedCertificate();
const serverKey = new X509Certificate(certificate.cert).publicKey.export({ type: "spki", format: "der" });

/**
 * The installed web app needs a certificate that its browser trusts, and with an error that it only overlooks the browser
 * keeps nothing in its own cache.
 */
export const trustAll = [
  "--ignore-certificate-errors",
  `--ignore-certificate-errors-spki-list=${createHash("sha256").update(serverKey).digest("base64")}`,
];

/** Waits until the browser has all files of the web app: from then on it needs no network. */
export const appIsKept = (page: Page) => page.evaluate(() => navigator.serviceWorker.ready.then(() => true));

export type WebServer = ReturnType<typeof useWebServer>;

/**
 * The web server from which drivers get the web app, with TLS. Like many, it says how old its files are, and not for how
 * long they hold. Each test begins with the first of two builds on it.
 */
export function useWebServer() {
  let newBuild: Awaited<ReturnType<typeof serveApp>> | undefined;
  /** The newest build in each folder. */
  let published: Record<string, string>;
  let server: Server;
  const state = {
    /** Requests for paths that hold this text get no answer, as without a network. */
    lost: undefined as string | undefined,
    /** Nobody gets an answer, and nobody hears so. */
    isSilent: false,
    /** Stands in place of every page. */
    notice: undefined as string | undefined,

    get address() {
      return `https://127.0.0.1:${(server.address() as AddressInfo).port}/`;
    },

    /** From now on nothing of the build before is there. */
    async publishNewBuild(folder = "/") {
      newBuild ??= await serveOtherBuild();
      published[folder] = newBuild.address;
    },
  };

  afterAll(() => newBuild?.close());

  beforeEach(async () => {
    published = { "/": inject("address") };
    Object.assign(state, { lost: undefined, isSilent: false, notice: undefined });
    server = createServer(certificate, (incoming, answer) => {
      const { url = "", headers } = incoming;
      if (state.isSilent) return;
      if (state.lost !== undefined && url.includes(state.lost)) return void incoming.socket.destroy();
      if (state.notice && headers.accept?.includes("html")) return void answer.end(state.notice);
      const folder = Object.keys(published).findLast((name) => url.startsWith(name)) ?? "/";
      pass(new URL(url.slice(folder.length), published[folder]), answer);
    }).listen(0, "127.0.0.1");
    await once(server, "listening");
  });
  afterEach(() => {
    server.closeAllConnections();
    server.close();
  });
  return state;
}

const twoMonthsAgo = new Date(Date.now() - 60 * 86_400_000).toUTCString();

/** As many servers do, it answers with the start page where a file is gone. */
function pass(address: URL, answer: ServerResponse) {
  request(address, (found) => {
    if (found.statusCode === 404) return pass(new URL("/", address), answer);
    const { "cache-control": _, etag, ...headers } = found.headers;
    answer.writeHead(found.statusCode ?? 500, { ...headers, "last-modified": twoMonthsAgo });
    found.pipe(answer);
  }).end();
}

/** A build differs when its settings do. */
async function serveOtherBuild() {
  process.env.VITE_HELP_MORE_INFO = "https://new.invalid/";
  try {
    return await serveApp(4473);
  } finally {
    delete process.env.VITE_HELP_MORE_INFO;
  }
}
