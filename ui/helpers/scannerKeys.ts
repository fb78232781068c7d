/**
 * Many barcode scanners are keyboards: they type what they read, wherever the focus is, and end it with Enter or Tab.
 * What comes at their speed is a scan, whatever field or button it would have hit.
 */
import { cancelTimer, rescheduleTimer } from "../../lib/helpers/timers";

/** Nobody types so many keys at such a pace. Quick hands roll over a short word, but not over its end as well. */
const fewestKeys = 6;
const fewestWithEnd = 4;
const msPerKey = 50;
/** A scanner may hesitate in the middle of a barcode, but not for so long. */
const pauseMs = 100;
const pauseTimer = "scannerKeys_pause";
const endKeys = ["Enter", "Tab"];
/** For capital letters and signs. */
const heldKeys = ["Shift", "Control", "Alt", "AltGraph"];

type Field = HTMLInputElement | HTMLTextAreaElement;

let following = new AbortController();

/** Hands over each barcode that is scanned while somebody listens. The last caller gets them. */
export function followScannerKeys(isListening: () => boolean, take: (text: string) => void) {
  following.abort();
  following = new AbortController();
  // Ahead of all others that react to keys.
  const options = { capture: true, signal: following.signal };
  let burst = new Burst(0);
  let endedAt = 0;

  function end() {
    cancelTimer(pauseTimer);
    const { text, isScan } = burst;
    burst = new Burst(0);
    if (isScan) take(text);
  }

  function follow(key: KeyboardEvent) {
    if (heldKeys.includes(key.key)) return;
    const isEnd = endKeys.includes(key.key);
    const goesOn = burst.continuesAt(key.timeStamp);
    if (!isCharacter(key)) {
      // Some scanners press other keys between the parts of a barcode, and a second one at its end.
      const isSeparator = goesOn && burst.isScan && !isEnd;
      const isSecondEnd = !burst.text && key.timeStamp - endedAt < pauseMs;
      if (isSeparator || isSecondEnd) return swallow(key);
    }
    if (!goesOn || !(isEnd || isCharacter(key))) {
      end();
      burst = new Burst(key.timeStamp);
    }
    if (!isListening() || isPassword(key.target) || !(isCharacter(key) || (isEnd && burst.text))) return;
    burst.add(key);
    const { isFast, isScan } = burst;
    // A blank or an Enter would press a button; a field gets back what it had before.
    if (isScan || (isFast && !isField(key.target))) swallow(key);
    if (isScan) burst.takeBack();
    if (isScan && isEnd) endedAt = key.timeStamp;
    if (isEnd) end();
    // Not every scanner says when its barcode ends.
    else if (isScan) rescheduleTimer(pauseTimer, pauseMs, null, end);
  }

  function followInput({ data, inputType, isComposing, target, timeStamp }: InputEvent) {
    if (!isField(target) || isPassword(target)) return;
    // Some devices hand over a barcode at once, as a keyboard does with a word. That has no digits, and no end so soon.
    if (inputType === "insertText" && !isComposing && data && /.\d|\d./.test(data)) {
      end();
      burst = new Burst(timeStamp, data);
    }
    burst.remember(target);
  }

  window.addEventListener("keydown", follow, options);
  window.addEventListener("beforeinput", followInput, options);
}

/** Keys that follow each other without a pause. */
class Burst {
  #keys: number;
  #hasEnd = false;
  #lastAt: number;
  readonly #cameAtOnce: boolean;
  /** What stood in the fields before these keys changed it. */
  readonly #before = new Map<Field, string>();

  /** `text` is what came at once, without a key. */
  constructor(
    private readonly startedAt: number,
    public text = "",
  ) {
    this.#lastAt = startedAt;
    this.#keys = text.length;
    this.#cameAtOnce = text !== "";
  }

  /** By the time at which a key was pressed: the page may have been too busy to hear of it at once. */
  continuesAt(time: number): boolean {
    return time - this.#lastAt < pauseMs;
  }

  add({ key, timeStamp }: KeyboardEvent) {
    this.#keys++;
    this.#lastAt = timeStamp;
    if (key.length === 1) this.text += key;
    else this.#hasEnd = true;
  }

  get isFast(): boolean {
    return this.#keys > 1 && this.#lastAt - this.startedAt <= (this.#keys - 1) * msPerKey;
  }

  get isScan(): boolean {
    if (this.#cameAtOnce && !this.#hasEnd) return false;
    return this.#keys >= (this.#hasEnd ? fewestWithEnd : fewestKeys) && this.isFast;
  }

  remember(field: Field) {
    if (!this.#before.has(field)) this.#before.set(field, field.value);
  }

  takeBack() {
    for (const [field, value] of this.#before) {
      field.value = value;
      field.dispatchEvent(new Event("input", { bubbles: true }));
    }
    this.#before.clear();
  }
}

function swallow(key: KeyboardEvent) {
  key.preventDefault();
  key.stopImmediatePropagation();
}

/** A key that is held down repeats itself as fast as a scanner types. */
const isCharacter = ({ key, repeat, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  key.length === 1 && !(repeat || ctrlKey || metaKey || altKey);

/** Its manager types as fast as a scanner, and so does the key or the badge on which some keep theirs. */
const isPassword = (target: EventTarget | null) =>
  target instanceof HTMLInputElement && target.type === "password";

const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLInputElement && !["radio", "checkbox"].includes(target.type));
