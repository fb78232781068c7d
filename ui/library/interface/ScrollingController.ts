import { UIControllerBase } from "../../base/UIControllerBase";

/** Pixels that stay free above an element that was brought into view. */
const margin = 20;

export class ScrollingController extends UIControllerBase<"ScrollingController"> {
  /** Each page's content scrolls by itself when it overflows. */
  readonly UsedScrollMethod = "ScrollerOverflow";

  scrollElementIntoView(element: Element) {
    const region = element.closest(".scrollRegion");
    if (!region?.querySelector(":scope > section")) return;
    region.scrollTop += element.getBoundingClientRect().top - region.getBoundingClientRect().top - margin;
  }
}
