import type { Page } from "playwright-core";

const msPerKey = 5;

/** With a scanner that is a keyboard. The keys tell its pace, however busy the machine is. */
export async function scanAsKeyboard(page: Page, barcode: string) {
  const keyboard = await page.context().newCDPSession(page);
  const startedAt = Date.now();
  const keys = [...barcode, "Enter"].flatMap((key, i) => {
    const text = key === "Enter" ? "\r" : key;
    const press = { key, text, timestamp: (startedAt + i * msPerKey) / 1000 };
    return [
      keyboard.send("Input.dispatchKeyEvent", { ...press, type: "keyDown" }),
      keyboard.send("Input.dispatchKeyEvent", { ...press, type: "keyUp" }),
    ];
  });
  await Promise.all(keys);
  await keyboard.detach();
}
