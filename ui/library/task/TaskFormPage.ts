/*
 * Draws what the driver fills in at a stop and stores it while he types. Drawing a page remembers
 * the stop it was drawn for; from then on input events bubble from the text fields to one listener
 * on the container, which writes the value into that stop's completion and persists the changed
 * tasks in the background. A later drawing reads the values back from the same storage, so the
 * fields hold no state of their own. Enter is handled on the container too and moves the focus
 * along the list of fields. A simple task gets only its planned period, without fields.
 */
import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { isoDateIsValid, isoDateToUnixTimestamp } from "../../../lib/helpers/dates";
import type { FormField } from "../../../lib/library/tasks/records/EoTaskCompletion";
import type { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { UITaskPageBase } from "../../base/UITaskPageBase";
import { $ } from "../../helpers/elements";
import { fillText } from "../../helpers/fillText";
import { generateTaskIconHtml } from "../../helpers/htmlGenerator";
import { onKeyBoardEnterInput } from "../../helpers/uihelpers";
import { kvoUILib } from "../../kvoUILib";
import { addressHtml } from "./addressHtml";
import { plannedPeriodHtml } from "./plannedPeriodHtml";
import { moneyButton, taskContentHtml } from "./TaskInfoHtml";

/** What the driver can write, in the order in which Enter leads through it. */
const fields = {
  taskFormName: "Name",
  taskFormReferenceOur: "ReferenceOur",
  taskFormComment: "Comment",
} as const satisfies Record<string, FormField>;
/**
 * The text areas carry these keys as their element ids, so the id of an event's target leads
 * straight to the completion field to fill. Whoever renames a key has to keep the ids in the
 * templates in step, and the compiler checks those through this type.
 */
type FieldId = keyof typeof fields;

/** The proof of what was picked up or delivered, as the driver fills it in. */
export class TaskFormPage extends UITaskPageBase<"TaskFormPage"> {
  /** The stop for which the form shows, as it was then. */
  #stop: EoConsolidatedTask | null = null;

  override async initialize(): Promise<void> {
    // The first setting decides whether the reference field is drawn at all, the other two bear on
    // the button that leads to the goods.
    this.whenSettingsChange(["DontEditReferenceOur", "GoodEditingEnabled", "GoodEditingEnabledMode"], () =>
      this.redraw(),
    );
    // The listener sits on the container, which outlives the drawings, so it is attached once here
    // and not again for the fields of a new stop.
    const $form = $("#taskFormContent").on("input", ({ target }) =>
      this.#take(target as HTMLTextAreaElement),
    );
    onKeyBoardEnterInput($form, true, ({ target }) => goOnFrom(target as HTMLElement));
    await super.initialize();
  }

  /**
   * With onPageChange false the form is only drawn again and the focus stays where it is;
   * otherwise a driver in the middle of a remark would be thrown back to the name.
   */
  override setupPage(onPageChange: boolean): boolean {
    if (!super.setupPage(onPageChange)) return false;
    this.createTaskForm();
    // A field takes the focus only once its page shows.
    if (onPageChange) this.rescheduleTimerInSession("focusName", 150, () => writeIn("taskFormName"));
    return true;
  }

  /**
   * The container is emptied through lit-html, which keeps its own record of what it rendered
   * there; removing the elements in another way would upset the next rendering.
   */
  override cleanupPage() {
    $("#taskFormContent").render(nothing);
  }

  createTaskForm() {
    const stop = this.Task();
    if (!stop) return;
    // Set together with the drawing, so that what is typed goes to the stop whose fields are on
    // the screen and not to one that has become current since.
    this.#stop = stop;
    $("#taskFormContent").render(
      stop.isSimpleTask()
        ? plannedPeriodHtml(stop)
        : [this.#overview(stop), this.#form(stop), taskContentHtml(stop, this.Translations)],
    );
  }

  /** Each letter is kept as it is typed, by the stop for which it was typed, whatever the office does to the list. */
  #take({ id, value }: HTMLTextAreaElement) {
    const stop = this.#stop && this.Session.ConsolidatedTasks.successorOf(this.#stop);
    const field = fields[id as FieldId];
    // Input for a stop that is not started is dropped, and a value equal to the stored one causes
    // no write.
    if (!stop?.IsStarted || stop.Storage.Completion[field] === value) return;
    // A stop may join several tasks; fillIn answers those it changed, and these are persisted
    // while the driver types on.
    const changed = stop.fillIn(field, value);
    this.inBackground(Promise.all(changed.map((task) => task.persist())), "storing the form of a stop");
  }

  #form(stop: EoConsolidatedTask) {
    const { NameTitle, OurReferenceTitle, RemarksTitle } = this.Txt;
    const { DontEditReferenceOur } = this.Session.CompanySettings.Item;
    return html`
      <div class="section taskFormFields">
        ${this.#field(stop, "taskFormName", NameTitle)}
        ${DontEditReferenceOur ? nothing : this.#field(stop, "taskFormReferenceOur", OurReferenceTitle)}
        ${this.#field(stop, "taskFormComment", RemarksTitle)}
        ${this.#rememberedEnd(stop)}
      </div>`;
  }

  /**
   * The live directive compares with what the field holds now, not with what was last rendered.
   * Say "" was drawn, the driver typed "Jan" and the stored value is "" again: without it lit-html
   * would see "" twice and leave "Jan" standing.
   */
  #field({ Storage }: EoConsolidatedTask, id: FieldId, caption: string) {
    return html`
      <label class="field">
        <span>${caption}:</span>
        <textarea
          id=${id}
          name=${id}
          rows="1"
          autocomplete="off"
          autocorrect="off"
          spellcheck="false"
          placeholder=${this.Txt.EmptyInputPlaceHolder}
          .value=${live(Storage.Completion[fields[id]])}
        ></textarea>
      </label>`;
  }

  /** The driver finishes the stop once more, and will be asked which end counts. */
  #rememberedEnd({ FirstTask, Storage }: EoConsolidatedTask) {
    // An end shows only if it is valid and later than the start: with a start at 10:00, an end at
    // 10:00 gives nothing and one at 10:05 gives the line.
    const { DateTimeEnd } = Storage.Completion;
    const start = isoDateToUnixTimestamp(FirstTask.Details.Completion.DateTimeBegin);
    if (!isoDateIsValid(DateTimeEnd) || isoDateToUnixTimestamp(DateTimeEnd) <= start) return nothing;
    const text = fillText(this.Txt.RememberedEndTime, [this.Translations.formatDate(DateTimeEnd)]);
    return html`<p class="taskInfoHeader quiet">${text}</p>`;
  }

  /**
   * Address and start time come from the first task, but the money button looks at all tasks of
   * the stop, so cash on the second order brings it up as well.
   */
  #overview(stop: EoConsolidatedTask) {
    const { Address, Completion } = stop.FirstTask.Details;
    return html`
      <div class="addressSection section list">
        <div class="row">
          ${generateTaskIconHtml(stop)}
          <div class="grow">
            ${addressHtml(Address)}
            <p class="taskInfoHeader quiet">${this.Txt.StartTimeTitle} ${this.Translations.formatDate(Completion.DateTimeBegin)}</p>
          </div>
          ${moneyButton(stop.Tasks)}
        </div>
        <div class="row">
          <div class="grow">${this.#goods(stop)}</div>
          ${kvoUILib.Task.canEditGoods ? this.#editButton() : nothing}
        </div>
      </div>`;
  }

  /**
   * The texts of the editing page name a good without packing, so that it is called the same on
   * both pages.
   */
  #goods({ ColliSummary }: EoConsolidatedTask) {
    if (!ColliSummary.length) return html`<p class="taskInfoNoColli">${this.Txt.NoColliMessage}</p>`;
    const { UnamedPackageTitle } = this.TxtAll.controllers.ColliEditingPage;
    return html`
      <ul class="colliSum">
        ${ColliSummary.map(
          ({ Packing, Parts }) => html`
            <li><b class="colliSumParts">${Parts}</b> × <span class="colliSumPacking">${Packing || UnamedPackageTitle}</span></li>`,
        )}
      </ul>`;
  }

  #editButton() {
    return html`
      <button
        type="button"
        class="btnColliEdit tapbutton icon-button ring"
        aria-label=${this.TxtAll.controllers.ColliEditingPage.ColliEditingSectionTitle}
        @vtap=${() => {
          kvoUILib.CurrentPage = "colloEditing";
        }}
      ><i class="fas fa-pen-to-square"></i></button>`;
  }
}

function writeIn(id: string | undefined) {
  // No id, as after the last field, gives an empty list, and the function ends without touching
  // the focus.
  const [field] = id ? $(`#${id}`).all : [];
  if (!(field instanceof HTMLTextAreaElement)) return;
  // The browser's own scrolling is held back here because the last step does it with the smallest
  // movement. The text is then selected, so typing replaces it.
  field.focus({ preventScroll: true });
  field.select();
  // By itself the browser shows no more of it than its line.
  field.scrollIntoView({ block: "nearest" });
}

/** Answers whether Enter does what it always does: in a field it only leads on. */
function goOnFrom({ id }: HTMLElement): boolean {
  // Object.keys gives these keys in the order in which they are written above, so that order is
  // the path of Enter. From taskFormName, index 0, it leads to index 1; from taskFormComment,
  // index 2, the next id is undefined and the focus stays.
  const ids = Object.keys(fields);
  const index = ids.indexOf(id);
  if (index >= 0) writeIn(ids[index + 1]);
  return index < 0;
}
