import { LogLevel } from "../../../lib/base/ILogging";
import { KVOError, messageOf } from "../../../lib/base/KVOError";
import { isAndroid } from "../../../lib/helpers/platform";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import type { CameraOptions } from "../../../lib/platform/camera";
import { phone } from "../../../lib/platform/phone";
import { drawPhoto } from "../../helpers/drawPhoto";
import type { DeviceController } from "./DeviceController";

type Photographer = Pick<
  DeviceController,
  "Session" | "debugLogText" | "debugLogObject" | "PlaceSoFar" | "answerFromInFront"
>;

/** Whether a camera or scanner failed only because the driver thought better of it; each says so in its own words. */
export const isCancel = (failure: unknown) => /cancel|abort|no image selected/i.test(messageOf(failure));

/** How large and how good the company wants its pictures. */
export function pictureFormat({ PhotoQuality, PhotoTargetWidth, PhotoTargetHeight }: EoCompanySettings) {
  const usualQuality = isAndroid() ? 25 : 49;
  return {
    quality: PhotoQuality > 0 ? Math.min(PhotoQuality, 95) : usualQuality,
    targetWidth: PhotoTargetWidth > 0 ? PhotoTargetWidth : 1600,
    targetHeight: PhotoTargetHeight > 0 ? PhotoTargetHeight : 1600,
  };
}

/** A chosen photo as the company wants it. What can't be drawn, or is small already, stays as it is. */
export async function fitPhoto(photo: File, settings: EoCompanySettings): Promise<Blob> {
  const { quality, targetWidth, targetHeight } = pictureFormat(settings);
  try {
    const drawn = await drawPhoto(photo, targetWidth, targetHeight);
    const fitting = await new Promise<Blob | null>((resolve) =>
      drawn.toBlob(resolve, "image/jpeg", quality / 100),
    );
    return fitting && fitting.size < photo.size ? fitting : photo;
  } catch {
    return photo;
  }
}

/** The address of the picture that the driver takes. A cancel is an expected failure. */
export async function invokeCamera(
  device: Photographer,
  overrides: Partial<CameraOptions> = {},
): Promise<string> {
  const camera = phone("camera");
  if (!camera) throw new KVOError("There is no camera");
  const options = { ...usualOptions(device), ...overrides, ...whereItIs(device) };
  device.debugLogText("UserActions", LogLevel.Normal, "User taking picture ==>");
  device.debugLogObject("UserActions", LogLevel.Normal, options);
  try {
    const answer = await device.answerFromInFront(camera.takePicture(options));
    return typeof answer === "string" ? answer : answer.url;
  } catch (error) {
    const reason = (error && messageOf(error)) || "unknown error";
    if (isCancel(reason)) {
      device.debugLogText("UserActions", LogLevel.Exceptions, `Camera error: ${reason}`);
      throw new KVOError("cancelled", true);
    }
    const settings = JSON.stringify(options);
    throw new KVOError(`Error occurred while taking picture, msg: ${reason}, settings:${settings}`);
  }
}

function usualOptions({ Session }: Photographer): CameraOptions {
  const flags = Session.FeatureFlags;
  return {
    ...pictureFormat(Session.CompanySettings.Item),
    rotationCorrection: {
      0: flags.rotationCorrectionDegrees0 ?? 0,
      90: flags.rotationCorrectionDegrees90 ?? 0,
      180: flags.rotationCorrectionDegrees180 ?? 0,
      270: flags.rotationCorrectionDegrees270 ?? 0,
    },
  };
}

function whereItIs({ PlaceSoFar }: Photographer): Pick<CameraOptions, "position"> {
  if (!PlaceSoFar) return {};
  const { latitude, longitude } = PlaceSoFar;
  return { position: { latitude, longitude } };
}
