import type { ControllerBase } from "../../../lib/base/ControllerBase";
import { phone } from "../../../lib/platform/phone";
import { $ } from "../../helpers/elements";

type Timers = Pick<ControllerBase, "rescheduleTimer">;

/** Keeps the header in step with how the driver holds his phone, from now on. */
export function followOrientation(shell: Timers) {
  const resize = () => window.dispatchEvent(new Event("resize"));
  window.addEventListener("resize", () => __OnWindowResize(shell));
  phone("orientation")?.onChange(resize);
  resize();
}

/** A turn of the phone gives a burst of events, and the keyboard one more. */
function __OnWindowResize(shell: Timers) {
  shell.rescheduleTimer("OnWindowResize", 300, () =>
    arrangeHeader(phone("orientation")?.isLandscape() ?? false),
  );
}

/** Held sideways, a phone has no height to spare: the header's buttons move to the bar below the page. */
function arrangeHeader(isLandscape: boolean) {
  const [left, right] = isLandscape
    ? [$("#primaryButtons"), $("#primaryButtons")]
    : [$("#logoHeader .buttons-left"), $("#logoHeader .buttons-right")];
  for (const group of left) group.prepend(...$(".btnPrevious"));
  for (const group of right) {
    if (isLandscape) group.append(...$(".btnSettings"));
    else group.prepend(...$(".btnSettings"));
  }
  document.body.classList.toggle("landscape", isLandscape);
}
