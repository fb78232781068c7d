/*
 * Supplies the German texts for the app's own dialogs and notices: failures, full storage,
 * updates, closing, standard buttons, and the permissions for location and system alerts. The
 * outer keys are groups named after the classes that show the texts, and the type from the English
 * fixes both levels. english.ts shows how such a table is used: its groups are spread side by side
 * with those of other areas, so of two groups with the same name only the later one would remain.
 * Marks such as %language% are filled in outside this table.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * Groups such as MenuController and SoundController are empty but must stay, because the English
 * has them and the type demands the keys. An empty group accepts additional keys without a compile
 * error, so put a new text into the English first. A doubled \r\n in the dialog contents makes a
 * blank line. CatastrophicFailureDialogContent closes by announcing an error message, so those
 * words belong at the end. AllowLocationAlwaysPermissionDeniedDescription must keep its three
 * marks; languages.test.ts compares them sorted, as %allowAllTheTime%, %location%, %permissions%,
 * so their order in the sentence is free.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg:
      "Die App konnte nicht gestartet werden. Bitte schließen Sie die App und öffnen Sie sie erneut.",
    CatastrophicFailureDialogCaption: "Fehler",
    CatastrophicFailureDialogTitle: "Die App muss neu starten",
    CatastrophicFailureDialogContent:
      "Die App konnte ihre Daten nicht lesen oder speichern. Sie startet neu, sobald Ihre Arbeit gesichert ist.\r\n\r\nEs wird nichts gelöscht.\r\nFehlermeldung:",
    DeviceFullDialogCaption: "Speicherplatz",
    DeviceFullDialogTitle: "Auf diesem Gerät ist kein Platz mehr",
    DeviceFullDialogContent:
      "Bitte löschen Sie Fotos, Videos oder Apps, die Sie nicht mehr brauchen.\r\n\r\nSie können weiterarbeiten, lassen Sie die App aber bitte offen: Sie speichert Ihre Arbeit, sobald wieder Platz ist.",
    OpenInAnotherWindowMsg:
      "Karvo Derado ist in einem anderen Fenster geöffnet. Bitte schließen Sie es, wenn Sie hier weitermachen möchten.",
    UpdateAvailableDialogCaption: "Neue Version",
    UpdateAvailableDialogTitle: "Update verfügbar",
    UpdateAvailableDialogContentIOS: "Ein Update ist für Karvo Derado im Appstore verfügbar!",
    UpdateAvailableDialogContentAndroid: "Es gibt ein Update für Karvo Derado im Play Store!",
    CloseApplicationConfirmationCaption: "App schließen",
    CloseApplicationConfirmationTitle: "Karvo Derado schließen",
    CloseApplicationConfirmationContent: "Möchten Sie das Karvo Derado schließen?",
    ContinueCurrentlyActiveTask: "Weiter mit",
    LanguageMissingContent:
      "%language% konnte nicht geladen werden. Bitte prüfen Sie Ihre Internetverbindung und wählen Sie die Sprache erneut.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Weitere Berechtigung nötig",
    SystemAlertPermissionDialog:
      "Damit Ihre Arbeitszeiten richtig erfasst werden, ist eine weitere Berechtigung nötig. Tippen Sie auf OK und erteilen Sie die Berechtigung.",
  },
  NotificationController: {
    DefaultCancelCaption: "Abbrechen",
    DefaultOKCaption: "OK",
    NextCaption: "Weiter",
    YesCaption: "Ja",
    NoCaption: "Nein",
    BGServiceErrorContent: "Fehler bei der Standortbestimmung. Bitte starten Sie die App neu.",
    BGServiceErrorTitle: "Fehler",
    KarvoNeedsAttention: "Karvo Derado braucht Ihre Aufmerksamkeit!",
    PickImage: "Bild auswählen",
    PictureFailed:
      "Es konnte kein Bild gespeichert werden. Bitte versuchen Sie es erneut oder schließen Sie die Frage.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Standort freigeben",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado benötigt die Erlaubnis, Ihren Standort zu verwenden, wenn sich die App im Hintergrund befindet. Dies wird verwendet für:",
      "- Start/Stopp-Erkennung für die Arbeitszeitregistrierung",
      "- Live-Fahrzeugverfolgung",
    ].join("\n"),
    AllowLocationAlwaysPermissionDescription:
      'Tippen Sie im nächsten Fenster auf "%allowInSettings%" und wählen Sie dann "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription: [
      "Da Sie diese Berechtigung zuvor verweigert haben, müssen Sie diese Option in der Einstellungs-App aktivieren.",
      "",
      'Bitte gehen Sie zu Einstellungen, tippen Sie auf "%permissions%", dann auf "%location%" und wählen Sie "%allowAllTheTime%".',
    ].join("\n"),
    AllowLocationAlwaysPermissionSettingsButton: "Einstellungen",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Bitte warten",
  },
};
