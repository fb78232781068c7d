/*
 * Draws a stop's sign into the body with a stub in place of the shell's task library, then looks
 * for the stub's classes and the check mark.
 */
import { expect, test } from "vitest";
import type { EoConsolidatedTask } from "../../lib/library/tasks/stops/EoConsolidatedTask";
import { setShell } from "../kvoUILib";
import type { UILibrary } from "../library/interface/UILibrary";
import { $ } from "./elements";
import { generateTaskIconHtml } from "./htmlGenerator";

test.each([
  [false, 0],
  [true, 1],
])("the sign of a stop says what is done there, and whether it is: %s", (IsCompleted, checks) => {
  const getConsolidatedTaskImageClass = () => "fal single fa-box pickup";
  setShell({ Task: { getConsolidatedTaskImageClass } } as unknown as UILibrary);
  $(document.body).render(generateTaskIconHtml({ IsCompleted } as EoConsolidatedTask));
  expect($(".taskIcon > .taskIconImage.fa-box.pickup > .tags").length).toBe(1);
  // For an unfinished stop `nothing` leaves out the class attribute: the overlay's element is
  // there, but the selector finds 0.
  expect($(".taskIcon > .overlay > .completed.fa-check").length).toBe(checks);
});
