import type { PhoneFunctions } from "./PhoneFunctions";

/**
 * What a native shell must provide: one object named `nativeShell` on the global object, in place before the
 * first script of the page runs. The app takes its presence as the sign that it runs inside a shell. It holds
 * the three members below and as many of the `PhoneFunctions` as the device has.
 */
export interface NativeShell extends PhoneFunctions {
  /** Settles once every phone function may be called, and stays settled for whoever asks later. */
  readonly ready: Promise<void>;
  /** Where the shell dispatches its `ShellEvent`s; the page's `document` will do. */
  readonly events: EventTarget;
  /**
   * Settles when the system has closed the app while another screen (the camera, say) was open for it, and
   * hands that screen's result to the restarted app. Never settles otherwise.
   */
  readonly pendingResult?: Promise<PendingResult>;
}

export interface PendingResult {
  /** Which function the result belongs to; "Camera" for a picture. */
  readonly service: string;
  /** For a picture, the address of its file. */
  readonly result: string;
}

/**
 * - "pause", "resume": the app leaves and regains the foreground.
 * - "backbutton": the phone's back button; the app alone decides what it does.
 * - "keyboardWillHide", "keyboardDidShow", "hidekeyboard" (it has closed): the soft keyboard.
 */
export type ShellEvent =
  "pause" | "resume" | "backbutton" | "keyboardWillHide" | "keyboardDidShow" | "hidekeyboard";

declare global {
  var nativeShell: NativeShell | undefined;
}

export const inNativeShell = (): boolean => Boolean(globalThis.nativeShell);

/** Settles when the phone functions can be used; at once where there is no shell to wait for. */
export const shellReady = (): Promise<void> => globalThis.nativeShell?.ready ?? Promise.resolve();

/** Calls back at each such event of the shell; in a browser none ever comes. The result ends the subscription. */
export function onShellEvent(name: ShellEvent, callback: () => void): () => void {
  const events = globalThis.nativeShell?.events;
  // A listener of its own each time: the same callback may be subscribed twice, and each undo ends one.
  const listener = () => callback();
  events?.addEventListener(name, listener);
  return () => events?.removeEventListener(name, listener);
}

/** Hands over the file address of a picture taken just before a restart, also when it came long before the call. */
export function onPendingCameraResult(callback: (fileAddress: string) => void): void {
  void globalThis.nativeShell?.pendingResult?.then(({ service, result }) => {
    if (service === "Camera") callback(result);
  });
}
