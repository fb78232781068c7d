/*
 * Holds the German counterparts of the texts in stock for later use. languages.test.ts adds them
 * through withSpareTexts, so they obey the same checks as the texts already in use. Some groups
 * share their name with one of another area, such as UILibrary with the shell; a plain spread as
 * in english.ts would replace that whole group and lose its failure and update dialogs. When a
 * text moves to its area, move it in both languages: the type otherwise reports a key too many
 * here and a missing one there.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * „Barcode“ and „Neutral“ equal the English and pass because languages.test.ts lists them for
 * German. NumberOfTasksSuffixCaption begins with a space that sets it off from what stands before
 * it: with 3 filled in it is „ (3 Aufträge)“. The test trims only to find empty texts, so it does
 * not notice when that space is lost. It also compares spellings across all German texts, these
 * included: „Aufträge“ here would expose „Auftrage“ in another text. TxtTutorialMode4 belongs
 * between numbers 3 and 5, which are in the login texts.
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Werkseinstellungen",
    FactoryDefaultsSuccessDialogTitle: "Anwendung zurückgesetzt",
    FactoryDefaultsSuccessDialogContent: "Die Anwendung wurde auf die Werkseinstellungen zurückgesetzt.",
    FactoryDefaultsFailedDialogCaption: "Werkseinstellungen",
    FactoryDefaultsFailedDialogTitle: "Anwendung nicht zurückgesetzt",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Die Anwendung konnte nicht auf die Werkseinstellungen zurückgesetzt werden.\r\nBitte die Anwendung vollständig entfernen und neu installieren.",
    FactoryDefaultsFailedDialogContentDesktop:
      "Die Anwendung konnte nicht auf die Werkseinstellungen zurückgesetzt werden.\r\nBitte den Cache des Browsers vollständig leeren, mit Cookies und Anwendungsspeicher.",
    ExceptionDialogCaption: "Fehler",
    ExceptionDialogTitle: "Ein unerwarteter Fehler ist aufgetreten",
    Initializing: "Wird gestartet...",
    Updating: "Wird aktualisiert...",
    Reloading: "Wird neu geladen...",
  },
  MenuController: {
    LoginTitle: "Anmelden",
    LoginDescription: "Am System anmelden",
    LogoutTitle: "Abmelden",
    LogoutDescription: "Vom System abmelden",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Fortfahren",
    TaskHeaderCaptionPreviousTask: "Vorherige Aufgabe",
    TaskHeaderCaptionReimbursement: "Nachnahme",
    NavigationAppWontStartTitle: "Die Navigation konnte nicht gestartet werden",
    TakeAnotherPictureJustScannedCaption: "Dokument gescannt",
    TakeAnotherPictureNotScannedCaption: "Foto aufgenommen",
    TakeAnotherPictureTitle: "Noch eins?",
    TakeAnotherPictureJustScannedContent: "Möchtest du noch ein Dokument scannen?",
    TakeAnotherPictureNotScannedContent: "Möchtest du noch ein Foto aufnehmen?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Falsches Passwort",
  },
  IndexPage: {
    TasksDescription: "Alle Aufgaben ansehen",
    TaskTitle: "Aufgabe",
    TaskDescription: "Die aktuelle Aufgabe ansehen",
    SettingsDescription: "Die Einstellungen ändern",
    ContactsDescription: "Einen Kontakt anrufen",
    ColorsTitle: "Farben",
    ColorsDescription: "Die Farben ändern",
  },
  LoginPage: {
    ForceLogOff: "Abmelden, ohne die Daten zu senden",
    TxtTutorialMode4: "Was du änderst, gilt nur vorübergehend und wird beim Abmelden rückgängig gemacht.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Alle Navigations-Apps",
  },
  PicturesPage: {
    waitingForTransfer: "Wartet auf das Senden...",
    transferStarting: "Das Senden beginnt...",
    transferingXBytes: "{0} Bytes werden gesendet...",
    resumingTransferFromPosition: "Das Senden geht ab Position #{0} weiter",
  },
  TasksPage: {
    OpenTaskCaption: "Aufgabe öffnen",
    TaskFilterTitle: "Welche Aufgaben suchst du?",
    CurrentTrip: "Aktuelle Tour",
    OtherTrip: "Andere Tour",
    StartRideFirstTitle: "Zuerst die Tour starten",
    StartRideFirstText: "Du kannst diese Aufgabe starten, sobald die Tour gestartet ist.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " ({0} Aufträge)",
    ButtonStartTask: "Aufgabe starten",
  },
  ColliPage: {
    PackageColumnTitle: "Lademittel",
    NumberColumnTitle: "Anzahl",
    BarcodeColumnTitle: "Barcode",
    ContentColumnTitle: "Inhalt",
    WeightColumnTitle: "Gewicht",
    DimensionsColumnTitle: "Maße (L × B × H)",
    returnsMessage: "Nimmst du Retouren mit?",
    ReturnsTitle: "Retouren",
    ReturnsAnswerYes: "Ja",
    ReturnsAnswerNo: "Nein",
  },
  ColliEditingPage: {
    AddColloCaption: "Packstück hinzufügen",
    PackageColumnTitle: "Lademittel",
    EditPackagingSectionTitle: "Lademittel bearbeiten",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Lademittel bearbeiten",
    Neutral: "Neutral",
  },
};
