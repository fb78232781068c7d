import type { NotificationDef } from "./NotificationDef";

/** Requests are answered in the order in which they came, those of lowest priority after all others. */
export function enqueue(
  waiting: readonly NotificationDef[],
  request: NotificationDef,
): readonly NotificationDef[] {
  const isLast = (definition: NotificationDef) => definition.options.LowestPriority === true;
  if (isLast(request)) return [...waiting, request];
  const firstOfLast = waiting.findIndex(isLast);
  const place = firstOfLast < 0 ? waiting.length : firstOfLast;
  return [...waiting.slice(0, place), request, ...waiting.slice(place)];
}
