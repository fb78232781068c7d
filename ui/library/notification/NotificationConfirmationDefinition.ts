/*
 * Shows a message with two buttons and gives the controller the callback for the confirming one.
 */
import { contentOf, dialogTexts, showScreen } from "./dialogScreen";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";

export interface INotificationConfirmationOptions extends INotificationOptionsBase {
  onConfirmation?: DialogCallback;
}

/** Asks the driver a question with two answers, the safe one on the left. */
export class NotificationConfirmationDefinition extends NotificationDef<
  INotificationConfirmationOptions,
  true
> {
  confirmed(onConfirmation: DialogCallback): this {
    this.options.onConfirmation = onConfirmation;
    return this;
  }

  /**
   * Wraps the callback so that it hears true, and stores it where confirmed() stores its own: the
   * later of the two replaces the earlier.
   */
  protected override answered(callback: (isConfirmed: true) => void) {
    return this.confirmed(() => callback(true));
  }

  override setUp() {
    const { cancelCaption, OKCaption } = this.options;
    const { NoCaption, YesCaption } = dialogTexts();
    showScreen({
      message: contentOf(this.options),
      cancelCaption: cancelCaption || NoCaption,
      okCaption: OKCaption || YesCaption,
    });
    // There is no answer to read from the screen; callbackFor does without one.
    return undefined;
  }

  override callbackFor() {
    return this.options.onConfirmation;
  }
}
