import { html } from "lit-html";
import { sameContent } from "../../../lib/helpers/sameContent";
import { $ } from "../../helpers/elements";
import { cancelCaptionFor, okCaptionFor, setOkButton, showScreen } from "./dialogScreen";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";

type PropertyOf<Item> = keyof Item & string;

export interface INotificationSelectListOptions<Item extends object> extends INotificationOptionsBase {
  /** A class for the list's content, by which the style sheet and the caller find it. */
  containerCssId?: string;
  /** One row each. */
  collection: readonly Item[];
  /** One cell each. After "class:" stands the property that holds the classes of an icon. */
  columnPropertyNames: readonly (PropertyOf<Item> | `class:${PropertyOf<Item>}`)[];
  /** The row that is chosen in advance. */
  chosen?: Item;
  onSelect?: DialogCallback<[chosen?: Item]>;
  onLongPress?: DialogCallback<[item: Item, row: HTMLElement]>;
}

/**
 * Lets the driver choose from a list. A row is an "entryRow" with its number in "data-rowentry". One of class
 * "alternative" can't be chosen.
 */
export class NotificationSelectListDefinition<Item extends object = object> extends NotificationDef<
  INotificationSelectListOptions<Item>,
  Item
> {
  override readonly answersAtOnce = true;
  #chosen = this.options.chosen;

  selected(onSelect: DialogCallback<[chosen?: Item]>): this {
    this.options.onSelect = onSelect;
    return this;
  }

  /** Calls back when a finger has rested on a row for two seconds. */
  longPressed(onLongPress: DialogCallback<[item: Item, row: HTMLElement]>): this {
    this.options.onLongPress = onLongPress;
    return this;
  }

  protected override answered(callback: (chosen?: Item) => void) {
    return this.selected(callback);
  }

  override setUp(moreWait: boolean) {
    const { collection, containerCssId, canClose } = this.options;
    // A renewed list has items of its own: what the driver chose is one of them as long as it is offered.
    const before = this.#chosen;
    this.#chosen = before && collection.find((item) => sameContent(item, before));
    showScreen({
      rows: collection.map((item, i) => this.#row(item, i)),
      canClose,
      cancelCaption: cancelCaptionFor(this.options),
      okCaption: okCaptionFor(this.options, moreWait),
      needsAnswer: !this.#chosen,
    });
    $("#selectlistViewContent").setClasses(containerCssId ?? "");
    for (const row of $(".entryRow.ui-btn-active")) bringIntoView(row);
    return () => this.#chosen;
  }

  override callbackFor(chosen?: Item) {
    const { onSelect } = this.options;
    return () => onSelect?.(chosen);
  }

  #row(item: Item, index: number) {
    const isChosen = item === this.#chosen;
    return html`
      <label
        class="tapbutton entryRow ${isChosen ? "ui-btn-active" : ""}"
        data-rowentry=${index}
        @change=${(change: Event) => this.#choose(item, change.target as HTMLInputElement)}
        @press=${(press: Event) => this.#hold(item, press.currentTarget as HTMLElement)}
      >
        <input type="radio" name="selectlistEntry" .checked=${isChosen} />
        ${this.options.columnPropertyNames.map((name, column) => cell(item, name, column))}
      </label>
    `;
  }

  #choose(item: Item, mark: HTMLInputElement) {
    const row = rowOf(mark);
    if (!canBeChosen(row)) {
      mark.checked = false;
      return;
    }
    this.#chosen = item;
    for (const other of $(".entryRow")) other.classList.toggle("ui-btn-active", other === row);
    bringIntoView(row);
    setOkButton(true);
  }

  #hold(item: Item, row: HTMLElement) {
    if (!canBeChosen(row)) return;
    row.click();
    this.options.onLongPress?.(item, row);
    if (canBeChosen(row)) return;
    // The caller has just taken it out.
    this.#chosen = undefined;
    setOkButton(false);
  }
}

/** Not every browser does that with what is clicked, and none with what is chosen in advance. */
const bringIntoView = (row: HTMLElement) => row.scrollIntoView({ block: "nearest" });

const rowOf = (mark: HTMLElement) => mark.closest(".entryRow") as HTMLElement;
const canBeChosen = (row: HTMLElement) => !row.classList.contains("alternative");

function cell(item: object, name: string, column: number) {
  const value = (property: string) => String(Reflect.get(item, property) ?? "");
  return name.startsWith("class:")
    ? html`<span class="h2 img" data-column=${column}><i class=${value(name.slice(6))}></i></span>`
    : html`<span class="h2" data-column=${column}>${value(name)}</span>`;
}
