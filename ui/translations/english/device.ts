/** What the phone does for the app: camera, scanner and navigation. */
export const deviceTexts = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado is active",
    ScanBarcodeCaption: "Scan a barcode",
    AcquireCameraPermissionsCaption: "Missing permissions",
    AcquireCameraPermissionsTitle: "Can not scan barcode due to missing camera permissions.",
    NewScanDocumentHeaderTitle: "The app has a new document scanner",
    NewScanDocumentTitle: "It works a little different than before",
    NewScanDocumentContentAndroid: [
      "1) The document should stand out well against the background.",
      "2) Take a clear picture.",
      "3) Update the selection if necessary.",
      "4) Tap 'OK' when done.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) The document should stand out well against the background.",
      "2) Keep the document still in view.",
      "3) Wait for the rectangle to be detected or press the red button yourself.",
      "4) Adjust the selection to the document yourself.",
      '5) Tap on "Next"',
      '6) Tap on "Done"',
    ].join("\n"),
    NewScanDocumentCancel: "Remind me",
    NewScanDocumentOk: "Understood",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "None of the above",
  },
};
