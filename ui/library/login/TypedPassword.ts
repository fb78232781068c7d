import { msSince } from "../../helpers/msSince";

const recentMs = 30_000;

/** The password of the last login. It may be put into another field for the driver only if he typed it just now. */
export class TypedPassword {
  text = "";
  #keyTimes: number[] = [];

  noteKey({ key }: Pick<KeyboardEvent, "key">) {
    if (key === "Backspace") this.#keyTimes.pop();
    else this.#keyTimes.push(Date.now());
  }

  /** A pasted password has fewer key presses than characters. */
  isPasswordRecentlyEnteredByHand(): boolean {
    const firstKey = this.text ? this.#keyTimes.at(-this.text.length) : undefined;
    return firstKey !== undefined && msSince(firstKey) < recentMs;
  }

  clearEnteredPassword() {
    this.text = "";
    this.#keyTimes = [];
  }
}
