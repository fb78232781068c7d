/*
 * Checks that a row ends up at one fixed distance from the top of its scroll region, whether the
 * scrolling goes down or up.
 */
import { expect, test } from "vitest";
import { $ } from "../../helpers/elements";
import { openShell } from "../../testing/openShell";

test("an element comes into view just below the edge, from wherever the page was scrolled to", async () => {
  const { Scrolling } = await openShell();
  document.body.innerHTML = `<section class="scrollRegion" style="height: 300px; overflow: auto">
    <section>${'<p style="height: 100px"></p>'.repeat(50)}</section>
  </section>`;
  const [region] = $(".scrollRegion");
  const rows = $("p").all;
  // Rows 10, 30 and 20 scroll down twice, then back up. Each has enough rows below it to reach the
  // 20 pixels.
  const distances = [rows[10], rows[30], rows[20]].map((row) => {
    if (!region || !row) return undefined;
    Scrolling.scrollElementIntoView(row);
    return row.getBoundingClientRect().top - region.getBoundingClientRect().top;
  });
  expect(distances).toEqual([20, 20, 20]);
});
