import { once } from "node:events";
import { request, type ServerResponse } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { afterAll, afterEach, beforeEach, inject } from "vitest";
import { selfSignedCertificate } from "../../lib/testing/selfSignedCertificate";
import { serveApp } from "../../tools/serve.js";

/** The installed web app needs a certificate that its browser trusts. */
export const trustAll = ["--ignore-certificate-errors"];

export type WebServer = ReturnType<typeof useWebServer>;

/** The web server from which drivers get the web app, with TLS. Each test begins with the first of two builds on it. */
export function useWebServer() {
  const certificate = selfSignedCertificate();
  let newBuild: Awaited<ReturnType<typeof serveApp>> | undefined;
  let published: string;
  let server: Server;
  const state = {
    /** Requests for paths that hold this text get no answer, as without a network. */
    lost: undefined as string | undefined,
    /** Nobody gets an answer, and nobody hears so. */
    isSilent: false,

    get address() {
      return `https://127.0.0.1:${(server.address() as AddressInfo).port}/`;
    },

    /** From now on nothing of the build before is there. */
    async publishNewBuild() {
      newBuild ??= await serveOtherBuild();
      published = newBuild.address;
    },
  };

  afterAll(() => newBuild?.close());

  beforeEach(async () => {
    published = inject("address");
    Object.assign(state, { lost: undefined, isSilent: false });
    server = createServer(certificate, (incoming, answer) => {
      const { url = "" } = incoming;
      if (state.isSilent) return;
      if (state.lost !== undefined && url.includes(state.lost)) return void incoming.socket.destroy();
      pass(new URL(url, published), answer);
    }).listen(0, "127.0.0.1");
    await once(server, "listening");
  });
  afterEach(() => {
    server.closeAllConnections();
    server.close();
  });
  return state;
}

/** As many servers do, it answers with the start page where a file is gone. */
function pass(address: URL, answer: ServerResponse) {
  request(address, (found) => {
    if (found.statusCode === 404) return pass(new URL("/", address), answer);
    answer.writeHead(found.statusCode ?? 500, found.headers);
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
