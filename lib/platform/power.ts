/** Keeps the app running while another app is in front. */
export interface BackgroundMode {
  /** What the system's notice says while the app runs there; a silent one shows nothing. */
  configure(notice: { readonly text: string; readonly silent: boolean }): void;
  disable(): void;
}

/** Lifts the limits that the system puts on the app's work in the background. */
export interface UnlimitedBackground {
  enable(): Promise<void>;
}

/** Keeps the device awake. Taking it twice is taking it once. */
export interface WakeLock {
  acquire(): Promise<void>;
  release(): Promise<void>;
}

const held = new Set<WakeLockSentinel>();
let wanted = false;
/** The browser drops the lock whenever the page is hidden, and that of an iPhone gives the first one only at a tap. */
const occasions = ["visibilitychange", "click"];

export function browserWakeLock(): WakeLock | undefined {
  if (typeof navigator === "undefined" || !("wakeLock" in navigator)) return undefined;
  return {
    async acquire() {
      wanted = true;
      for (const occasion of occasions) document.addEventListener(occasion, takeAgain);
      await takeLock();
    },
    async release() {
      wanted = false;
      for (const occasion of occasions) document.removeEventListener(occasion, takeAgain);
      await Promise.all([...held].map((lock) => lock.release()));
    },
  };
}

async function takeLock() {
  if (document.hidden || held.size > 0) return;
  const lock = await navigator.wakeLock.request("screen");
  if (!wanted) return lock.release();
  held.add(lock);
  lock.addEventListener("release", () => held.delete(lock));
}

const takeAgain = () => void takeLock().catch(() => {});
