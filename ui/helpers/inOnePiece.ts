import type { TemplateResult } from "lit-html";

interface Joint {
  /** By the place of each value, what is fixed in the template that stands there. */
  readonly inner: readonly (TemplateStringsArray | undefined)[];
  readonly joined: TemplateStringsArray;
}

const joints = new WeakMap<TemplateStringsArray, Joint>();

/**
 * The template with those that stand in it as one, which takes less time to draw: for long lists whose rows are all
 * built alike. Where a row is built in another way than before, it is made anew.
 */
export function inOnePiece({ strings, values, ...result }: TemplateResult): TemplateResult {
  const inner = values.map((value) => (isTemplate(value) ? value.strings : undefined));
  let joint = joints.get(strings);
  if (!joint || inner.some((fixed, place) => fixed !== joint?.inner[place])) {
    joint = { inner, joined: join(strings, values) };
    joints.set(strings, joint);
  }
  const flat = values.flatMap((value) => (isTemplate(value) ? value.values : [value]));
  return { ...result, strings: joint.joined, values: flat };
}

/** Where the source has a new line between two elements. */
const betweenLines = /(^|>)\s*\n\s*(?=<|$)/g;

const isTemplate = (value: unknown): value is TemplateResult =>
  typeof value === "object" && value !== null && "strings" in value;

function join(strings: TemplateStringsArray, values: readonly unknown[]): TemplateStringsArray {
  const joined = [strings[0] ?? ""];
  const append = (text = "") => joined.push(joined.pop() + text);
  for (const [i, value] of values.entries()) {
    if (isTemplate(value)) {
      const [first, ...others] = value.strings;
      append(first);
      joined.push(...others);
      append(strings[i + 1]);
    } else joined.push(strings[i + 1] ?? "");
  }
  const lean = joined.map((text) => text.replace(betweenLines, "$1"));
  return Object.assign(lean, { raw: lean });
}
