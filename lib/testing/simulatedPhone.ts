import type { DeviceFacts } from "../platform/device";
import type { NativeShell, PendingResult, ShellEvent } from "../platform/nativeShell";
import type { PhoneFunctions } from "../platform/PhoneFunctions";

/**
 * A native shell for tests. It has the phone functions that it is given and no others, each played by the test:
 *
 *     const phone = new SimulatedPhone({
 *       device: androidPhone("11"),
 *       batteryOptimisation: { isExempt: answers(false), requestExemption: fails("refused") },
 *       overlayPermission: { isGranted: answers(true), request: silence },
 *     });
 *     phone.raise("pause");
 *     phone.remove();
 *
 * Wrap a function in `vi.fn` to see its calls.
 */
export class SimulatedPhone {
  /** What the app sees; functions may be exchanged while it runs. */
  readonly shell: PhoneFunctions & NativeShell;
  /** The shell has started. */
  becomeReady!: () => void;
  /** The system hands over what another screen answered before it closed the app. */
  returnPendingResult!: (result: PendingResult) => void;

  constructor(functions: PhoneFunctions = {}) {
    this.shell = {
      ...functions,
      events: new EventTarget(),
      ready: new Promise((resolve) => {
        this.becomeReady = resolve;
      }),
      pendingResult: new Promise((resolve) => {
        this.returnPendingResult = resolve;
      }),
    };
    globalThis.nativeShell = this.shell;
  }

  raise(event: ShellEvent) {
    this.shell.events.dispatchEvent(new Event(event));
  }

  /** The app runs in a plain browser again. */
  remove() {
    globalThis.nativeShell = undefined;
  }
}

export const answers =
  <Value>(value: Value) =>
  (): Promise<Value> =>
    Promise.resolve(value);

export const fails = (reason: unknown) => (): Promise<never> => Promise.reject(reason);

/** The phone never answers. */
export const silence = (): Promise<never> => new Promise(() => {});

export const androidPhone = (version = "13", facts: Partial<DeviceFacts> = {}): DeviceFacts => ({
  platform: "Android",
  version,
  manufacturer: "Acme",
  model: "One",
  uniqueId: "00ff",
  ...facts,
});

export const iPhone = (version = "17.2", facts: Partial<DeviceFacts> = {}): DeviceFacts => ({
  ...androidPhone(version),
  platform: "iOS",
  ...facts,
});
