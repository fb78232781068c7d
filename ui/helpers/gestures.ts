/**
 * What a driver does with his fingers, a mouse or the keyboard, as events that bubble through the page:
 *
 * - "tap": anything was tapped. Whoever stops it keeps the "vtap" from following.
 * - "vtap": a button was tapped. Buttons are the elements of class "button" or "tapbutton".
 * - "press": a finger has rested on something for two seconds.
 * - "swipeleft", "swiperight".
 */
import { cancelTimer, rescheduleTimer, runAsync } from "../../lib/helpers/timers";

declare global {
  interface GlobalEventHandlersEventMap {
    vtap: Event;
    tap: TapEvent;
    press: Event;
    swipeleft: Event;
    swiperight: Event;
  }
}

/** So long a button shows itself pressed, and ignores another tap. */
const pressedMs = 50;
/** Until then nobody can have seen what has come up. */
const unseenMs = 300;
const pressMs = 2000;
const pressTimer = "gestures_press";
/** How far a resting finger may slip, in pixels. */
const slip = 10;
const swipeLength = 30;

/** Knows when the driver made the tap: a busy page hears of it later. */
class TapEvent extends Event {
  constructor(readonly madeAt: number) {
    super("tap", { bubbles: true, cancelable: true });
  }
}

/** Begins to raise the events for what lies in this area; the result ends that. */
export function startGestures(area: HTMLElement): () => void {
  const raising = new AbortController();
  const { signal } = raising;
  // A click is what the browser recognises as a tap, be it by finger, mouse, key or screen reader.
  area.addEventListener("click", raiseTap, { signal });
  area.addEventListener("tap", tapButton, { signal });
  area.addEventListener("pointerdown", followPointer, { signal });
  return () => raising.abort();
}

/** For what has just come up: a second tap, or one that was meant for what lay there before, must not hit it. */
export function letNobodyTapUnseen(element: HTMLElement) {
  ignoreTouches(element, unseenMs);
}

/** For a button that opens something: a second tap on it, until that shows, would open another. */
export function ignoreTouches(element: HTMLElement, forMs: number) {
  element.animate({ pointerEvents: ["none", "none"] }, forMs);
}

/** For whoever reacts to the touch itself: when the finger leaves the screen, that is no tap on what lies there by then. */
export function endPress() {
  const press = new AbortController();
  const options = { capture: true, signal: press.signal };
  window.addEventListener("click", (click) => click.stopImmediatePropagation(), options);
  for (const next of ["pointerdown", "keydown"]) {
    window.addEventListener(next, () => press.abort(), options);
  }
}

/** Calls back whenever the driver touches the screen or a key, also for input that nobody else is to hear of. */
export function onAnyInput(callback: () => void) {
  for (const input of ["pointerdown", "click", "keydown"]) {
    window.addEventListener(input, callback, { capture: true });
  }
}

/** A driver who taps one of these buttons before it can act needn't tap again, unless he does something else. */
export async function keepTap(buttons: string, untilReady: Promise<void>) {
  let tap: Event | undefined;
  const keep = (input: Event) => {
    const isWanted = input.type === "vtap" && (input.target as Element).matches(buttons);
    tap = isWanted ? input : undefined;
  };
  const waiting = new AbortController();
  const options = { capture: true, signal: waiting.signal };
  for (const input of ["pointerdown", "keydown", "vtap"]) window.addEventListener(input, keep, options);
  await untilReady.finally(() => waiting.abort());
  // Whoever has acted on it already has said so.
  if (tap && !tap.defaultPrevented) raise(tap.target, "vtap");
}

function raise(target: EventTarget | null, type: "vtap" | "press" | "swipeleft" | "swiperight") {
  target?.dispatchEvent(new Event(type, { bubbles: true, cancelable: true }));
}

const raiseTap = ({ target, timeStamp }: Event) => target?.dispatchEvent(new TapEvent(timeStamp));

/** When each button was last pressed. No timer tells that: browsers put them off while fingers are on the screen. */
const pressedAt = new WeakMap<Element, number>();

function tapButton(tap: TapEvent) {
  const button = (tap.target as Element).closest(".button, .tapbutton");
  if (!button) return;
  if (!(button instanceof HTMLAnchorElement)) tap.stopImmediatePropagation();
  if (tap.madeAt - (pressedAt.get(button) ?? -pressedMs) < pressedMs) return;
  pressedAt.set(button, tap.madeAt);
  showPressed(button);
  // At once: only by what the button does does a driver see that he has hit it.
  raise(button, "vtap");
}

function showPressed(button: Element) {
  button.classList.add("onActive");
  runAsync(null, () => button.classList.remove("onActive"), pressedMs);
}

/** From the moment the first finger touches until it leaves. */
function followPointer(start: PointerEvent) {
  if (!start.isPrimary) return;
  const { target } = start;
  const whileDown = new AbortController();
  const follow = (
    type: "pointermove" | "pointerup" | "pointercancel",
    listener: (now: PointerEvent) => void,
  ) => window.addEventListener(type, (now) => now.isPrimary && listener(now), { signal: whileDown.signal });
  const end = () => {
    whileDown.abort();
    cancelTimer(pressTimer);
  };

  rescheduleTimer(pressTimer, pressMs, null, () => raise(target, "press"));
  follow("pointermove", (now) => {
    if (Math.hypot(now.x - start.x, now.y - start.y) > slip) cancelTimer(pressTimer);
  });
  follow("pointercancel", end);
  follow("pointerup", (now) => {
    end();
    const [across, along] = [now.x - start.x, now.y - start.y];
    if (Math.abs(across) < swipeLength || Math.abs(along) > Math.abs(across)) return;
    raise(target, across < 0 ? "swipeleft" : "swiperight");
  });
}
