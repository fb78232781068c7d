/*
 * Supplies the Czech texts about the camera, the document scanner and the choice of a navigation
 * app. The steps for scanning exist once for Android and once for iOS, as the driver has other
 * things to do and to tap there. Each list becomes one string when the module loads.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * The numbers of the steps are part of the strings and `join` does not count them, so a step put
 * in between means numbering the later ones anew.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado je aktivní",
    ScanBarcodeCaption: "Naskenovat čárový kód",
    AcquireCameraPermissionsCaption: "Chybí oprávnění",
    AcquireCameraPermissionsTitle: "Skenovat nelze: aplikace nesmí používat fotoaparát.",
    NewScanDocumentHeaderTitle: "Aplikace má nový skener dokumentů",
    NewScanDocumentTitle: "Funguje trochu jinak než dříve",
    NewScanDocumentContentAndroid: [
      "1) Dokument by měl dobře vystupovat na pozadí.",
      "2) Udělejte jasný obrázek.",
      "3) V případě potřeby aktualizujte výběr.",
      "4) Pokud je vše v pořádku, klepněte na „OK“.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Dokument by měl dobře vystupovat na pozadí.",
      "2) Udržujte dokument stále na očích.",
      "3) Počkejte, až bude obdélník detekován, nebo sami stiskněte červené tlačítko.",
      "4) Výběr přizpůsobte dokumentu sami.",
      "5) Klepněte na „Další“",
      '6) Klepněte na "Hotovo"',
    ].join("\n"),
    NewScanDocumentCancel: "Připomenout",
    NewScanDocumentOk: "Rozumím",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Žádná z uvedených",
  },
};
