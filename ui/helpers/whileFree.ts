/** For what a driver may tap twice: a task begins only when the one before it is over, and otherwise not at all. */
export function whileFree(): (task: () => Promise<unknown>) => Promise<void> {
  let isBusy = false;
  return async (task) => {
    if (isBusy) return;
    isBusy = true;
    try {
      await task();
    } finally {
      isBusy = false;
    }
  };
}
