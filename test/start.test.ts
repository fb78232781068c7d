import { spawn } from "node:child_process";
import { once } from "node:events";
import { cp, mkdtemp, readdir, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";
import { useChromium } from "./chromium";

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

test("a started app lets in whom it names, in a company's folder as well, and leaves the company's build alone", async () => {
  const folder = await copyForCompany();
  const env = { ...process.env, VITE_LOOKUP_SERVER_2: "localhost:1", PORT: "4373" };
  const app = spawn("node", ["tools/start.js"], { cwd: folder, env, stdio: ["ignore", "pipe", "inherit"] });
  try {
    const [output] = await once(app.stdout, "data");
    const [, address, companyId, userName, password] =
      /^Open (\S+)\n.*"(.+)".*"(.+)".*"(.+)"/.exec(String(output)) ?? [];
    const { page } = await browser.open("uiFF", undefined, { baseURL: address });
    await page.fill("#edCompanyId", companyId!);
    await page.fill("#edUsername", userName!);
    await page.fill("#edPassword", password!);
    await page.tap("#btnPerformLogin");
    await page.locator("#tasks").waitFor();
    expect(await readdir(folder)).not.toContain("dist");
  } finally {
    app.kill();
    await rm(folder, { recursive: true });
  }
});
