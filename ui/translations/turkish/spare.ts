/*
 * Holds further Turkish wording: for resetting the app, signing in, and the pages for tasks,
 * pictures, packages and returns. As with the shell texts, the English module serves only as a
 * type, which fixes the groups and keys without being loaded. UILibrary and MenuController are
 * groups in both Turkish modules, with different keys in each. Combining the two objects therefore
 * has to go group by group: a plain spread of one after the other would keep only the later
 * UILibrary and lose the texts of the earlier one.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * {0} marks where a value goes, and the compiler doesn't notice when it gets lost: with 2048,
 * transferringXBytes reads "2048 bayt gönderiliyor...". Some keys are variants for one situation
 * and should change together: the two reset failures open with the same sentence but advise
 * reinstalling or clearing the cache, and the scanned and photographed cases share the title "Bir
 * tane daha?". Equal texts in different groups, such as "Ambalajı düzenle", are separate entries,
 * so changing one leaves the other as it was. Keys are case-sensitive, and a few start with a
 * small letter.
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Fabrika ayarları",
    FactoryDefaultsSuccessDialogTitle: "Ayarlar geri yüklendi",
    FactoryDefaultsSuccessDialogContent: "Uygulama fabrika ayarlarına döndürüldü.",
    FactoryDefaultsFailedDialogCaption: "Fabrika ayarları",
    FactoryDefaultsFailedDialogTitle: "Ayarlar geri yüklenemedi",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Fabrika ayarlari yuklenemedi.\r\nUygulamayi tamamen kaldirin ve ardindan yeniden yukleyin",
    FactoryDefaultsFailedDialogContentDesktop:
      "Fabrika ayarlari yuklenemedi.\r\nUygulama onbellegini temizleyin",
    ExceptionDialogCaption: "Hata",
    ExceptionDialogTitle: "Beklenmeyen bir hata oluştu",
    Initializing: "Başlatılıyor...",
    Updating: "Güncelleniyor...",
    Reloading: "Yeniden yükleniyor...",
  },
  MenuController: {
    LoginTitle: "Giriş",
    LoginDescription: "Sisteme giriş yap",
    LogoutTitle: "Çıkış",
    LogoutDescription: "Sistemden çıkış yap",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Devam et",
    TaskHeaderCaptionPreviousTask: "Önceki görev",
    TaskHeaderCaptionReimbursement: "Kapıda ödeme",
    NavigationAppWontStartTitle: "Navigasyon başlatılamadı",
    TakeAnotherPictureJustScannedCaption: "Belge tarandı",
    TakeAnotherPictureNotScannedCaption: "Fotoğraf çekildi",
    TakeAnotherPictureTitle: "Bir tane daha?",
    TakeAnotherPictureJustScannedContent: "Başka bir belge taramak ister misiniz?",
    TakeAnotherPictureNotScannedContent: "Başka bir fotoğraf çekmek ister misiniz?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Yanlış şifre",
  },
  IndexPage: {
    TasksDescription: "Tüm görevleri gör",
    TaskTitle: "Görev",
    TaskDescription: "Geçerli görevi gör",
    SettingsDescription: "Ayarları değiştir",
    ContactsDescription: "Bir kişiyi ara",
    ColorsTitle: "Renkler",
    ColorsDescription: "Renkleri değiştir",
  },
  LoginPage: {
    ForceLogOff: "Verileri göndermeden çıkış yap",
    TxtTutorialMode4: "Yaptığınız değişiklikler geçicidir ve çıkış yaptığınızda geri alınır.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Tüm navigasyon uygulamaları",
  },
  PicturesPage: {
    waitingForTransfer: "Gönderilmeyi bekliyor...",
    transferStarting: "Gönderim başlıyor...",
    transferingXBytes: "{0} bayt gönderiliyor...",
    resumingTransferFromPosition: "Gönderim #{0} konumundan sürüyor",
  },
  TasksPage: {
    OpenTaskCaption: "Görevi aç",
    TaskFilterTitle: "Hangi görevleri arıyorsunuz?",
    CurrentTrip: "Geçerli sefer",
    OtherTrip: "Diğer sefer",
    StartRideFirstTitle: "Önce seferi başlatın",
    StartRideFirstText: "Sefer başladıktan sonra bu görevi başlatabilirsiniz.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " ({0} orders)",
    ButtonStartTask: "Görevi başlat",
  },
  ColliPage: {
    PackageColumnTitle: "Ambalaj",
    NumberColumnTitle: "Adet",
    BarcodeColumnTitle: "Barcode",
    ContentColumnTitle: "İçerik",
    WeightColumnTitle: "Ağırlık",
    DimensionsColumnTitle: "Ölçüler (u × g × y)",
    returnsMessage: "İade alıyor musunuz?",
    ReturnsTitle: "İadeler",
    ReturnsAnswerYes: "Evet",
    ReturnsAnswerNo: "Hayır",
  },
  ColliEditingPage: {
    AddColloCaption: "Parça ekle",
    PackageColumnTitle: "Ambalaj",
    EditPackagingSectionTitle: "Ambalajı düzenle",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Ambalajı düzenle",
    Neutral: "Nötr",
  },
};
