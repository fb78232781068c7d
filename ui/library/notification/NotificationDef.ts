import type { TemplateResult } from "lit-html";
import { EndedError } from "../../../lib/base/KVOError";
import type { Barcode } from "../../../lib/library/traces/Barcode";
import type { NotificationController } from "./NotificationController";

/** What a caller may ask of any dialog. */
export interface INotificationOptionsBase {
  /** Says in small letters above the title what the dialog belongs to. */
  headerTitle?: string;
  /** Plain text, like all texts here; a line feed begins a new line. */
  title?: string;
  /** A template gives a part of the text a look of its own. */
  content?: string | TemplateResult;
  /** `content` is markup, of which only formatting is kept. */
  isHtmlContent?: boolean;
  canCancel?: boolean;
  /** Offers the close cross: an answer without a value. */
  canClose?: boolean;
  cancelCaption?: string;
  OKCaption?: string;
  /** Waits until every other request has been answered. */
  LowestPriority?: boolean;
  /** The question of a questionnaire to which a picture belongs, what set the questionnaire off, and on which ride. */
  QuestionnaireKey?: string;
  QuestionnaireHook?: readonly unknown[];
  RideId?: number;
  /** The answers so far, where the picture waits with them until it is certain that they count. */
  WaitsWith?: readonly unknown[];
  onCancel?: DialogCallback;
}

/** Exactly `true` as an answer drops all waiting dialogs; the promise of an `async` callback doesn't. */
export type DialogCallback<Answer extends unknown[] = []> = (...answer: Answer) => unknown;

/** Reads what the driver has chosen or typed so far. */
export type AnswerReader = () => unknown;

/**
 * A dialog that somebody asked for, from the request until the driver's answer. The caller chains his callbacks on
 * it, and may change its `options` or take it back as long as it waits or shows.
 */
export abstract class NotificationDef<
  Options extends INotificationOptionsBase = INotificationOptionsBase,
  Answer = unknown,
> {
  readonly options: Options;
  /** Whether the caller hears the answer before the next dialog is chosen, so that he can ask on. */
  readonly answersAtOnce: boolean = false;
  #tellDropped: (() => void) | undefined;

  constructor(
    request: Options,
    protected readonly dialogs: NotificationController,
  ) {
    this.options = watched({ ...request }, () => this.update());
  }

  cancelled(onCancel: DialogCallback): this {
    this.options.onCancel = onCancel;
    return this;
  }

  /**
   * The answer, in place of callbacks; nothing when the driver cancelled. Rejects with an `EndedError` when nobody will
   * answer: the request was taken back or, as at a logoff, dropped.
   */
  answer(): Promise<Answer | undefined> {
    return new Promise((resolve, reject) => {
      this.answered(resolve).cancelled(() => resolve(undefined));
      this.#tellDropped = () => reject(new EndedError("The dialog"));
    });
  }

  protected abstract answered(callback: (answer?: Answer) => void): this;

  /** Called when the request leaves the dialogs without an answer. */
  drop() {
    this.#tellDropped?.();
  }

  /** Shows the options as they are now; what the driver has typed is gone, what he has chosen from a list stays. */
  update(): this {
    this.dialogs.onDefinitionChanged(this);
    return this;
  }

  /** Takes the request back. No callback runs. */
  cancel(): this {
    this.dialogs.onDefinitionCallerCancel(this);
    return this;
  }

  /** Whether the driver has yet to answer. It ends without a callback when all dialogs are dropped, as at a logoff. */
  get isOpen(): boolean {
    return this.dialogs.isOpen(this);
  }

  /** A cancel only informs: being `async` it never answers `true`. */
  readonly tellCancelled = async () => {
    await this.options.onCancel?.();
  };

  /** Fills the dialog, which is on the screen by then. */
  abstract setUp(moreWait: boolean): AnswerReader | undefined;

  /** Answers whether the dialog waits for what the driver scans. */
  takeRead(_barcode: Barcode): boolean {
    return false;
  }

  /** Whom to tell the answer. There is none when the driver closed the dialog with its cross. */
  abstract callbackFor(answer: unknown): DialogCallback | undefined;
}

const unseen = /^(on[A-Z]\w+|defaultValue|LowestPriority|Questionnaire\w+)$/;

/** Calls back when an option is set that shows on the screen. */
function watched<Options extends object>(options: Options, onChange: () => void): Options {
  return new Proxy(options, {
    set(target, name, value) {
      Reflect.set(target, name, value);
      if (!unseen.test(String(name))) onChange();
      return true;
    },
  });
}
