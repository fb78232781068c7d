import { $, type ElementSet } from "../helpers/elements";
import { kvoUILib } from "../kvoUILib";
import { pageOf } from "../pages";
import { type TextGroup, UIControllerBase } from "./UIControllerBase";

const redrawTimer = "redraw";

/**
 * The base of every page: it prepares itself when it is to be shown and cleans up when it was left. Its name and
 * its frame are its line in `ui/pages.ts`.
 *
 *     export class ContactsPage extends UIPageBase<"ContactsPage"> {
 *       override async initialize() {
 *         this.Session.DialNumbers.OnChanged.subscribeToEvent(this, () => this.redraw());
 *         await super.initialize();
 *       }
 *
 *       override setupPage(onPageChange: boolean) {
 *         if (!super.setupPage(onPageChange)) return false;
 *         $("#contactsScroller > section").render(this.Session.DialNumbers.Items.map(contactRow));
 *         return true;
 *       }
 *     }
 */
export abstract class UIPageBase<Group extends TextGroup = TextGroup> extends UIControllerBase<Group> {
  protected readonly declaration = pageOf(this.ControllerName);
  readonly PageName = this.declaration.name;
  #beginsAtTop = false;

  // Asked at every page change, so that a page may decide by what it shows.

  /** Whether the library may do work meanwhile that keeps the app from answering for a while. */
  get AllowsLongRunningTasks(): boolean {
    return !this.declaration.ofStop;
  }

  get ShowHeader(): boolean {
    return true;
  }

  /** The menu at the foot. */
  get ShowPrimaryButtons(): boolean {
    return this.declaration.menu === true;
  }

  /** The page's own row of buttons, where it has one. */
  get ShowContextHeader(): boolean {
    return true;
  }

  /** The buttons that lead here, marked while the page shows. */
  get $Buttons(): ElementSet {
    return $(this.declaration.buttons);
  }

  get Showing(): boolean {
    return kvoUILib.CurrentPage === this.PageName;
  }

  override async initialize(): Promise<void> {
    kvoUILib.OnBeforePageChange.subscribeToEvent(this, (_, newPage) => {
      if (newPage !== this.PageName) return;
      this.cancelTimer(redrawTimer);
      this.setupPage(true);
    });
    kvoUILib.OnAfterPageChanged.subscribeToEvent(this, (oldPage) => {
      if (oldPage === this.PageName) this.cleanupPage();
    });
    this.Translations.OnLanguageChanged.subscribeToEvent(this, () => this.redraw());
    await super.initialize();
    this.$Buttons.on("vtap", (tap) => this.__OnButtonClick(tap));
  }

  /** Of several pages that name the same button, the one created first gets the tap. */
  __OnButtonClick(tap: Event) {
    kvoUILib.CurrentPage = this.PageName;
    return this.__preventDefault(tap);
  }

  /** What a page does at an event: if it shows, it is drawn anew, once for all that happens in one turn. */
  redraw() {
    if (!this.Showing) return;
    this.rescheduleTimer(redrawTimer, 0, () => {
      if (this.Showing) this.setupPage(false);
    });
  }

  /** Answers whether to draw the page now. With a page change it is not visible yet. */
  setupPage(onPageChange: boolean): boolean {
    void kvoUILib.Device.updateColorThemeDarkOrLight();
    return onPageChange || this.Showing;
  }

  cleanupPage() {}

  /** For content that is new to the driver: he sees its beginning. Otherwise he finds the page where he left it. */
  protected beginAtTop() {
    this.#beginsAtTop = true;
    if (this.Showing) this.takePlace();
  }

  /** To be called when the page has come up: while it is hidden it can't scroll. */
  takePlace() {
    if (!this.#beginsAtTop) return;
    this.#beginsAtTop = false;
    for (const region of $(`#${this.PageName} .scrollRegion`)) region.scrollTop = 0;
  }
}
