export interface LogoffProgress {
  /** The most that was unsent since the logoff began. */
  readonly total: number;
  readonly sent: number;
}

/** More may have to be sent while the driver waits, such as his last position. */
export function followProgress({ total }: LogoffProgress, unsent: number): LogoffProgress {
  const most = Math.max(total, unsent);
  return { total: most, sent: most - unsent };
}
