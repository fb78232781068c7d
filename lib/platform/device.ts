export interface DeviceFacts {
  readonly platform: "Android" | "iOS";
  /** Version of the operating system, as "8.1.0" or "11". */
  readonly version: string;
  readonly manufacturer: string;
  readonly model: string;
  /** Hexadecimal, dashes allowed; the same for this device at every start. */
  readonly uniqueId?: string;
  readonly shellVersion?: string;
}

/** Only on older Android versions; newer ones keep the number from apps. */
export interface ImeiReader {
  read(): Promise<string>;
}
