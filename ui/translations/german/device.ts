/*
 * Holds the German texts for the camera permission, the document scanner and the choice of a
 * navigation app. The English texts are imported as a type only, so they set the keys without
 * being loaded along with these.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * The scanner instructions are arrays only to keep one step to a line here. join makes each a
 * single string, so the type does not compare the number of steps with the English: four steps for
 * Android become one text with three line breaks, six for iOS one with five. A semicolon in a step
 * would fail languages.test.ts, as the English steps have none.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado ist aktiv",
    ScanBarcodeCaption: "Barcode scannen",
    AcquireCameraPermissionsCaption: "Fehlende Berechtigung",
    AcquireCameraPermissionsTitle: "Scannen nicht möglich: Die App darf die Kamera nicht verwenden.",
    NewScanDocumentHeaderTitle: "Die App hat einen neuen Dokumentenscanner",
    NewScanDocumentTitle: "Er funktioniert etwas anders als bisher",
    NewScanDocumentContentAndroid: [
      "1) Das Dokument sollte sich gut vom Hintergrund abheben.",
      "2) Machen Sie ein klares Bild.",
      "3) Aktualisieren Sie ggf. die Auswahl.",
      "4) Tippen Sie auf „OK“, wenn alles in Ordnung ist.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Das Dokument sollte sich gut vom Hintergrund abheben.",
      "2) Halten Sie das Dokument immer noch im Blick.",
      "3) Warten Sie, bis das Rechteck erkannt wird, oder drücken Sie selbst die rote Taste.",
      "4) Passen Sie die Auswahl selbst an das Dokument an.",
      "5) Tippen Sie auf „Weiter“.",
      "6) Tippen Sie auf „Fertig“.",
    ].join("\n"),
    NewScanDocumentCancel: "Später zeigen",
    NewScanDocumentOk: "Verstanden",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Keine davon",
  },
};
