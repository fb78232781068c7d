export interface Camera {
  /**
   * Lets the driver take one new picture and answers with the address of its JPEG file, some cameras with a record
   * of it. The picture is not edited and stays out of the photo album. Rejects with a text, also when the driver
   * cancels.
   */
  takePicture(options: CameraOptions): Promise<string | { readonly url: string }>;
}

export interface CameraOptions {
  /** Of the JPEG, up to 100. */
  readonly quality: number;
  readonly targetWidth: number;
  readonly targetHeight: number;
  /** Degrees to turn the picture by, for each angle at which the device is held. */
  readonly rotationCorrection: Readonly<Record<0 | 90 | 180 | 270, number>>;
  /** Shows the frame that helps to photograph a document. */
  readonly documentOverlay?: boolean;
  /** Written into the picture. */
  readonly position?: { readonly latitude: number; readonly longitude: number };
}
