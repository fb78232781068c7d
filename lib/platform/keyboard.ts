/** The soft keyboard. A shell offers one or more of the three forms; the first here is the one to prefer. */
export interface Keyboard {
  readonly isVisible: boolean;
  show(): void;
  hide(): void;
  /** Whether the web view gives way to the keyboard instead of being covered by it. */
  shrinkView?(shrink: boolean): void;
  disableScrollingInShrinkView?(disable: boolean): void;
}

export interface SoftKeyboard {
  show(): void;
  hide(): void;
  shrinkView(shrink: boolean): void;
}

export interface ViewShrinker {
  shrinkView(shrink: boolean): void;
}
