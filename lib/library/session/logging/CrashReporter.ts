import type { CrashReports } from "../../../platform/crashReports";
import { crashReports } from "./crashReports";
import { withoutSecrets } from "./loggingJson";

/** Reports states that should not occur to the crash-report service, with data. The interface sets the service up. */
export class CrashReporter {
  readonly #plugIn?: CrashReports;

  constructor(
    plugIn?: CrashReports,
    readonly chunkSize = 10_000,
    readonly chunksPerPart = 10,
  ) {
    this.#plugIn = plugIn;
  }

  get #service(): CrashReports | undefined {
    return this.#plugIn ?? crashReports();
  }

  /** Whether events and data arrive anywhere; worth asking before data are gathered. */
  get isPresent(): boolean {
    return this.#service?.captureEvent !== undefined;
  }

  captureMessage(message: string) {
    const service = this.#service;
    if (service) service.captureMessage(message);
    else console.log("CrashReporter.captureMessage:", message);
  }

  captureEvent(message: string, extra: Record<string, unknown>) {
    this.#service?.captureEvent?.({ message, extra });
  }

  /** Sends any amount of data, cut into pieces that the service accepts. */
  captureData(key: string, data: unknown) {
    const text = JSON.stringify(data, withoutSecrets) ?? "null";
    const parts = cut(text, this.chunkSize * this.chunksPerPart);
    parts.forEach((part, i) => {
      const chunks = cut(part, this.chunkSize).map((chunk, position) => [`data${position}`, chunk]);
      this.captureEvent(`DataDump_${key}_${i + 1}_${parts.length}`, Object.fromEntries(chunks));
    });
  }
}

function cut(text: string, length: number): string[] {
  return Array.from({ length: Math.ceil(text.length / length) }, (_, i) =>
    text.slice(i * length, (i + 1) * length),
  );
}

export const crashReporter = new CrashReporter();
