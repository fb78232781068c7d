/** Answers whether `a` may stand before `b`. */
export type MayStandBefore<T> = (a: T, b: T) => boolean;

/** Sorts the list in place; equal elements keep their order. */
export function sortCollection<T>(list: T[], mayStandBefore: MayStandBefore<T>) {
  list.sort((a, b) => {
    if (!mayStandBefore(a, b)) return 1;
    return mayStandBefore(b, a) ? 0 : -1;
  });
}
