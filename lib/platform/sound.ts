/** The phone's own notification sound. */
export interface Beeper {
  beep(): void;
}

export interface SoundPlayer {
  /** Plays one of the app's files, as "content/sounds/task.mp3". */
  play(file: string): Promise<void>;
  /** For a tap: from then on these may also be played while nobody touches the phone. Absent where they always may. */
  unlock?(files: readonly string[]): void;
}

export interface Vibration {
  /** Milliseconds of vibration and pause in turn. */
  vibrate(pattern: readonly number[]): void;
}

/** By file. With a new one for each scan the browser fetches the file again, and the beep now and then comes late. */
const players = new Map<string, HTMLAudioElement>();

function playerOf(file: string): HTMLAudioElement {
  const player = players.get(file) ?? new Audio(file);
  players.set(file, player);
  return player;
}

export function browserSoundPlayer(): SoundPlayer | undefined {
  if (typeof Audio === "undefined") return undefined;
  return {
    async play(file) {
      const player = playerOf(file);
      // What could not be fetched would stay silent for good.
      if (player.error) player.load();
      try {
        // The one before may still sound.
        player.currentTime = 0;
        await player.play();
      } catch (error) {
        // Until the driver has touched the page, as he does to log in, browsers keep it silent.
        if (!(error instanceof DOMException && error.name === "NotAllowedError")) throw error;
      }
    },
    unlock(files) {
      // On iPhones a touch counts only for what begins to load or to play in it. What sounds already may, and would end.
      for (const player of files.map(playerOf)) if (player.paused) player.load();
    },
  };
}

export function browserVibration(): Vibration | undefined {
  if (typeof navigator === "undefined" || !("vibrate" in navigator)) return undefined;
  return { vibrate: (pattern) => void navigator.vibrate([...pattern]) };
}
