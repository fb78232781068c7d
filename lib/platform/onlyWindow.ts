const turns = new Map<string, Promise<void>>();

/**
 * Settles when no other window of the browser holds the name. This one then holds it until it is closed, reloaded, left
 * for another page or crashes. At once where there are no locks.
 */
export function onlyWindow(name: string): Promise<void> {
  const turn = turns.get(name) ?? new Promise<void>((resolve) => takeTurn(name, resolve));
  turns.set(name, turn);
  return turn;
}

function takeTurn(name: string, begin: () => void) {
  const { locks } = globalThis.navigator ?? {};
  const hold = () => {
    begin();
    return new Promise<never>(() => {});
  };
  // Somebody's frame around the page may refuse it the locks.
  if (locks) locks.request(name, hold).catch(begin);
  else begin();
}
