/** What a walker sees. Each function runs in the page, and so names nothing outside itself. */

declare global {
  /** What `look` has seen, by the names that it gave. */
  var walkersControls: Map<string, Element>;
  var walkersChanges: number | undefined;
  /** What his last tap has hit. */
  var walkersTarget: EventTarget | null | undefined;
}

export interface Screen {
  page: string;
  /** The title of the dialog in front, or nothing. */
  dialog: string;
  /** All that a finger can reach, also by scrolling. The same thing has the same name on every walk. */
  controls: string[];
  /** What no driver should read. */
  technicalTexts: string[];
  /** The tasks of the stop before him. */
  taskIds: number[];
  isWaiting: boolean;
  isLoggedIn: boolean;
}

export function look(): Screen {
  const kinds =
    ".button, .tapbutton, button, input:not([type=radio]), textarea, select, a[href], canvas, .entryRow";
  const stateClasses = /^(visible|hidden|disabled|onActive|onDemand|ui-btn-active|selected|active|checked)$/;
  const technical =
    /\b(undefined|null|NaN|Infinity|Invalid Date|Exception|[A-Z]\w*Error)\b|\[object|https?:|%\w+%|\{\w+\}|=>/;

  const isReachable = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
    element.clientWidth > 0 &&
    !element.closest("[inert], .disabled, :disabled, #waiting, [hidden]") &&
    getComputedStyle(element).pointerEvents !== "none";

  const seen = new Map<string, number>();
  const nameOf = (element: Element) => {
    const classes = [...element.classList].filter((name) => !stateClasses.test(name)).join(".");
    const data = Object.values((element as HTMLElement).dataset)[0] ?? "";
    const text = (element.textContent ?? "").trim().replace(/\s+/g, " ").slice(0, 20);
    const name = [element.id || classes || element.tagName, data, text].filter(Boolean).join(" | ");
    const count = (seen.get(name) ?? 0) + 1;
    seen.set(name, count);
    return count > 1 ? `${name} | no. ${count}` : name;
  };

  const controls = [...document.querySelectorAll(kinds)].filter(isReachable);
  globalThis.walkersControls = new Map(controls.map((element) => [nameOf(element), element]));

  const dialog = document.querySelector("#notification.visible");
  const titleOf = (id: string) => document.getElementById(id)?.textContent;
  const shown = dialog ?? document.querySelector(".ui-page.visible");
  const page = document.querySelector(".ui-page.visible")?.id ?? "";
  // What the driver reads to somebody who helps him.
  const isForHelpers = page === "stateinfo" && !dialog;
  const texts = [...(shown?.querySelectorAll("*") ?? [])]
    .filter((element) => element.checkVisibility({ visibilityProperty: true }))
    .flatMap((element) => [...element.childNodes].flatMap((node) => (node instanceof Text ? node.data : [])));
  return {
    page,
    dialog: dialog ? `${titleOf("notificationHeaderTitle")}: ${titleOf("notificationTitle")}` : "",
    controls: [...walkersControls.keys()],
    technicalTexts: isForHelpers ? [] : texts.filter((text) => technical.test(text)),
    taskIds: globalThis.m?.Session?.ConsolidatedTasks?.Current?.Tasks.map(({ TaskId }) => TaskId) ?? [],
    // For a moment nobody can tap what has just come up.
    isWaiting:
      document.querySelector("#waiting.visible") !== null ||
      document
        .getAnimations()
        .some(({ effect }) =>
          (effect as KeyframeEffect).getKeyframes().some((frame) => "pointerEvents" in frame),
        ),
    isLoggedIn: document.querySelector(".btnTasks:not(.hidden)") !== null,
  };
}

/** Where a finger hits what `look` has called so, or nothing when something else lies there. */
export function pointOf(name: string): { x: number; y: number; isIdle: boolean } | undefined {
  const element = walkersControls.get(name);
  element?.scrollIntoView({ block: "nearest", behavior: "instant" });
  const box = element?.getBoundingClientRect();
  if (!element || !box) return undefined;
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  const hit = document.elementFromPoint(x, y);
  // Where he is already, what he has chosen already, and whom he calls with another program.
  const isIdle =
    !element.matches(".button, .tapbutton") ||
    element.matches(".ui-btn-active, [aria-checked=true]") ||
    element.closest(".contact, .taskInfoTelephone") !== null;
  return hit && (element.contains(hit) || hit.closest("label")?.contains(element))
    ? { x, y, isIdle }
    : undefined;
}

/** Counts from now on what changes on the screen, other than that a button looks pressed. */
export function countChanges() {
  const isCounting = globalThis.walkersChanges !== undefined;
  globalThis.walkersChanges = 0;
  globalThis.walkersTarget = null;
  if (isCounting) return;
  const count = () => {
    globalThis.walkersChanges = (globalThis.walkersChanges ?? 0) + 1;
  };
  const pressed = (text: string | null) => (text ?? "").replace("onActive", "").trim();
  const observer = new MutationObserver((mutations) => {
    for (const { attributeName, oldValue, target } of mutations) {
      const isOnlyPressed =
        attributeName === "class" && pressed(oldValue) === pressed((target as Element).className);
      if (!isOnlyPressed) count();
    }
  });
  observer.observe(document, {
    attributes: true,
    attributeOldValue: true,
    characterData: true,
    childList: true,
    subtree: true,
  });
  for (const type of ["focusin", "scroll", "blur", "input"]) window.addEventListener(type, count, true);
  const noteTarget = ({ target }: Event) => {
    globalThis.walkersTarget = target;
  };
  window.addEventListener("click", noteTarget, true);
}

export const hasChanged = () => globalThis.walkersChanges !== 0;

/** Whether the last tap has reached what `look` has called so: what has just changed its meaning takes none. */
export function wasHit(name: string): boolean {
  const target = globalThis.walkersTarget;
  return target instanceof Element && walkersControls.get(name)?.contains(target) === true;
}
