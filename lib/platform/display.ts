export interface FullScreen {
  isSupported(): Promise<boolean>;
  enter(): Promise<void>;
  /** Leaves full screen: the system's bars are back. */
  showSystemBars(): Promise<void>;
}

/** Where the display is cut out for a camera. */
export interface Cutouts {
  /** Pixels to keep free at that side. */
  inset(side: "top" | "right" | "bottom" | "left"): Promise<number>;
}

/** The shell's own picture while the app starts; it stays until it is hidden. */
export interface SplashScreen {
  hide(): void;
}

export interface StatusBar {
  setBackground(colour: string): void;
  /** "light" is light text for a dark background, "default" dark text. */
  setText(style: "light" | "default"): void;
}

/** Whether the driver has set his phone to dark colours. */
export interface SystemTheme {
  canBeRead(): Promise<boolean>;
  isDark(): Promise<boolean>;
}

/** Whether the web view enlarges texts as the system's settings say. */
export interface TextZoom {
  followSystem(follow: boolean): void;
}

export interface Orientation {
  isLandscape(): boolean;
  /** The result ends the subscription. */
  onChange(callback: () => void): () => void;
}

export function browserTheme(): SystemTheme | undefined {
  if (typeof matchMedia === "undefined") return undefined;
  return {
    canBeRead: async () => true,
    isDark: async () => matchMedia("(prefers-color-scheme: dark)").matches,
  };
}

export function browserOrientation(): Orientation | undefined {
  if (typeof matchMedia === "undefined") return undefined;
  const landscape = matchMedia("(orientation: landscape)");
  return {
    // The keyboard makes the page low without turning the phone.
    isLandscape: () => landscape.matches && !screen.orientation?.type.startsWith("portrait"),
    onChange(callback) {
      const listener = () => callback();
      landscape.addEventListener("change", listener);
      return () => landscape.removeEventListener("change", listener);
    },
  };
}
