const turns = new Map<string, Promise<void>>();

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
    return new Promise<never>(() => {});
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
