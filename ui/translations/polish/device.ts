/*
 * Polish wording for scanning, camera access and the choice of navigation app. The scan
 * instructions come in an Android and an iOS version, each joined into one string when the module
 * loads.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * join puts breaks between the steps and none after the last: four Android steps, three breaks.
 * Step numbers are typed by hand, so an inserted step shifts those after it.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Aplikacja Karvo Derado jest aktywna",
    ScanBarcodeCaption: "Skanuj kod kreskowy",
    AcquireCameraPermissionsCaption: "Brak uprawnień",
    AcquireCameraPermissionsTitle: "Nie można skanować: aplikacja nie ma dostępu do aparatu.",
    NewScanDocumentHeaderTitle: "Aplikacja ma nowy skaner dokumentów",
    NewScanDocumentTitle: "Działa trochę inaczej niż wcześniej",
    NewScanDocumentContentAndroid: [
      "1) Dokument powinien wyraźnie odróżniać się od tła.",
      "2) Zrób wyraźne zdjęcie.",
      "3) W razie potrzeby popraw zaznaczenie.",
      "4) Gdy wszystko gotowe, dotknij „OK”.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Dokument powinien wyraźnie odróżniać się od tła.",
      "2) Trzymaj telefon nieruchomo nad dokumentem.",
      "3) Poczekaj, aż pojawi się prostokąt, albo naciśnij czerwony przycisk.",
      "4) Dopasuj zaznaczenie do dokumentu.",
      "5) Dotknij „Dalej”.",
      "6) Dotknij „Gotowe”.",
    ].join("\n"),
    NewScanDocumentCancel: "Przypomnij",
    NewScanDocumentOk: "Rozumiem",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Żadna z powyższych",
  },
};
