import type { ElementSet } from "./elements";

/** Ends an event: nobody else reacts to it, nor does the browser. Without one, it is the event that runs now. */
export function preventDefault(event = window.event): false {
  event?.stopImmediatePropagation();
  event?.preventDefault();
  return false;
}

/** What a reaction to a key answers: true lets the browser do its part, false keeps it from that. */
type KeyReaction = (event: KeyboardEvent | ClipboardEvent, $input: ElementSet) => unknown;

/**
 * Runs the callback for the Enter key, and the other one for every other key and for a paste. With
 * `preventsDefault` the browser does its part of an Enter only when the callback answers true.
 */
export function onKeyBoardEnterInput(
  $input: ElementSet,
  preventsDefault: boolean,
  callback: KeyReaction,
  noEnterCallback?: KeyReaction,
): ElementSet {
  const reactToOther = (event: KeyboardEvent | ClipboardEvent) => {
    if (noEnterCallback?.(event, $input) !== false) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return $input.on("paste", reactToOther).on("keydown", (event) => {
    if (event.key !== "Enter") return reactToOther(event);
    const answer = callback(event, $input);
    if (answer === false || (preventsDefault && answer !== true)) event.preventDefault();
  });
}
