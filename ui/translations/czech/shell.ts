/*
 * Supplies the Czech texts that concern the app as a whole rather than one page: failures, full
 * storage, updates, permissions, the buttons of questions and the wait screen. The table is plain
 * data, grouped under the same names as the English one. Its type is taken from there, so the
 * compiler compares the two and a key left out here does not go unnoticed. Groups that have no
 * texts stay in the table as empty objects.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * Words between percent signs are marks to be replaced and must keep their English spelling:
 * %language% in one text, and %allowInSettings%, %allowAllTheTime%, %permissions% and %location%
 * in those about the location. They go by name, so a sentence may put them in whatever order Czech
 * needs. The empty string in the text for a denied permission becomes a blank line, as `join` puts
 * a break on both sides of it. The failure text ends in "Chybová zpráva:", so the message itself
 * belongs right behind it.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "Aplikaci se nepodařilo spustit. Zavřete ji a otevřete znovu.",
    CatastrophicFailureDialogCaption: "Chyba",
    CatastrophicFailureDialogTitle: "Aplikace se musí znovu spustit",
    CatastrophicFailureDialogContent:
      "Aplikace nemohla načíst nebo uložit svá data. Znovu se spustí, jakmile bude vaše práce v bezpečí.\r\n\r\nNic se nesmaže.\r\nChybová zpráva:",
    DeviceFullDialogCaption: "Úložiště",
    DeviceFullDialogTitle: "V zařízení už není místo",
    DeviceFullDialogContent:
      "Smažte prosím fotky, videa nebo aplikace, které už nepotřebujete.\r\n\r\nMůžete pracovat dál, ale nechte aplikaci otevřenou: vaši práci uloží, jakmile bude místo.",
    OpenInAnotherWindowMsg:
      "Karvo Derado je otevřeno v jiném okně. Chcete-li pokračovat zde, druhé okno prosím zavřete.",
    UpdateAvailableDialogCaption: "Nová verze",
    UpdateAvailableDialogTitle: "Je k dispozici aktualizace",
    UpdateAvailableDialogContentIOS: "Sou dostupné aktualizace pre Karvo Derado v Appstore!",
    UpdateAvailableDialogContentAndroid: "Sou dostupné aktualizace pre Karvo Derado v Play Store!",
    CloseApplicationConfirmationCaption: "Zavřít aplikaci",
    CloseApplicationConfirmationTitle: "Ukončit Karvo Derado",
    CloseApplicationConfirmationContent: "Chcete ukončit Karvo Derado?",
    ContinueCurrentlyActiveTask: "Pokračovat:",
    LanguageMissingContent:
      "Jazyk %language% se nepodařilo načíst. Zkontrolujte připojení k internetu a zvolte jej znovu.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Je potřeba další oprávnění",
    SystemAlertPermissionDialog:
      "Aby se vaše pracovní doba správně zaznamenávala, je potřeba další oprávnění. Klepněte na OK a povolte je.",
  },
  NotificationController: {
    DefaultCancelCaption: "Zrušit",
    DefaultOKCaption: "OK",
    NextCaption: "Další",
    YesCaption: "Ano",
    NoCaption: "Ne",
    BGServiceErrorContent: "Chyba při určování polohy. Spusťte prosím aplikaci znovu.",
    BGServiceErrorTitle: "Chyba",
    KarvoNeedsAttention: "Karvo Derado potřebuje vaši pozornost!",
    PickImage: "Vyberte obrázek",
    PictureFailed: "Obrázek se nepodařilo uložit. Zkuste to znovu, nebo otázku zavřete.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Je potřeba povolit polohu",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado vyžaduje povolení k použití vaší polohy, když je aplikace na pozadí. Toto se používá pro následující:",
      "- detekce start / stop pro registraci pracovní doby",
      "- živé sledování vozidla",
    ].join("\n"),
    AllowLocationAlwaysPermissionDescription:
      'V dalším okně klepněte na "%allowInSettings%" a poté vyberte "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription: [
      "Protože jste toto oprávnění dříve odepřeli, musíte toto povolit v aplikaci nastavení.",
      "",
      'Přejděte do Nastavení, klepněte na "%permissions%", poté na "%location%" a poté vyberte "%allowAllTheTime%".',
    ].join("\n"),
    AllowLocationAlwaysPermissionSettingsButton: "Nastavení",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Čekejte prosím",
  },
};
