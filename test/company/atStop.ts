import { vi } from "vitest";
import type { useDriversApp } from "./driversApp";

/** Of a quick hand that signs. */
const msPerMove = 4;

/** What a driver sees and does at his stops, by touch. */
export function atStop(device: Pick<ReturnType<typeof useDriversApp>, "page">) {
  /** The button for the next step, once it says this and can be tapped. */
  const next = (caption: string) =>
    device.page.locator(".ui-page.visible .btnTaskNext:not(.disabled)", { hasText: caption });
  const confirm = () => device.page.tap("#btnNotification2:not(.disabled)", { timeout: 4000 });
  const open = (taskId: number) => device.page.tap(`.taskContent[data-task-id="${taskId}"] .tapbutton`);

  return {
    next,
    open,
    dialog: (text: string) => device.page.locator("#notification.visible", { hasText: text }),
    confirm,

    async start(taskId: number) {
      await open(taskId);
      await next("Accept").tap();
      await next("Arrival").tap();
      await device.page.locator("#taskForm.visible").waitFor();
    },

    /** He ends the stop, and says that all went well. */
    async finish() {
      const list = device.page.locator("#tasks.visible");
      const successful = device.page.getByText("Successful", { exact: true });
      let hasChosen = false;
      // A button that has only just come up takes no tap, and a list that is renewed forgets his choice.
      await vi.waitFor(
        async () => {
          if (hasChosen && (await list.isVisible())) return;
          if (!(await successful.isVisible())) await next("Finish").tap({ timeout: 2000 });
          await successful.tap({ timeout: 4000 });
          hasChosen = true;
          await confirm();
          await list.waitFor({ timeout: 4000 });
        },
        { timeout: 40_000 },
      );
    },

    /** With the finger, over the middle of the paper. */
    async sign() {
      const { page } = device;
      // Nobody writes before he has seen the paper. A tap on trial is an error to Chromium while the page scrolls.
      await page.click("#signatureCanvas", { trial: true });
      const box = await page.locator("#signatureCanvas").boundingBox();
      if (!box) throw new Error("There is no paper");
      const touch = await page.context().newCDPSession(page);
      const at = (i: number) => ({
        x: box.x + box.width * (0.2 + i / 100),
        y: box.y + box.height * (0.5 + 0.15 * Math.sin(i / 4)),
      });
      // The events tell his pace, however busy the machine is.
      let movedAt = Date.now();
      const dispatch = (
        type: "touchStart" | "touchMove" | "touchEnd",
        ...touchPoints: { x: number; y: number }[]
      ) => {
        movedAt += msPerMove;
        return touch.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: movedAt / 1000 });
      };
      await dispatch("touchStart", at(0));
      // A finger waits for no picture.
      await Promise.all(Array.from({ length: 59 }, (_, i) => dispatch("touchMove", at(i + 1))));
      await dispatch("touchEnd");
    },
  };
}
