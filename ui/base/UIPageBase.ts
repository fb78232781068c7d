import type { SessionController } from "../../lib/library/session/SessionController";
import { $, type ElementSet } from "../helpers/elements";
import { kvoUILib } from "../kvoUILib";
import type { PageName } from "../pages";
import { type TextGroup, UIControllerBase } from "./UIControllerBase";

/**
 * The base of every page: it prepares itself when it is to be shown and cleans up when it was left. Which pages there
 * are stands in `ui/pages.ts`.
 *
 *     export class ContactsPage extends UIPageBase<"ContactsPage"> {
 *       constructor(session: SessionController) {
 *         super("contacts", true, true, true, false, ".btnContacts", session);
 *       }
 *
 *       override async initialize() {
 *         this.Session.DialNumbers.OnChanged.subscribeToEvent(this, () => this.setupPage(false));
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
  readonly #allowsLongRunningTasks: boolean;
  readonly #showHeader: boolean;
  readonly #showPrimaryButtons: boolean;
  readonly #showContextHeader: boolean;

  constructor(
    readonly PageName: PageName,
    allowsLongRunningTasks: boolean,
    showHeader: boolean,
    showPrimaryButtons: boolean,
    showContextHeader: boolean,
    private readonly buttonsSelector: string,
    session: SessionController,
  ) {
    super(session);
    this.#allowsLongRunningTasks = allowsLongRunningTasks;
    this.#showHeader = showHeader;
    this.#showPrimaryButtons = showPrimaryButtons;
    this.#showContextHeader = showContextHeader;
  }

  // Asked at every page change, so that a page may decide by what it shows.

  /** Whether the library may do work meanwhile that keeps the app from answering for a while. */
  get AllowsLongRunningTasks(): boolean {
    return this.#allowsLongRunningTasks;
  }

  get ShowHeader(): boolean {
    return this.#showHeader;
  }

  get ShowPrimaryButtons(): boolean {
    return this.#showPrimaryButtons;
  }

  get ShowContextHeader(): boolean {
    return this.#showContextHeader;
  }

  /** The buttons that lead here, marked while the page shows. */
  get $Buttons(): ElementSet {
    return $(this.buttonsSelector);
  }

  get Showing(): boolean {
    return kvoUILib.CurrentPage === this.PageName;
  }

  override async initialize(): Promise<void> {
    kvoUILib.OnBeforePageChange.subscribeToEvent(this, (_, newPage) => {
      if (newPage === this.PageName) this.setupPage(true);
    });
    kvoUILib.OnAfterPageChanged.subscribeToEvent(this, (oldPage) => {
      if (oldPage === this.PageName) this.cleanupPage();
    });
    this.Translations.OnLanguageChanged.subscribeToEvent(this, () => {
      if (this.Showing) this.setupPage(false);
    });
    await super.initialize();
    this.$Buttons.on("vtap", (tap) => this.__OnButtonClick(tap));
  }

  /** Of several pages that name the same button, the one created first gets the tap. */
  __OnButtonClick(tap: Event) {
    kvoUILib.CurrentPage = this.PageName;
    return this.__preventDefault(tap);
  }

  /** Answers whether to draw the page now. With a page change it is not visible yet. */
  setupPage(onPageChange: boolean): boolean {
    void kvoUILib.Device.updateColorThemeDarkOrLight();
    return onPageChange || this.Showing;
  }

  cleanupPage() {}
}
