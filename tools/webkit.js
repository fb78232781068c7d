import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";

/**
 * WebKit's small browser, which comes with its library: in a folder of that, or with others of the machine's kind.
 * @returns {string | undefined}
 */
export function findWebKit() {
  const folders = ["/usr/lib", "/usr/libexec"].filter(existsSync);
  const all = folders.flatMap((folder) => [folder, ...readdirSync(folder).map((name) => join(folder, name))]);
  return all.map((folder) => join(folder, "webkit2gtk-4.1/MiniBrowser")).find(existsSync);
}
