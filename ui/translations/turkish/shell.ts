/*
 * Holds Turkish wording for failures at start, full storage, updates, permission requests and
 * common dialog buttons, as strings in named groups. The English texts come in as a type alone:
 * they dictate which groups and keys must exist here, but the import vanishes on compiling, so
 * loading Turkish doesn't load English through it. The strings are finished when the module is
 * evaluated, apart from the named placeholders that some of them carry.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * The annotation makes a missing key a compile error, but it can't see inside a string. Names
 * between percent signs, such as %language% or %allowAllTheTime%, therefore have to stay exactly
 * as they are, while the words around them may move to suit Turkish grammar. "\r\n" breaks a line
 * and "\r\n\r\n" leaves an empty one; the joined explanation becomes three lines with no break
 * after the last. Texts that end in a colon, like "Hata mesajı:", lead into something that
 * follows. Groups without texts stay as {} because the type asks for the key.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "Uygulama başlatılamadı. Lütfen kapatıp yeniden açın.",
    CatastrophicFailureDialogCaption: "Hata",
    CatastrophicFailureDialogTitle: "Uygulamanın yeniden başlaması gerekiyor",
    CatastrophicFailureDialogContent:
      "Uygulama verilerini okuyamadı veya kaydedemedi. Çalışmanız güvende olur olmaz yeniden başlayacak.\r\n\r\nHiçbir şey silinmeyecek.\r\nHata mesajı:",
    DeviceFullDialogCaption: "Depolama",
    DeviceFullDialogTitle: "Bu cihazda yer kalmadı",
    DeviceFullDialogContent:
      "Lütfen artık ihtiyaç duymadığınız fotoğrafları, videoları veya uygulamaları silin.\r\n\r\nÇalışmaya devam edebilirsiniz, ancak uygulamayı açık bırakın: yer açılır açılmaz çalışmanızı kaydedecek.",
    OpenInAnotherWindowMsg:
      "Karvo Derado başka bir pencerede açık. Burada devam etmek istiyorsanız lütfen o pencereyi kapatın.",
    UpdateAvailableDialogCaption: "Yeni sürüm",
    UpdateAvailableDialogTitle: "Güncelleme var",
    UpdateAvailableDialogContentIOS: "Karvo in yeni surumu appstore da hazirdir",
    UpdateAvailableDialogContentAndroid: "Karvo in yeni surumu Play store da hazirdir",
    CloseApplicationConfirmationCaption: "Uygulamayı kapat",
    CloseApplicationConfirmationTitle: "Karvo mobile uygulamanizi kapatin",
    CloseApplicationConfirmationContent: "Karvo mobile uygulamanizi kapatmak istermisiniz",
    ContinueCurrentlyActiveTask: "Devam et:",
    LanguageMissingContent:
      "%language% dili yüklenemedi. Lütfen internet bağlantınızı kontrol edip dili yeniden seçin.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Ek izin gerekli",
    SystemAlertPermissionDialog:
      "Çalışma saatlerinizin doğru kaydedilmesi için ek bir izin gerekiyor. Tamam'a dokunun ve izni verin.",
  },
  NotificationController: {
    DefaultCancelCaption: "İptal",
    DefaultOKCaption: "Tamam",
    NextCaption: "İleri",
    YesCaption: "Evet",
    NoCaption: "Hayir",
    BGServiceErrorContent: "Konum hatası, lütfen uygulamayı yeniden başlatın",
    BGServiceErrorTitle: "Hata",
    KarvoNeedsAttention: "Karvo Mobil sisteminin bakima ihtiyaci var",
    PickImage: "Fotoğraf seç",
    PictureFailed: "Fotoğraf kaydedilemedi. Tekrar deneyin veya soruyu kapatın.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Konum izni gerekli",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado, uygulama arka plandayken konumunuzu kullanmak için izninizi gerektirir. Bu, aşağıdakiler için kullanılır:",
      "- çalışma saatleri kaydı için algılamayı başlat/durdur",
      "- canlı araç takibi.",
    ].join("\r\n"),
    AllowLocationAlwaysPermissionDescription:
      'Sonraki pencerede "%allowInSettings%" bağlantısına dokunun ve ardından "%allowAllTheTime%" seçeneğini seçin.',
    AllowLocationAlwaysPermissionDeniedDescription:
      'Bu izni daha önce reddettiğiniz için ayarlardan vermeniz gerekiyor: Ayarlar\'a gidin, "%permissions%", ardından "%location%" üzerine dokunun ve "%allowAllTheTime%" seçeneğini seçin.',
    AllowLocationAlwaysPermissionSettingsButton: "Ayarlar",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Lütfen bekleyin",
  },
};
