/*
 * Starts, builds and serves the app the way a company or a developer does, and weighs the scripts
 * of its login page. The first two tests run the project's own commands as child processes in a
 * temporary copy, which comes without node_modules; each brings them in its own way and removes
 * the copy in a finally block. The other two need only a Vite server or a plain browser page.
 */
import { type ChildProcessByStdio, spawn, spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { cp, mkdtemp, readdir, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { Readable } from "node:stream";
import { gzipSync } from "node:zlib";
import { createServer } from "vite";
import { expect, test, vi } from "vitest";
import { useChromium } from "./chromium";
import { driverAt } from "./company/driversApp";

const browser = useChromium();

/**
 * They become the copy's .env file. The build test meets two of them again: the server in what the
 * build prints, and the store id in the banner of index.html.
 */
const settings = "VITE_LOOKUP_SERVER_1=localhost:1\nVITE_TEST_PASSWORD=other\nVITE_APP_STORE_ID=1234567890\n";

/** A copy of the project in which a company has left its settings. */
async function copyForCompany() {
  const folder = await mkdtemp(join(tmpdir(), "company-"));
  const parts = [
    "lib",
    "ui",
    "pages",
    "tools",
    "package.json",
    "package-lock.json",
    "tsconfig.json",
    "vite.config.ts",
  ];
  await Promise.all(parts.map((part) => cp(part, join(folder, part), { recursive: true })));
  await writeFile(join(folder, ".env"), settings);
  return folder;
}

/** What it has printed when it is ready. */
async function outputOf(app: ChildProcessByStdio<null, Readable, null>) {
  let output = "";
  app.stdout.on("data", (part) => {
    // Output comes in pieces of any size. Gathered in one string, a "Ctrl+C" that is split over
    // two of them is found all the same.
    output += part;
  });
  await vi.waitUntil(() => output.includes("Ctrl+C"), { timeout: 20_000 });
  return output;
}

test("a started app lets in whom it names, in a company's folder as well, and leaves the company's build alone", async () => {
  const folder = await copyForCompany();
  await symlink(resolve("node_modules"), join(folder, "node_modules"));
  const env = { ...process.env, VITE_LOOKUP_SERVER_2: "localhost:1", PORT: "4373" };
  const app = spawn("node", ["tools/start.js"], { cwd: folder, env, stdio: ["ignore", "pipe", "inherit"] });
  try {
    // Takes the address after "Open" and the three quoted words of the next line. If nothing
    // matches, the empty array leaves all four undefined.
    const printed = /Open (\S+)\n.*"(.+)".*"(.+)".*"(.+)"/.exec(await outputOf(app)) ?? [];
    const [, address, companyId, userName, password] = printed;
    const { page } = await browser.open("uiFF", undefined, { baseURL: address });
    const driver = driverAt(() => page);
    await driver.logIn(password, userName, companyId);
    await driver.tasksShow();
    expect(await readdir(folder)).not.toContain("dist");
  } finally {
    app.kill();
    // Removes the link to node_modules, not the folder that it points to.
    await rm(folder, { recursive: true });
  }
});

test("a company's build installs what it needs, and says for which servers it is or which setting can't work", async () => {
  const folder = await copyForCompany();
  // What there is to install comes from here, and not from the network.
  const npm = `#!/bin/sh\ntest "$1" = install && ln -s "${resolve("node_modules")}" node_modules\n`;
  await writeFile(join(folder, "npm"), npm, { mode: 0o755 });
  const build = (settings: Record<string, string>) => {
    // The copy's folder stands first, so that a call of npm finds the script written above and not
    // the real one.
    const PATH = [folder, join(folder, "node_modules/.bin"), process.env.PATH].join(":");
    const env = { ...process.env, ...settings, PATH };
    const { scripts } = JSON.parse(readFileSync("package.json", "utf8"));
    return spawnSync(scripts.build, { cwd: folder, env, shell: true, encoding: "utf8" });
  };
  try {
    const refused = build({ VITE_MESSAGE_PORT: "526x" });
    expect(refused).toMatchObject({ status: 1, stderr: expect.stringContaining("VITE_MESSAGE_PORT") });
    // The number is fine here; it is the misspelt name that has to be reported.
    expect(build({ VITE_MESAGE_PORT: "5263" }).stderr).toContain("VITE_MESAGE_PORT");
    expect(build({})).toMatchObject({ status: 0, stdout: expect.stringContaining("asks localhost:1 for") });
    // Whoever opens the web app on an iPhone can have the native one.
    const banner = '<meta name="apple-itunes-app" content="app-id=1234567890">';
    const pages = ["index", "uipg"].map((name) => readFileSync(join(folder, `dist/${name}.html`), "utf8"));
    expect(pages.map((page) => page.includes(banner))).toEqual([true, false]);
  } finally {
    await rm(folder, { recursive: true });
  }
});

test("a developer sees the app as its sources are now", async () => {
  // With envDir off, Vite reads no .env file, so a developer's own settings can't change the
  // result.
  const server = await createServer({ logLevel: "error", envDir: false, server: { port: 4573 } });
  await server.listen();
  try {
    const { page } = await browser.open("uiFF", undefined, { baseURL: server.resolvedUrls?.local[0] });
    await page.locator("#pnLogin").waitFor();
  } finally {
    await server.close();
  }
});

test("the login page needs less than 200 kB of compressed script", async () => {
  // A listener can't be waited for, so it leaves promises here, and they are awaited together once
  // the login form shows.
  const sizes: Promise<number>[] = [];
  const { page } = await browser.open("index", async (newPage) => {
    // Everything else is fetched once it shows.
    await newPage.route(/pagesAfterLogin/, () => {});
    newPage.on("response", (response) => {
      if (response.url().endsWith(".js")) sizes.push(response.body().then((body) => gzipSync(body).length));
    });
  });
  await page.locator("#login input").first().waitFor();
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  // Guards the measurement itself: if no script were seen, the sum would be 0 and would pass the
  // upper limit.
  expect(bytes).toBeGreaterThan(50_000);
  expect(bytes).toBeLessThan(200_000);
});
