import { render } from "lit-html";

/**
 * The one way to show, hide, enable and disable parts of a page:
 *
 *     $(".btnTasks").show();
 *     $("#needPermissionBar").text(this.Txt.NeedSystemAlertPermission).show();
 *
 * Whoever follows events may say the same again and again: only what differs makes the browser lay out anything anew.
 *
 * The state is a class, which the style sheet gives its look. A button or list item shows until it is "hidden",
 * everything else only while it is "visible".
 */
export class ElementSet {
  constructor(readonly all: readonly HTMLElement[]) {}

  [Symbol.iterator]() {
    return this.all.values();
  }

  get length() {
    return this.all.length;
  }

  show() {
    return this.setShown(true);
  }

  hide() {
    return this.setShown(false);
  }

  setShown(isShown: boolean) {
    return this.#each((element) => {
      if (showsByDefault(element)) element.classList.toggle("hidden", !isShown);
      else element.classList.toggle("visible", isShown);
    });
  }

  enable() {
    return this.setDisabled(false);
  }

  disable() {
    return this.setDisabled(true);
  }

  setDisabled(isDisabled: boolean) {
    return this.toggleClass("disabled", isDisabled).#each((element) => {
      element.ariaDisabled = String(isDisabled);
    });
  }

  toggleClass(name: string, isSet: boolean) {
    return this.#each((element) => element.classList.toggle(name, isSet));
  }

  /** Replaces all classes; `show` and `hide` then go by the new ones. */
  setClasses(names: string) {
    return this.#each((element) => {
      if (element.className !== names) element.className = names;
    });
  }

  text(content: string) {
    return this.#each((element) => {
      if (element.textContent !== content) element.textContent = content;
    });
  }

  /** Puts a `lit-html` template into the elements; at the next one only what differs from it changes. */
  render(content: unknown) {
    return this.#each((element) => render(content, element));
  }

  on<Type extends keyof HTMLElementEventMap>(
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => unknown,
  ) {
    return this.#each((element) => element.addEventListener(type, listener));
  }

  #each(action: (element: HTMLElement) => unknown) {
    for (const element of this.all) action(element);
    return this;
  }
}

const showsByDefault = (element: HTMLElement) =>
  element.classList.contains("button") || element instanceof HTMLLIElement;

const listOfIds = /^#[\w-]+(, #[\w-]+)+$/;

/** The elements that match now; those added later are not in it. */
export function $(target: string | HTMLElement, within: ParentNode = document): ElementSet {
  if (typeof target !== "string") return new ElementSet([target]);
  // The browser knows where one id is, but for several it would search the whole page.
  const selectors = listOfIds.test(target) ? target.split(", ") : [target];
  return new ElementSet(selectors.flatMap((selector) => [...within.querySelectorAll<HTMLElement>(selector)]));
}
