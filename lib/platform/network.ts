export interface Network {
  /** "none", "unknown", "wifi", "2g", "3g", "4g" or any other kind of connection. */
  readonly type: string;
}

export function browserNetwork(): Network | undefined {
  if (typeof navigator === "undefined" || navigator.onLine === undefined) return undefined;
  const { connection } = navigator as Navigator & { connection?: { type?: string } };
  return { type: connection?.type ?? (navigator.onLine ? "other" : "none") };
}
