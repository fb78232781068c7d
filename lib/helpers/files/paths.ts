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
