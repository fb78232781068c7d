import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { findChromium } from "./chromium.js";
import { findWebKit } from "./webkit.js";

/**
 * @typedef {{ version?: string, optional?: boolean }} LockedPackage
 * @typedef {{ packages?: Record<string, LockedPackage> }} Lock
 */

/** Ways to install a browser, each with the commands of one system's package manager. */
const chromiumInstallers = [
  ["apt-get update -qq", "apt-get install -y -qq chromium"],
  ["dnf install -y -q chromium"],
  ["apk add -q chromium"],
];
const webKitInstallers = [["apt-get update -qq", "apt-get install -y -qq libwebkit2gtk-4.1-0 xvfb"]];

/** Installs the dependencies when they are missing or not those of the lock file. */
export function provideDependencies() {
  const { engines } = JSON.parse(readFileSync("package.json", "utf8"));
  const problem = nodeProblem(process.versions.node, engines.node);
  if (problem) throw new Error(problem);
  const outdated = outdatedPackages(
    readLock("package-lock.json"),
    readLock("node_modules/.package-lock.json"),
  );
  if (outdated.length === 0) return;
  console.error("Installing the dependencies ...");
  // Unlike "npm ci" this keeps what is right already, also under a running app.
  if (!run("npm install --no-save --no-audit --no-fund --loglevel=error")) {
    throw new Error("The dependencies could not be installed; npm says why above.");
  }
}

/**
 * What a developer reads whose Node.js is too old; it would fail with an error that names something else.
 * @param {string} version
 * @param {string} wanted as ">=20.19"
 */
export function nodeProblem(version, wanted) {
  const needed = wanted.replace(">=", "");
  if (version.localeCompare(needed, "en", { numeric: true }) >= 0) return undefined;
  return `You need Node.js ${needed} or later, and this is ${version}.`;
}

/**
 * The packages of the lock file that are not installed in that version.
 * @param {Lock} wanted
 * @param {Lock} installed what npm noted about the installed packages
 */
export function outdatedPackages(wanted, installed) {
  return Object.entries(wanted.packages ?? {})
    .filter(([path, { version, optional }]) => {
      const found = installed.packages?.[path];
      // Optional packages are made for one system each: most are rightly absent.
      return path !== "" && (found ? found.version !== version : !optional);
    })
    .map(([path]) => path.replace(/^.*node_modules\//, ""));
}

/** What runs on this machine reaches no company's servers, whatever the environment names for a company's build. */
export function useNoCompany() {
  for (const name of Object.keys(process.env)) if (name.startsWith("VITE_")) delete process.env[name];
}

/** Makes sure that there is a Chromium to run the tests in. */
export const provideChromium = () =>
  provide(
    "Chromium",
    findChromium,
    chromiumInstallers,
    "The tests need Chromium, and none was found. Install the package 'chromium' with your system's package " +
      "manager, or set CHROMIUM_PATH to the program file of a Chromium or Chrome.",
  );

/** Makes sure that there is a WebKit, and a screen for it that needs no display. */
export const provideWebKit = () =>
  provide(
    "WebKit",
    () => findWebKit() && run("command -v Xvfb"),
    webKitInstallers,
    "These tests need the browser MiniBrowser of WebKitGTK and the program Xvfb, and run on Linux only. " +
      "On Debian and Ubuntu both come with the packages 'libwebkit2gtk-4.1-0' and 'xvfb'.",
  );

/**
 * Installs a browser where it is missing and the user may do so.
 * @param {string} name
 * @param {() => unknown} find
 * @param {string[][]} installers
 * @param {string} problem what he reads when there is none in the end
 */
function provide(name, find, installers, problem) {
  if (find()) return;
  const isAdministrator = process.getuid?.() === 0;
  const commands = installers.find(([first = ""]) => run(`command -v ${first.split(" ")[0]}`));
  if (isAdministrator && commands) {
    console.error(`Installing ${name} ...`);
    commands.every((command) => run(`DEBIAN_FRONTEND=noninteractive ${command}`));
  }
  if (!find()) throw new Error(problem);
}

/**
 * Runs a command and answers whether it succeeded.
 * @param {string} command
 * @param {"inherit" | "ignore"} output what it reports; its errors always show
 */
export function run(command, output = "ignore") {
  return spawnSync(command, { shell: true, stdio: ["ignore", output, "inherit"] }).status === 0;
}

/**
 * @param {string} path
 * @returns {Lock}
 */
function readLock(path) {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return {};
  }
}
