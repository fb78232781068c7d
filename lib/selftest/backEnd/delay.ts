/*
 * Turns the callback of runAsync into a promise, so that a pause can be awaited.
 */
import { runAsync } from "../../helpers/timers";

export const delayMilliseconds = (milliseconds: number) =>
  new Promise<void>((resolve) => runAsync(null, resolve, milliseconds));
