/*
 * Supplies the Dutch texts about background mode, the camera, the document scanner and the choice
 * of a navigation app. The scanner is explained separately for Android and iOS, and each
 * explanation is a single string with a line break between its steps.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * The words in quotes inside the steps name buttons that the driver has to find on his screen, so
 * they cannot be reworded as freely as the rest. Steps that contain double quotes stand in single
 * quotes to avoid escaping.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado is actief",
    ScanBarcodeCaption: "Scan een barcode",
    AcquireCameraPermissionsCaption: "Geen toestemming",
    AcquireCameraPermissionsTitle: "Scannen lukt niet: de app mag de camera niet gebruiken.",
    NewScanDocumentHeaderTitle: "De app heeft een nieuwe documentscanner",
    NewScanDocumentTitle: "Deze werkt iets anders dan je gewend bent",
    NewScanDocumentContentAndroid: [
      "1) Het document moet goed afsteken tegen de achtergrond.",
      "2) Maak een duidelijke foto. ",
      "3) Werk de uitsnede eventueel bij.",
      "4) Tap 'OK' als het goed is.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Het document moet goed afsteken tegen de achtergrond.",
      "2) Houdt het document stil in beeld.",
      "3) Wacht tot de rechthoek wordt gedetecteerd of druk zelf op de rode knop.",
      "4) Pas zelf de uitsnede aan op het document.",
      '5) Druk op "Volgende".',
      '7) Druk op "Gereed"',
    ].join("\n"),
    NewScanDocumentCancel: "Later tonen",
    NewScanDocumentOk: "Begrepen",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Geen van deze",
  },
};
