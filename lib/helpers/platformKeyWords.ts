/*
 * Asks the device detection one question after another and joins the names of those that hold into
 * a single class string, in the order in which they stand here. The Android version adds a name of
 * its own and, like Firefox, can switch gradients off.
 */
import {
  androidMajorVersion,
  androidMinorVersion,
  isAndroid,
  isChrome,
  isIE,
  isIntermec,
  isIOS,
  isMobile,
  isNativeShell,
  isSurface,
  userAgentHas,
  usingCustomWebRuntime,
} from "./deviceDetection";

/** The style classes by which the style sheet tells devices apart. */
export function getPlatformKeyWords(): string {
  const isFirefox = userAgentHas(/firefox/i);
  const android = isAndroid() ? androidKeyWord() : "";
  const keyWords = {
    large: true,
    surface: isSurface(),
    cn51: isIntermec(),
    [isMobile() ? "mobile" : "desktop"]: true,
    [isNativeShell() ? "nativeShell" : "noNativeShell"]: true,
    android: isAndroid(),
    customWebRuntime: isAndroid() && usingCustomWebRuntime(),
    [android]: android !== "",
    ios: isIOS(),
    ie: isIE(),
    mozilla: isFirefox,
    chrome: isChrome(),
    noGradients: isFirefox || android === "postIceCreamSandWitch",
  };
  return Object.entries(keyWords)
    .flatMap(([keyWord, applies]) => (applies ? [keyWord] : []))
    .join(" ");
}

function androidKeyWord(): string {
  const major = androidMajorVersion();
  // Without a known version the computed entry has an empty name and is dropped.
  if (major === 0) return "";
  if (major < 4) return "oldAndroid";
  return major === 4 && androidMinorVersion() === 0 ? "iceCreamSandWitch" : "postIceCreamSandWitch";
}
