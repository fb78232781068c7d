/**
 * Runs a task once at a time. Whoever asks while it runs gets another run after it, one for all who ask meanwhile.
 * The task itself must not fail.
 */
export function oneAtATime<Args extends unknown[]>(task: (...args: Args) => Promise<void>) {
  let running = Promise.resolve();
  let next: Promise<void> | undefined;
  return (...args: Args): Promise<void> => {
    next ??= running.then(() => {
      next = undefined;
      running = task(...args);
      return running;
    });
    return next;
  };
}
