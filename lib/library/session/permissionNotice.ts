import { messageOf } from "../../base/KVOError";
import { delayMilliseconds } from "../../helpers/timers";
import { phone } from "../../platform/phone";

const repeatMs = 5000;

/** Without them the app can't work, so it asks until the driver agrees and tells him meanwhile what it waits for. */
export async function waitForStartPermissions(request: () => Promise<void>) {
  let notice: HTMLElement | undefined;
  for (;;) {
    try {
      await request();
      return notice?.remove();
    } catch (refusal) {
      notice ??= showNotice(messageOf(refusal));
      await delayMilliseconds(repeatMs);
    }
  }
}

function showNotice(text: string): HTMLElement {
  const notice = document.createElement("div");
  notice.className = "nonInteractiveNotification";
  notice.textContent = text;
  document.body.append(notice);
  // It would cover the notice until the app has started.
  phone("splashScreen")?.hide();
  return notice;
}
