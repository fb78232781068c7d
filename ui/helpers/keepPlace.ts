/**
 * Keeps what the driver looks at where it is, while the change moves what lies above it. Most browsers do so by
 * themselves; that of the iPhone doesn't.
 */
export function keepPlace(region: HTMLElement, rows: Iterable<Element>, change: () => void) {
  if (CSS.supports("overflow-anchor", "auto") || !region.scrollTop) return change();
  const { top } = region.getBoundingClientRect();
  const seen = [...rows].find((row) => row.getBoundingClientRect().bottom > top);
  const before = seen?.getBoundingClientRect().top ?? 0;
  change();
  if (seen?.getClientRects().length) region.scrollTop += seen.getBoundingClientRect().top - before;
}
