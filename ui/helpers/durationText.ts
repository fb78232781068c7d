/** How long something took by a rough guess, with signs that are the same in each language: "1 h 25 min". */
export function durationText(ms: number): string {
  const minutes = Math.max(5, Math.round(ms / 300_000) * 5);
  const parts = { h: Math.floor(minutes / 60), min: minutes % 60 };
  return Object.entries(parts)
    .filter(([, count]) => count > 0)
    .map(([unit, count]) => `${count} ${unit}`)
    .join(" ");
}
