import type { UILibrary } from "./UILibrary";

/** At midnight, and after a night in the driver's pocket, "tomorrow" has become "today". */
export function followDays(shell: UILibrary) {
  const redraw = () => shell.AllPages.find(({ Showing }) => Showing)?.redraw();
  shell.Session.OnReturnToFront.subscribeToEvent(shell, redraw);
  const waitForMidnight = () =>
    shell.rescheduleTimer("midnight", new Date().setHours(24, 0, 0, 0) - Date.now(), () => {
      redraw();
      waitForMidnight();
    });
  waitForMidnight();
}
