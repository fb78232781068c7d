import { kvoUILib } from "../../kvoUILib";

type Channels = readonly [red: number, green: number, blue: number];

/** What a company can choose, with the app's own colours. */
const defaults = {
  "rgb-light-main-bg": "rgb(255, 255, 255)",
  "rgb-light-main-txt": "rgb(30,30,30)",
  "rgb-light-header-footer-bg": "rgb(240,240,240)",
  "rgb-light-header-footer-txt": "rgb(0,0,0)",
  "rgb-light-accent": "rgb(245,133,31)",
  "rgb-dark-main-bg": "rgb(20,20,20)",
  "rgb-dark-main-txt": "rgb(200,200,200)",
  "rgb-dark-header-footer-bg": "rgb(30,30,30)",
  "rgb-dark-header-footer-txt": "rgb(255,255,255)",
  "rgb-dark-accent": "rgb(245,123,31)",
};

/** How far each shade goes from its colour towards the grey of the opposite brightness. */
const shades: readonly (readonly [colours: RegExp, shades: Readonly<Record<string, number>>])[] = [
  [/main-bg$/, { odd: 0.15, even: 0.07, borders: 0.22 }],
  [/header-footer-bg$/, { borders: 0.15 }],
  [/accent$/, { active: 0.15 }],
];

/** Of "rgb(245, 133, 31)" or the same with "rgba" and an opacity, which is left out. */
function readChannels(value: string): Channels | undefined {
  const channels = value
    .replace(/rgba?\(|\)/g, "")
    .split(",")
    .slice(0, 3)
    .map(Number.parseFloat);
  return channels.length === 3 && channels.every(Number.isFinite)
    ? (channels as unknown as Channels)
    : undefined;
}

/** The properties that the style sheet finds on the page, by name. */
export function propertiesOf(name: string, value: string): Record<string, string> {
  const channels = readChannels(value);
  if (!channels) return {};
  const [red, green, blue] = channels;
  const opposite = Math.round((765 - red - green - blue) / 3);
  const factors = shades.find(([colours]) => colours.test(name))?.[1] ?? {};
  const shaded = Object.entries(factors).map(([key, factor]) => {
    const mixed = channels.map((channel) => Math.round(channel + factor * (opposite - channel)));
    return [`--${name}-${key}`, `rgb(${mixed})`];
  });
  return {
    [`--${name}`]: `rgb(${channels})`,
    [`--${name}-a5`]: `rgba(${channels},.5)`,
    ...Object.fromEntries(shaded),
  };
}

export class UIColor {
  constructor(
    readonly Name: string,
    public Value: string,
  ) {}

  /** A value that can't be read leaves the colour on the screen as it is. */
  updateDOM() {
    const { style } = document.documentElement;
    for (const [name, value] of Object.entries(propertiesOf(this.Name, this.Value)))
      style.setProperty(name, value);
  }
}

/** The colours of the app, five for each theme. */
export class UIColors {
  Items: UIColor[] = [];

  constructor() {
    this.reset();
  }

  reset() {
    this.Items = Object.entries(defaults).map(([name, value]) => new UIColor(name, value));
  }

  /** Takes over the colours that the record has under their names; the others stay. */
  fromAnonymousObject(colours: Readonly<Record<string, unknown>>) {
    for (const colour of this.Items) {
      const value = colours[colour.Name];
      if (typeof value === "string") colour.Value = value;
    }
  }

  updateDOMColors() {
    for (const colour of this.Items) colour.updateDOM();
    // The phone's own status bar has the colour of the header.
    void kvoUILib.Device.updateColorThemeDarkOrLight(true);
  }
}
