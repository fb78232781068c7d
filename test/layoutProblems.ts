/**
 * What of the screen that shows is too small to hit, cut off, or lies over something else. Runs in the page, and so
 * names nothing outside itself.
 *
 * Two things overlap by mistake unless one of them says that it lies above: with a `z-index`, or by staying in place
 * while others scroll.
 */
export function layoutProblems(): string[] {
  const tolerance = 3;
  const controls = "button, .button, .tapbutton, input, select, textarea, [contenteditable]";

  // What only the layout of a long list has left out isn't on the screen.
  const isShown = (element: Element) =>
    element.checkVisibility({ contentVisibilityAuto: true, opacityProperty: true, visibilityProperty: true });
  const describe = (element: Element) => (element.cloneNode() as Element).outerHTML;
  const shown = [...document.body.querySelectorAll("*")].filter(isShown);
  const shownControls = shown.filter((element) => element.matches(controls));

  function* ancestors(element: Element, end?: Element | null) {
    for (let at: Element | null = element; at && at !== end; at = at.parentElement) yield at;
  }

  /** Those of its lines that aren't empty. */
  function linesOf(element: Element): DOMRect[] {
    const range = document.createRange();
    return [...element.childNodes].flatMap((node) => {
      if (!(node instanceof Text && node.data.trim())) return [];
      range.selectNodeContents(node);
      return [...range.getClientRects()].filter(({ width }) => width > 1);
    });
  }

  // Too small

  const tooSmall = shownControls.flatMap((element) => {
    const { width, height } = element.getBoundingClientRect();
    // 48 pixels may be 47.99997 where the element lies at a fraction of one.
    const isLarge = Math.min(width, height) > 47.9;
    // A check box reacts through the label around it.
    if (isLarge || element.matches("[type=checkbox], [type=radio]")) return [];
    return [`too small to hit (${Math.round(width)}x${Math.round(height)}): ${describe(element)}`];
  });

  // Cut off

  const isBesideScreen = (element: Element) => {
    const { left, right } = element.getBoundingClientRect();
    return left < -1 || right > innerWidth + 1;
  };
  const isCutAtTheSide = (element: Element) =>
    element.scrollWidth > element.clientWidth + 1 && getComputedStyle(element).overflowX !== "visible";

  /** Where nobody can scroll to it. */
  function isCutBelow(element: Element, lines: readonly DOMRect[]): boolean {
    const lowest = Math.max(...lines.map(({ bottom }) => bottom));
    for (const ancestor of ancestors(element)) {
      const { clipPath, overflowY, webkitLineClamp } = getComputedStyle(ancestor);
      if (overflowY === "auto" || overflowY === "scroll") return false;
      // Only for those who listen, or shortened on purpose.
      if (clipPath !== "none" || webkitLineClamp !== "none") return false;
      if (overflowY !== "visible" && lowest > ancestor.getBoundingClientRect().bottom + tolerance)
        return true;
    }
    return false;
  }

  const texts = shown.flatMap((element) => {
    const lines = linesOf(element);
    return lines.length ? [{ element, lines }] : [];
  });
  const cut = [
    ...shownControls.filter(isBesideScreen),
    ...texts
      .filter(
        ({ element, lines }) =>
          isCutAtTheSide(element) || isBesideScreen(element) || isCutBelow(element, lines),
      )
      .map(({ element }) => element),
  ].map((element) => `cut off: ${element.outerHTML}`);

  // One over the other

  interface Ink {
    element: Element;
    isText: boolean;
    left: number;
    top: number;
    right: number;
    bottom: number;
  }

  /** What remains of it after all that clips it. */
  function inkOf(element: Element, isText: boolean, { left, top, right, bottom }: DOMRect): Ink[] {
    const ink = { element, isText, left, top, right, bottom };
    for (const ancestor of ancestors(element)) {
      const { clipPath, overflow } = getComputedStyle(ancestor);
      if (clipPath !== "none") return [];
      if (overflow === "visible") continue;
      const box = ancestor.getBoundingClientRect();
      ink.left = Math.max(ink.left, box.left);
      ink.top = Math.max(ink.top, box.top);
      ink.right = Math.min(ink.right, box.right);
      ink.bottom = Math.min(ink.bottom, box.bottom);
    }
    return ink.right - ink.left > tolerance && ink.bottom - ink.top > tolerance ? [ink] : [];
  }

  /** A frame or a colour of its own, other than the lines between rows. */
  function hasBox(element: Element): boolean {
    const { backgroundColor, borderLeftWidth } = getComputedStyle(element);
    return borderLeftWidth !== "0px" || backgroundColor !== "rgba(0, 0, 0, 0)";
  }

  const inks = [
    ...texts.flatMap(({ element, lines }) => lines.flatMap((line) => inkOf(element, true, line))),
    ...shown
      .filter(
        (element) => element.matches("i, .fas, .logo") || (element.matches(controls) && hasBox(element)),
      )
      // The rest of a date shows through its field.
      .filter((element) => !element.ariaHidden)
      .flatMap((element) => inkOf(element, false, element.getBoundingClientRect())),
  ];

  const overlap = (a: Ink, b: Ink) =>
    Math.min(a.right, b.right) - Math.max(a.left, b.left) > tolerance &&
    Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) > tolerance;

  function liesAbove(element: Element, common: Element | null): boolean {
    return [...ancestors(element, common)].some((ancestor) => {
      const { position, zIndex } = getComputedStyle(ancestor);
      return zIndex !== "auto" || position === "sticky" || position === "fixed";
    });
  }

  const holds = (outer: Ink, inner: Ink) => !outer.isText && outer.element.contains(inner.element);

  function isMeant(inkA: Ink, inkB: Ink): boolean {
    if (holds(inkA, inkB) || holds(inkB, inkA)) return true;
    const [a, b] = [inkA.element, inkB.element];
    const common = [...ancestors(a)].find((ancestor) => ancestor.contains(b)) ?? null;
    if (liesAbove(a, common) || liesAbove(b, common)) return true;
    // A sign at the corner of another, such as a count, and signs inside a field.
    const isSign = a.matches("i") || b.matches("i");
    return isSign && common?.closest(`${controls}, .taskIcon, .field`) != null;
  }

  const overlapping = inks.flatMap((a, i) =>
    inks
      .slice(i + 1)
      .filter((b) => overlap(a, b) && !isMeant(a, b))
      .map((b) => `one over the other: ${describe(a.element)} and ${describe(b.element)}`),
  );

  return [...tooSmall, ...cut, ...new Set(overlapping)];
}
