import { inNativeShell } from "./nativeShell";

/** Opens an address outside the app: a web page, or "tel:" and a number. */
export interface ExternalWindows {
  open(address: string): void;
}

export interface AppAvailability {
  isInstalled(appId: string): Promise<boolean>;
}

export interface AppExit {
  /** Ends the app. */
  close(): void;
}

export function browserWindows(): ExternalWindows | undefined {
  if (typeof window === "undefined") return undefined;
  return {
    open(address) {
      // A shell takes the target "_system" as the wish to leave the web view. A call needs no window of its own.
      const target = inNativeShell() ? "_system" : address.startsWith("tel:") ? "_self" : "_blank";
      window.open(address, target, target === "_blank" ? "noopener" : "");
    },
  };
}
