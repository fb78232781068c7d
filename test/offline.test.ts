import { once } from "node:events";
import { request } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, inject, test } from "vitest";
import { selfSignedCertificate } from "../lib/testing/selfSignedCertificate";
import { useChromium } from "./chromium";

const browser = useChromium(["--ignore-certificate-errors"]);
let server: Server;
let address: string;
/** Requests for paths that hold this text get no answer. */
let lost: string | undefined;

beforeEach(async () => {
  lost = undefined;
  server = createServer(selfSignedCertificate(), (incoming, answer) => {
    if (lost !== undefined && incoming.url?.includes(lost)) return void incoming.socket.destroy();
    request(new URL(incoming.url ?? "", inject("address")), (found) => {
      answer.writeHead(found.statusCode ?? 500, found.headers);
      found.pipe(answer);
    }).end();
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  address = `https://127.0.0.1:${(server.address() as AddressInfo).port}/`;
});
afterEach(() => {
  server.closeAllConnections();
  server.close();
});

test("the web app has its style, fonts, sounds and languages without a connection", async () => {
  const { page } = await browser.open("index", undefined, { baseURL: address });
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  // The page loads once more, from the new worker.
  await page.waitForEvent("load");
  await page.locator("#login").waitFor();
  lost = "";
  const found = await page.evaluate(async () => {
    const style = document.querySelector<HTMLLinkElement>("link[rel=stylesheet]")?.href ?? "";
    const paths = [style, "content/sounds/task.mp3", "uiFF.html"];
    return Promise.all(
      paths.map((path) =>
        fetch(path).then(
          ({ ok }) => ok,
          () => false,
        ),
      ),
    );
  });
  expect(found).toEqual([true, true, false]);
  await page.evaluate(() => {
    m.Translations.ChosenLanguageKey = "cs";
  });
  await page.locator("html[lang=cs]").waitFor();
});

test("a worker that can't be installed leaves the page alone", async () => {
  lost = "task.mp3";
  const { page } = await browser.open("index", undefined, { baseURL: address });
  await page.locator("#login").waitFor();
  let loads = 0;
  page.on("load", () => loads++);
  await page.waitForTimeout(3000);
  expect([loads, await page.evaluate(() => navigator.serviceWorker.controller)]).toEqual([0, null]);
});
