import { spawn } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { countTests, sum, summary } from "./count.js";
import { provideChromium, provideDependencies } from "./setup.js";

const folder = mkdtempSync(join(tmpdir(), "tests-"));
const report = join(folder, "report.json");

try {
  provideDependencies();
  provideChromium();
  const counts = await Promise.all([
    check("tsc"),
    check("biome", "check", "--error-on-warnings"),
    test("vitest", "run", "--reporter=default", "--reporter=json", `--outputFile.json=${report}`),
  ]);
  const total = sum(counts);
  console.log(summary(total));
  process.exitCode = total.failed ? 1 : 0;
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
} finally {
  rmSync(folder, { recursive: true, force: true });
}

/**
 * A check of all files counts as one test.
 * @param {string[]} command
 */
async function check(...command) {
  const green = await run(command);
  return { passed: green ? 1 : 0, failed: green ? 0 : 1, skipped: 0 };
}

/** @param {string[]} command */
async function test(...command) {
  const green = await run(command);
  return countTests(readReport(), green);
}

function readReport() {
  try {
    return JSON.parse(readFileSync(report, "utf8"));
  } catch {
    return undefined; // Vitest ended before it could write one.
  }
}

/**
 * Runs an installed tool and shows what it wrote only when it fails.
 * @param {string[]} command
 * @returns {Promise<boolean>}
 */
function run([tool = "", ...options]) {
  return new Promise((resolve, reject) => {
    const child = spawn(join("node_modules", ".bin", tool), options, {
      shell: process.platform === "win32",
      stdio: ["ignore", "pipe", "pipe"],
      env: process.stdout.isTTY ? process.env : { NO_COLOR: "1", ...process.env },
    });
    /** @type {Buffer[]} */
    const output = [];
    child.stdout.on("data", (part) => output.push(part));
    child.stderr.on("data", (part) => output.push(part));
    child.on("error", reject);
    child.on("close", (code) => {
      if (code !== 0) process.stdout.write(`\n--- ${tool} ---\n${Buffer.concat(output)}\n`);
      resolve(code === 0);
    });
  });
}
