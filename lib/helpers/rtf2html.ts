/** Control words that become one piece of markup. */
const replacements: Record<string, string> = {
  tab: " ",
  par: "<br/>",
  n: "<br/>",
  r: "<br/>",
  "u8364?": "&euro;",
};

/** Tried in this order, each also as the beginning of a longer word: `\pard` is `\par` and a "d". */
const controlWord = /\\(b0?|tab|par|n|r|u8364\?|u0?|i0?|fs\d{1,2}|cf0|cf\d{1,2})/gi;

/**
 * Turns the formatting that the office uses in its notes into markup. Everything else passes as it is, so
 * the text must have been through `htmlEncode`.
 */
export function rtf2html(rtf: string): string {
  // The order of these is the order of the classes in the markup.
  const classes: Record<string, string> = { b: "", i: "", u: "", cf: "", fs: "" };
  let closing = "";

  const changeSpan = (word: string) => {
    classes[/^(cf|fs|.)/.exec(word)?.[0] as string] = classFor(word);
    const active = Object.values(classes).filter(Boolean).join(" ");
    const span = closing + (active && `<span class="${active}">`);
    closing = active && "</span>";
    return span;
  };

  const converted = rtf.replace(controlWord, (_, matched: string) => {
    const word = matched.toLowerCase();
    return replacements[word] ?? changeSpan(word);
  });
  return `<span class="rtf2html">${converted}${closing}</span>`;
}

function classFor(word: string): string {
  if (word.startsWith("fs")) return sizeClass(Number(word.slice(2)));
  if (/^(cf|[biu])0$/.test(word)) return "";
  return word.startsWith("cf") ? `rtf${word}` : `rtf${word.toUpperCase()}`;
}

function sizeClass(halfPoints: number) {
  if (halfPoints < 16) return "rtffssmall";
  return halfPoints < 22 ? "" : "rtffslarge";
}
