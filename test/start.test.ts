import { type ChildProcessByStdio, spawn } from "node:child_process";
import { cp, mkdtemp, readdir, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { Readable } from "node:stream";
import { gzipSync } from "node:zlib";
import { expect, test, vi } from "vitest";
import { useChromium } from "./chromium";
import { driverAt } from "./company/driversApp";

const browser = useChromium();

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
  await symlink(resolve("node_modules"), join(folder, "node_modules"));
  await writeFile(join(folder, ".env"), "VITE_LOOKUP_SERVER_1=localhost:1\nVITE_TEST_PASSWORD=other\n");
  return folder;
}

/** What it has printed when it is ready. */
async function outputOf(app: ChildProcessByStdio<null, Readable, null>) {
  let output = "";
  app.stdout.on("data", (part) => {
    output += part;
  });
  await vi.waitUntil(() => output.includes("Ctrl+C"), { timeout: 20_000 });
  return output;
}

test("a started app lets in whom it names, in a company's folder as well, and leaves the company's build alone", async () => {
  const folder = await copyForCompany();
  const env = { ...process.env, VITE_LOOKUP_SERVER_2: "localhost:1", PORT: "4373" };
  const app = spawn("node", ["tools/start.js"], { cwd: folder, env, stdio: ["ignore", "pipe", "inherit"] });
  try {
    const printed = /Open (\S+)\n.*"(.+)".*"(.+)".*"(.+)"/.exec(await outputOf(app)) ?? [];
    const [, address, companyId, userName, password] = printed;
    const { page } = await browser.open("uiFF", undefined, { baseURL: address });
    const driver = driverAt(() => page);
    await driver.logIn(password, userName, companyId);
    await driver.tasksShow();
    expect(await readdir(folder)).not.toContain("dist");
  } finally {
    app.kill();
    await rm(folder, { recursive: true });
  }
});

test("the login page needs less than 200 kB of compressed script", async () => {
  let bytes = 0;
  const { page } = await browser.open("index", async (newPage) => {
    // Everything else is fetched once it shows.
    await newPage.route(/pagesAfterLogin/, () => {});
    newPage.on("response", async (response) => {
      if (response.url().endsWith(".js")) bytes += gzipSync(await response.body()).length;
    });
  });
  await page.locator("#login input").first().waitFor();
  expect(bytes).toBeGreaterThan(50_000);
  expect(bytes).toBeLessThan(200_000);
});
