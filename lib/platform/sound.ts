/** The phone's own notification sound. */
export interface Beeper {
  beep(): void;
}

export interface SoundPlayer {
  /** Plays one of the app's files, as "content/sounds/task.mp3". */
  play(file: string): Promise<void>;
}

export interface Vibration {
  /** Milliseconds of vibration and pause in turn. */
  vibrate(pattern: readonly number[]): void;
}

export function browserSoundPlayer(): SoundPlayer | undefined {
  if (typeof Audio === "undefined") return undefined;
  return {
    async play(file) {
      try {
        await new Audio(file).play();
      } catch (error) {
        // Until the driver has touched the page, as he does to log in, browsers keep it silent.
        if (!(error instanceof DOMException && error.name === "NotAllowedError")) throw error;
      }
    },
  };
}

export function browserVibration(): Vibration | undefined {
  if (typeof navigator === "undefined" || !("vibrate" in navigator)) return undefined;
  return { vibrate: (pattern) => void navigator.vibrate([...pattern]) };
}
