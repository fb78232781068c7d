/** Finds the sheet of paper in a picture, cuts it out and straightens it. */
export interface DocumentScanner {
  /** Answers with the address of the JPEG file. Rejects with a text, also when the driver cancels. */
  scan(options: DocumentScanOptions): Promise<string>;
}

interface DocumentScanOptions {
  /** Address of the picture to work on. While it is empty, the scanner takes one itself, with the camera. */
  readonly picture: string;
  /** How much of the picture's size the scanner looks at; 1 is all of it. */
  readonly sampleQuality: number;
  /** Of the JPEG, up to 100. */
  readonly quality: number;
  readonly targetWidth: number;
  readonly targetHeight: number;
  /** Of the scanner's own texts, as "nl". */
  readonly language: string;
}

/** The older way to scan documents, which is set up by a description of its screen. */
export interface DocumentScanKit {
  /** Answers with the path of the file. Rejects with a text, "Canceled" when the driver cancels. */
  scan(screen: object): Promise<string>;
}
