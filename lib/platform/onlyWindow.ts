const turns = new Map<string, Promise<void>>();
/** For each name a lock of this window alone, which it has as long as its turn lasts. */
const marks = new Map<string, string>();

/**
 * Settles when no other window of the browser holds the name, and tells of one that does. This one then holds it until it
 * is closed, reloaded, left for another page or crashes. At once where there are no locks.
 */
export function onlyWindow(name: string, onHeld: () => void): Promise<void> {
  const turn = turns.get(name) ?? new Promise<void>((resolve) => takeTurn(name, resolve, onHeld));
  turns.set(name, turn);
  return turn;
}

function takeTurn(name: string, begin: () => void, onHeld: () => void) {
  const { locks } = globalThis.navigator ?? {};
  const hold = () => {
    begin();
    const mark = `${name} ${Math.random()}`;
    marks.set(name, mark);
    return locks.request(mark, () => new Promise<never>(() => {}));
  };
  const holdOrWait = (lock: Lock | null) => {
    if (lock) return hold();
    onHeld();
    return locks.request(name, hold);
  };
  // Somebody's frame around the page may refuse it the locks.
  if (locks) locks.request(name, { ifAvailable: true }, holdOrWait).catch(begin);
  else begin();
}

/**
 * Whether this window has held the name ever since its turn came, also while the driver was on another page: Chromium lets
 * a page that it keeps for him hold on, Safari doesn't. Also false where there are no locks.
 */
export async function isStillOnlyWindow(name: string): Promise<boolean> {
  const mark = marks.get(name);
  if (!mark) return false;
  return navigator.locks.request(mark, { ifAvailable: true }, (lock) => lock === null);
}
