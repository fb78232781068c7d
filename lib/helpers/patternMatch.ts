export interface PatternQuestion {
  readonly pattern: string;
  readonly texts: readonly string[];
}

/** False for a pattern that is none. */
export function matchesAll({ pattern, texts }: PatternQuestion): boolean {
  try {
    const expression = new RegExp(pattern);
    return texts.every((text) => expression.test(text));
  } catch {
    return false;
  }
}
