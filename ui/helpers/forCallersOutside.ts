/** Nothing in the app uses these: they are there for scripts and plug-ins that work with it. */
import type { ElementSet } from "./elements";
import { preventDefault } from "./uihelpers";

/**
 * Keeps a field a number within its limits while the driver types; answers whether the key was let through.
 * A value beyond a limit becomes the limit. Nothing can be pasted there.
 */
export function onNoEnterForNumbersCallback(
  event: KeyboardEvent | ClipboardEvent,
  $input: ElementSet,
  numberOfAllowedDecimals: number,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
): boolean {
  if (!("key" in event)) return preventDefault(event);
  const [input] = $input.all;
  if (isControlKey(event) || !(input instanceof HTMLInputElement)) return true;
  const { value, selectionStart, selectionEnd } = input;
  const [start, end] = [selectionStart ?? value.length, selectionEnd ?? value.length];
  const isSeparator = event.key === "." || event.key === ",";
  if (isSeparator && numberOfAllowedDecimals > 0 && !/[.,]/.test(value)) return true;

  const isMinus = event.key === "-" && start === 0 && min < 0 && !value.slice(end).includes("-");
  const typed = isMinus ? "-0" : event.key;
  const number = Number.parseFloat(value.slice(0, start) + typed + value.slice(end));
  if (!isMinus && !/^\d$/.test(event.key)) return preventDefault(event);
  if (number >= min && number <= max) return true;
  if (!Number.isNaN(number)) input.value = String(number > max ? max : min);
  return preventDefault(event);
}

/** Keys that write nothing, and those held together with Control, such as for copying. */
const isControlKey = ({ key, ctrlKey, metaKey }: KeyboardEvent) => key.length > 1 || ctrlKey || metaKey;

const loadTime = Date.now();
let lastTime = loadTime;

/** Writes to the console how long the app has needed since the last call. */
export function perf(where: string) {
  const now = Date.now();
  const line = `QQQ Perf ${where}:${(now - lastTime) / 1000}---${now - loadTime}`;
  if (now - lastTime > 100) console.error(line);
  else console.log(line);
  lastTime = now;
}
