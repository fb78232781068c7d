export const withSlashes = (path: string) => path.replaceAll("\\", "/");

export function folderNames(path: string): string[] {
  return withSlashes(path)
    .split("/")
    .filter((name) => name.trim());
}

export function splitFilePath(path: string): { folder: string; name: string } {
  const slashed = withSlashes(path);
  const end = slashed.lastIndexOf("/");
  return { folder: slashed.slice(0, Math.max(end, 0)), name: slashed.slice(end + 1) };
}

const placeholders: Record<string, string> = { "\\": "[bs]", "/": "[fs]", "?": "[q]", "*": "[as]" };

/** A company's own folder in the given one; its id may hold any characters. */
export function companyFolder(parent: string, companyId: string): string {
  const name = companyId.replace(/[\\/?*]/g, (character) => placeholders[character] ?? "");
  // Names of dots alone lead out of the folder, and its content may be deleted.
  return `${parent}/${/^\.+$/.test(name) ? name.replaceAll(".", "[dot]") : name}`;
}
