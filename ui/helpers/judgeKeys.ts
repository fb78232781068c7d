/** Tells a barcode scanner that is a keyboard from fingers, by its pace. */

/** Nobody types so many keys at such a pace. Quick hands roll over a short word, but not over its end as well. */
const fewestKeys = 6;
const fewestWithEnd = 4;
const msPerKey = 50;

export interface Key {
  /** What it writes: a character, or all that a device hands over at once. */
  readonly text: string;
  /** Enter and Tab end a barcode. */
  readonly isEnd: boolean;
  readonly at: number;
}

export interface Judgement {
  /** What the last key belongs to. */
  readonly verdict: "typing" | "perhaps" | "scan";
  /** As far as it has come. */
  readonly barcode: string;
  readonly isOver: boolean;
}

/** `keys` followed each other without a pause. What has once been a scan stays one until its end. */
export function judge(keys: readonly Key[]): Judgement {
  let run: Key[] = [];
  let verdict: Judgement["verdict"] = "typing";
  let isOver = false;
  for (const key of keys) {
    if (verdict === "scan" && !key.text) {
      // Some scanners press other keys between the parts of a barcode, and a second one at its end.
      isOver ||= key.isEnd;
      continue;
    }
    const goesOn = !isOver && (key.text !== "" || key.isEnd);
    if (!goesOn) run = [];
    if (goesOn || key.text) run.push(key);
    if (!goesOn || verdict !== "scan") verdict = verdictOn(run);
    isOver = key.isEnd;
  }
  return { verdict, barcode: run.map(({ text }) => text).join(""), isOver };
}

function verdictOn(run: readonly Key[]): Judgement["verdict"] {
  const [first, last] = [run[0], run.at(-1)];
  if (!first || !last) return "typing";
  const count = run.reduce((sum, { text }) => sum + (text.length || 1), 0);
  const isFast = count > 1 && last.at - first.at <= (count - 1) * msPerKey;
  // A phone's keyboard hands over a word at once, which has no digits, and no end so soon.
  const cameAtOnce = first.text.length > 1;
  if (!isFast || (cameAtOnce && !/\d/.test(first.text))) return "typing";
  const fewest = last.isEnd ? fewestWithEnd : cameAtOnce ? Number.POSITIVE_INFINITY : fewestKeys;
  return count >= fewest ? "scan" : "perhaps";
}
