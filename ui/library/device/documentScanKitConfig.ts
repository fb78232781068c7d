const wholeScreen = { maxWidthPercent: "100%", maxHeightPercent: "100%" };
const page = {
  ...wholeScreen,
  style: "rect",
  ratioFromSize: { width: 100, height: 180 },
  alignment: "center",
  strokeWidth: 5,
  cornerRadius: 0,
  strokeColor: "00000000",
};
const origin = { x: 0, y: 0 };

/** How the older document scanner looks and works, in its own terms. */
export const documentScanKitConfig = {
  camera: {
    captureResolution: "720",
    pictureResolution: "1080",
    zoomGesture: true,
    zoomRatio: 1.5,
    maxZoomRatio: 3.5,
  },
  flash: { mode: "manual", alignment: "bottom_right" },
  document: {},
  cutout: { ...page, width: 720 },
  viewPlugin: {
    plugin: { id: "DOCUMENT", documentPlugin: {} },
    cutoutConfig: { ...page, offset: origin, cropPadding: origin, cropOffset: origin },
    scanFeedback: {
      style: "rect",
      strokeWidth: 2,
      strokeColor: "0099FF",
      fillColor: "220099FF",
      beepOnResult: true,
      vibrateOnResult: true,
      blinkAnimationOnResult: true,
    },
    cancelOnResult: true,
    delayStartScanTime: 2000,
  },
};
