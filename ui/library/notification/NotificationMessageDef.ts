/*
 * Shows a plain message whose only answer is that it was read, with the OK button as the sole
 * caption it sets.
 */
import { contentOf, okCaptionFor, showScreen } from "./dialogScreen";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";

export interface INotificationOptions extends INotificationOptionsBase {
  onMessageRead?: DialogCallback;
}

/** Tells the driver something. */
export class NotificationMessageDef extends NotificationDef<INotificationOptions, true> {
  messageRead(onMessageRead: DialogCallback): this {
    this.options.onMessageRead = onMessageRead;
    return this;
  }

  /** Having read it. */
  protected override answered(callback: (isRead: true) => void) {
    // Passes `true`, since an undefined answer would look like a cancel to whoever awaits the
    // promise.
    return this.messageRead(() => callback(true));
  }

  override setUp(moreWait: boolean) {
    showScreen({ message: contentOf(this.options), okCaption: okCaptionFor(this.options, moreWait) });
    // No reader: nothing is typed or chosen here.
    return undefined;
  }

  override callbackFor() {
    return this.options.onMessageRead;
  }
}
