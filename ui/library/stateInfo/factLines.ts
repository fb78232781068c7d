/** The lines in which the state page writes what the app knows of the phone, the vehicle and the driver's hours. */
import type { KVOPosition } from "../../../lib/base/KVOPosition";
import { kmPerHour } from "../../../lib/helpers/geo";
import { IOSVersion, isIOS } from "../../../lib/helpers/platform";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import type { IActivityInfo } from "../../../lib/library/activityEngine/HasActivityEngine";
import { noActivity } from "../../../lib/library/activityEngine/Period";
import type { HasLocation } from "../../../lib/library/location/HasLocation";
import { phone } from "../../../lib/platform/phone";
import { uiTxt } from "../../base/Translations";
import { fillText } from "../../helpers/fillText";

/**
 * Kept to the members used here, so that a caller can pass a plain object with just those. Within
 * this module the name hides the browser's own `Location`.
 */
type Location = Pick<HasLocation["Location"], "DrivingDumb" | "DrivingSmartState" | "LastPosition" | "State">;

const fastest = 999;

/** In km/h, as long as positions come in. */
export function speedOf({ State, LastPosition }: Pick<Location, "State" | "LastPosition">): string {
  // After a timeout the last position still holds its old speed, which would otherwise stay on
  // show. With no position the speed is undefined and comes out as 0.
  const metresPerSecond = State === "TIMEOUT" ? 0 : LastPosition?.speed;
  // 30 m/s gives "108"; 300 m/s gives 1080 and so "999", which keeps the text within three digits.
  return String(Math.min(kmPerHour(metresPerSecond), fastest));
}

export function coordinatesOf(position: Pick<KVOPosition, "latitude" | "longitude"> | null): string {
  if (!position) return "0.000000, 0.000000";
  // Rounds to seven decimals; `Number` then drops the closing zeros. 5.123456789 becomes
  // 5.1234568, and 52.1 stays 52.1 instead of 52.1000000.
  return [position.latitude, position.longitude].map((degrees) => Number(degrees.toFixed(7))).join(", ");
}

export function activityLines(
  info: IActivityInfo,
  { DrivingDumb, DrivingSmartState }: Pick<Location, "DrivingDumb" | "DrivingSmartState">,
  nameOf: (activityId: number) => string,
): string[] {
  const { StateInfoPage: texts } = uiTxt.Current.controllers;
  // Chooses the caption only. The values for the previous activity are filled in either way, so
  // `nameOf` is called with `noActivity` too and must accept it.
  const hasPrevious = info.PrevActivityId !== noActivity;
  const driving = (isDriving: boolean) =>
    isDriving ? texts.ActivityInfoLabelDriving : texts.ActivityInfoLabelStopped;
  const chosen = (isExplicit: boolean) =>
    isExplicit ? texts.ActivityInfoLabelExplicit : texts.ActivityInfoLabelNonExplicit;
  // A moment of 0 or less means that none is known.
  const time = (moment: number) =>
    moment > 0 ? uiTxt.formatDate(moment) : texts.ActivityInfoLabelNoTimestamp;
  const filled = fillText(hasPrevious ? texts.ActivityInfoDoubleCaption : texts.ActivityInfoSingleCaption, {
    drivingStateDumb: driving(DrivingDumb),
    drivingStateSmart:
      DrivingSmartState === "UNDETERMINED"
        ? texts.ActivityInfoLabelUndetermined
        : driving(DrivingSmartState === "DRIVING"),
    currentActivityName: nameOf(info.CurrentActivityId),
    currentExplicit: chosen(info.CurrentExplicit),
    currentTimestamp: time(info.CurrentMoment),
    previousActivityName: nameOf(info.PrevActivityId),
    previousExplicit: chosen(info.PrevExplicit),
    previousTimestamp: time(info.PrevMoment),
  });
  // Split after filling: the semicolons in the caption decide where a new line starts.
  return piecesOf(filled, ";");
}

export function platformLines(): string[] {
  const { userAgent } = navigator;
  if (isNullEmptyOrWhiteSpace(userAgent)) return [];
  // The JSON is cut at its commas, so {"a":1,"b":2} shows as the lines {"a":1 and "b":2}.
  const facts = JSON.stringify(phone("device") ?? "");
  return [
    userAgent,
    ...(isIOS() ? [`[iOS v${IOSVersion()}]`] : []),
    document.body.className,
    ...(phone("device") ? piecesOf(facts, ",") : []),
  ];
}

/**
 * The size is in CSS pixels; times the ratio it gives device pixels, so 390 wide at 3x is 1170.
 */
export const windowSize = () => `${innerWidth} x ${innerHeight} (${devicePixelRatio}x)`;

/**
 * Without the tag the empty text still gives one piece, and so one empty line.
 */
export const viewportLines = () =>
  piecesOf(document.querySelector<HTMLMetaElement>("#vp")?.content ?? "", ",");

const piecesOf = (text: string, separator: string) => text.split(separator).map((piece) => piece.trim());
