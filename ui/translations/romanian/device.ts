/*
 * Romanian wording for the barcode and document scanners, camera permission and navigation choice.
 * Android users get four steps and iOS users six, as the iOS text also covers holding the phone
 * still and confirming twice.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * Each step is one array item and join sets it on its own line, so the value is a plain string as
 * the type demands. Leaving out the join gives an array and a compile error.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado este activ",
    ScanBarcodeCaption: "Scanați un cod de bare",
    AcquireCameraPermissionsCaption: "Permisiune lipsă",
    AcquireCameraPermissionsTitle: "Nu se poate scana: aplicația nu are acces la cameră.",
    NewScanDocumentHeaderTitle: "Aplicația are un nou scaner de documente",
    NewScanDocumentTitle: "Funcționează puțin diferit față de înainte",
    NewScanDocumentContentAndroid: [
      "1) Documentul trebuie să se distingă bine de fundal.",
      "2) Faceți o poză clară.",
      "3) Corectați selecția dacă este necesar.",
      "4) Apăsați „OK” când totul este în regulă.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Documentul trebuie să se distingă bine de fundal.",
      "2) Țineți telefonul nemișcat deasupra documentului.",
      "3) Așteptați să apară dreptunghiul sau apăsați butonul roșu.",
      "4) Potriviți selecția pe document.",
      "5) Apăsați „Înainte”",
      "6) Apăsați „Gata”",
    ].join("\n"),
    NewScanDocumentCancel: "Mai târziu",
    NewScanDocumentOk: "Am înțeles",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Niciuna dintre acestea",
  },
};
