/**
 * Compares the first four parts of two version texts as whole numbers: 1, -1 or 0. A part that is no number
 * on either side, as the "#0" of server versions, decides nothing.
 */
export function compareVersions(version1: string, version2: string): 1 | -1 | 0 {
  const parts1 = version1.split(".");
  const parts2 = version2.split(".");
  for (let i = 0; i < 4; i++) {
    const difference = Number.parseInt(parts1[i] ?? "", 10) - Number.parseInt(parts2[i] ?? "", 10);
    if (difference) return difference > 0 ? 1 : -1;
  }
  return 0;
}
