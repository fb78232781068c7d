/*
 * Turkish wording for scanning barcodes and documents, for the missing camera permission and for
 * choosing no navigation app. Separate instructions serve Android and iOS.
 */
import type { deviceTexts as english } from "../english/device";

/**
 * The last two iOS steps quote button names in double quotes and are therefore written in single
 * quotes; the last Android step does the reverse. The six iOS items join into six lines with five
 * breaks.
 */
export const deviceTexts: typeof english = {
  DeviceController: {
    BackgroundModeText: "Karvo Derado aktif",
    ScanBarcodeCaption: "Barkod tara",
    AcquireCameraPermissionsCaption: "İzin eksik",
    AcquireCameraPermissionsTitle: "Barkod taranamıyor: uygulamanın kamera izni yok.",
    NewScanDocumentHeaderTitle: "Uygulamada yeni bir belge tarayıcı var",
    NewScanDocumentTitle: "Eskisinden biraz farklı çalışıyor",
    NewScanDocumentContentAndroid: [
      "1) Belge arka planda iyi bir şekilde öne çıkmalıdır.",
      "2) Net bir resim çekin.",
      "3) Gerekirse seçimi güncelleyin.",
      "4) Her şey yolundaysa 'Tamam'a dokunun.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) Belge arka planda iyi bir şekilde öne çıkmalıdır.",
      "2) Belgeyi hala görünümde tutun.",
      "3) Dikdörtgenin algılanmasını bekleyin veya kırmızı düğmeye kendiniz basın.",
      "4) Seçimi belgeye göre kendiniz ayarlayın.",
      '5) "İleri" üzerine dokunun',
      '6) "Bitti" üzerine dokunun',
    ].join("\n"),
    NewScanDocumentCancel: "Hatırlat",
    NewScanDocumentOk: "Anladım",
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "Hiçbiri",
  },
};
