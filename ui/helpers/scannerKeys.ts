/**
 * Many barcode scanners are keyboards: they type what they read, wherever the focus is, and end it with Enter or Tab.
 * What comes at their speed is a scan, whatever field or button it would have hit.
 */
import { cancelTimer, rescheduleTimer } from "../../lib/helpers/timers";
import { type Judgement, judge, type Key } from "./judgeKeys";

/** A scanner may hesitate in the middle of a barcode, but not for so long. */
const pauseMs = 100;
const pauseTimer = "scannerKeys_pause";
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
  /** Since the last pause. */
  let keys: Key[] = [];
  let now: Judgement = judge(keys);
  /** What stood in the fields before these keys changed it. */
  const before = new Map<Field, string>();

  function add(key: Key) {
    keys.push(key);
    now = judge(keys);
  }

  function pause() {
    cancelTimer(pauseTimer);
    const { verdict, barcode, isOver } = now;
    keys = [];
    now = judge(keys);
    before.clear();
    // Not every scanner says when its barcode ends.
    if (verdict === "scan" && !isOver) take(barcode);
  }

  function follow(event: KeyboardEvent) {
    if (heldKeys.includes(event.key)) return;
    const key = keyOf(event);
    // By the time at which it was pressed: the page may have been too busy to hear of it at once.
    if (key.at - (keys.at(-1)?.at ?? 0) >= pauseMs) pause();
    // The last keys of a scan may come when it has been taken and nobody listens any more.
    if (key.text && !isHeard(event.target)) return pause();
    const wasOver = now.isOver;
    add(key);
    const isScan = now.verdict === "scan";
    // A blank or an Enter would press a button; a field gets back what it had before.
    if (isScan || (now.verdict === "perhaps" && !isField(event.target))) swallow(event);
    if (!isScan) return;
    takeBack();
    if (!now.isOver) return rescheduleTimer(pauseTimer, pauseMs, null, pause);
    // It would cut the next barcode in two.
    cancelTimer(pauseTimer);
    if (!wasOver) take(now.barcode);
  }

  function followInput({ data, inputType, target, timeStamp }: InputEvent) {
    if (!isField(target) || !isHeard(target)) return;
    // Some devices hand over a barcode at once.
    if (inputType === "insertText" && data && data.length > 1) {
      pause();
      add({ text: data, isEnd: false, at: timeStamp });
    }
    if (!before.has(target)) before.set(target, target.value);
  }

  function takeBack() {
    for (const [field, value] of before) {
      field.value = value;
      field.dispatchEvent(new Event("input", { bubbles: true }));
    }
    before.clear();
  }

  /** A password's manager types as fast as a scanner, and so does the key or the badge on which some keep theirs. */
  const isHeard = (target: EventTarget | null) =>
    isListening() && !(target instanceof HTMLInputElement && target.type === "password");

  window.addEventListener("keydown", follow, options);
  window.addEventListener("beforeinput", followInput, options);
}

function keyOf({ key, repeat, ctrlKey, metaKey, altKey, timeStamp }: KeyboardEvent): Key {
  // A key that is held down repeats itself as fast as a scanner types.
  const writes = key.length === 1 && !(repeat || ctrlKey || metaKey || altKey);
  return { text: writes ? key : "", isEnd: key === "Enter" || key === "Tab", at: timeStamp };
}

function swallow(key: KeyboardEvent) {
  key.preventDefault();
  key.stopImmediatePropagation();
}

const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement;
