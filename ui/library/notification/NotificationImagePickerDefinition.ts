import { offerPicture } from "../notBuiltYet";
import { cancelCaptionFor, okCaptionFor, showScreen } from "./dialogScreen";
import { type DialogCallback, type INotificationOptionsBase, NotificationDef } from "./NotificationDef";

export interface INotificationImagePickerOptions extends INotificationOptionsBase {
  /** Called with the name under which the picture reaches the server. */
  onSuccess?: DialogCallback<[fileName?: string]>;
}

/** Asks the driver for a picture. */
export class NotificationImagePickerDefinition extends NotificationDef<
  INotificationImagePickerOptions,
  string
> {
  success(onSuccess: DialogCallback<[fileName?: string]>): this {
    this.options.onSuccess = onSuccess;
    return this;
  }

  protected override answered(callback: (fileName?: string) => void) {
    return this.success(callback);
  }

  override setUp(moreWait: boolean) {
    showScreen({
      hasPicture: true,
      canClose: this.options.canClose,
      cancelCaption: cancelCaptionFor(this.options),
      okCaption: okCaptionFor(this.options, moreWait),
      needsAnswer: true,
    });
    return offerPicture();
  }

  override callbackFor(fileName?: string) {
    const { onSuccess } = this.options;
    return () => onSuccess?.(fileName);
  }
}
