const lastPage = 5;

/** The completion pages that a task's flow names, each once, in order: " 1,4, 4,9" becomes "1,4". */
export function reconstructTaskFlow(flow: string | null | undefined): string {
  const pages = (flow ?? "")
    .replace(/\s/g, "")
    .split(",")
    .map((page) => Number.parseInt(page, 10));
  return [...new Set(pages)].filter((page) => page >= 1 && page <= lastPage).join(",");
}
