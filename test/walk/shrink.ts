/** Leaves out of a list what it doesn't need to fail: first halves, in the end single items. */
export async function shrink<Item>(
  items: Item[],
  fails: (items: Item[]) => Promise<boolean>,
): Promise<Item[]> {
  let shortest = items;
  for (let size = Math.ceil(items.length / 2); size >= 1; size = size > 1 ? Math.ceil(size / 2) : 0) {
    for (let begin = 0; begin < shortest.length; ) {
      const rest = shortest.toSpliced(begin, size);
      if (await fails(rest)) shortest = rest;
      else begin += size;
    }
  }
  return shortest;
}
