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

/** By file. With a new one for each scan the browser fetches the file again, and the beep now and then comes late. */
const players = new Map<string, HTMLAudioElement>();

export function browserSoundPlayer(): SoundPlayer | undefined {
  if (typeof Audio === "undefined") return undefined;
  return {
    async play(file) {
      const player = players.get(file) ?? new Audio(file);
      players.set(file, player);
      try {
        // The one before may still sound.
        player.currentTime = 0;
        await player.play();
      } catch (error) {
        // What could not be fetched stays silent for good.
        players.delete(file);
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
