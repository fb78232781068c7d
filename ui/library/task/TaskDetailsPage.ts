/*
 * Draws the current stop into `#taskInfoContent` and its icon into `.stopSign`. Once the base
 * class agrees to set up the page, `setupTaskInfo` puts either the planned period or the address
 * with its ways there on top, and the content of the tasks below. Taps on the rows aren't handled
 * here but handed to the shell or the task controller through `kvoUILib`.
 */
import { html, nothing } from "lit-html";
import { callAddress } from "../../../lib/helpers/phoneNumbers";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { UITaskPageBase } from "../../base/UITaskPageBase";
import { $ } from "../../helpers/elements";
import { generateTaskIconHtml } from "../../helpers/htmlGenerator";
import { kvoUILib } from "../../kvoUILib";
import { addressHtml } from "./addressHtml";
import { plannedPeriodHtml } from "./plannedPeriodHtml";
import { taskContentHtml } from "./TaskInfoHtml";

/** Where the stop is and what is to be done there: the first that a driver sees of it. */
export class TaskDetailsPage extends UITaskPageBase<"TaskDetailsPage"> {
  /**
   * Does nothing when the details already show. Otherwise the controller keeps the present page in
   * the way back only if the driver is on his started stop.
   */
  override __OnButtonClick(tap: Event) {
    kvoUILib.Task.gotoPageWithoutHistoryIfTaskNotStarted("taskDetails");
    return this.__preventDefault(tap);
  }

  /**
   * False from the base class means that nothing may be drawn; it is passed on so that callers can
   * tell.
   */
  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.setupTaskInfo();
    return true;
  }

  override cleanupPage() {
    $("#taskInfoContent").render(nothing);
  }

  /**
   * Can be called again to redraw. Without a stop it returns early and leaves the earlier content
   * standing.
   */
  setupTaskInfo() {
    const stop = this.Task();
    if (!stop) return;
    $(".stopSign").render(generateTaskIconHtml(stop));
    $("#taskInfoContent").render([
      stop.isSimpleTask() ? plannedPeriodHtml(stop) : this.#whereabouts(stop),
      taskContentHtml(stop, this.Translations),
    ]);
  }

  /**
   * The address of the first task stands for the whole stop, however many tasks it has.
   */
  #whereabouts(stop: EoConsolidatedTask) {
    return html`
      <div class="addressSection section list">
        <div class="row">
          ${generateTaskIconHtml(stop)}
          <div class="grow">${addressHtml(stop.FirstTask.Details.Address)}</div>
        </div>
        ${this.#waysThere(stop)}
      </div>`;
  }

  /**
   * Each entry is `nothing` when its value is missing, so a bare address adds no rows.
   */
  #waysThere({ FirstTask }: EoConsolidatedTask) {
    const { Derado, NavigationGpsLocation, Phone } = FirstTask.Details.Address;
    return [
      renderStartNavigationToGpsLocation(NavigationGpsLocation, this.Txt.NavigateToGpsLocation),
      renderPhoneNo(Phone, "fa-phone"),
      renderPhoneNo(Derado, "fa-mobile-screen"),
    ];
  }
}

function renderPhoneNo(number: string, icon: string) {
  // A number of blanks only, such as " ", counts as none.
  if (isNullEmptyOrWhiteSpace(number)) return nothing;
  // The link gets the dialable form while the driver reads the number as entered: "+31 00 000"
  // leads to "tel:+3100000".
  const target = callAddress(number);
  // The shell opens it: the link itself would lead the web view away from the app.
  return html`
    <a
      class="taskInfoTelephone row tapbutton"
      href=${target}
      @click=${(click: Event) => click.preventDefault()}
      @vtap=${() => kvoUILib.openExternalUrl(target)}
    ><i class="fas ${icon}"></i><span class="menuItemTitle grow">${number}</span></a>`;
}

/**
 * The location given here only decides whether the button shows and what it says. On a tap the
 * controller reads the address of the current stop anew, so the two agree only while this page
 * shows that stop.
 */
function renderStartNavigationToGpsLocation(location: string, caption: string) {
  if (!location) return nothing;
  return html`
    <button
      type="button"
      class="planRouteToGpsLocation btnPlanRouteToGpsLocation row tapbutton"
      @vtap=${() => kvoUILib.Task.startNavigationToGpsLocation()}
    >
      <i class="fas fa-route"></i>
      <span class="grow"><span class="menuItemTitle">${caption}</span><span class="menuItemDescription">(${shortened(location)})</span></span>
    </button>`;
}

/** Four decimals name a place to some ten metres. */
export const shortened = (location: string) =>
  location
    .split(",")
    .map((degrees) => degrees.replace(/(\.\d{4})\d+/, "$1"))
    .join(", ");
