/** A scanner that uses the phone's camera. Of the two kinds a phone may have, this is the one to prefer. */
export interface BarcodeLineScanner {
  /** Answers with the scanned text. Rejects in every other case, also when the driver cancels. */
  scan(options: { readonly flash: boolean; readonly aimingLine: boolean }): Promise<string>;
}

export interface BarcodeViewScanner {
  scan(options: BarcodeViewOptions): Promise<{ readonly cancelled: boolean; readonly text: string }>;
}

interface BarcodeViewOptions {
  readonly preferFrontCamera: boolean;
  readonly showFlipCameraButton: boolean;
  readonly showTorchButton: boolean;
  readonly torchOn: boolean;
  readonly saveHistory: boolean;
  readonly resultDisplayDuration: number;
  readonly disableAnimations: boolean;
  readonly disableSuccessBeep: boolean;
}

/** The scanner that is built into some devices and reads whenever the driver presses its key. */
export interface BuiltInReaderService {
  /** Rejects where the device has none. */
  open(): Promise<BuiltInReader>;
}

export interface BuiltInReader {
  configure(family: string, key: string, option: string, value: string): Promise<void>;
  /** Calls back with the text of each read. The result ends the subscription. */
  onBarcode(callback: (text: string) => void): () => void;
  switchOff(): Promise<void>;
}
