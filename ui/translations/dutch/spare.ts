/*
 * Supplies the Dutch texts that `withSpareTexts` lays over the table of the language. It looks
 * them up by the key "nl" and copies them group by group, so this table itself stays as it is.
 * MenuController shows the effect: the shell texts have it as an empty group, and its four texts
 * about logging in and out come from here. The type comes from the English spare texts, which also
 * step in for a language that has no table of its own.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * Some texts exist in pairs, and the choice between them is made by key. After a failed reset the
 * NativeShell text tells the driver to reinstall the app, the Desktop one to empty the browser's
 * storage. After a picture the JustScanned texts speak of a document and the NotScanned ones of a
 * photo, while both share the title "Nog een?", which must therefore fit either.
 * `NumberOfTasksSuffixCaption` keeps its leading space, as it is put behind another text: 3 gives
 * " (3 orders)".
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Fabrieksinstellingen",
    FactoryDefaultsSuccessDialogTitle: "Applicatie hersteld",
    FactoryDefaultsSuccessDialogContent:
      "Het is gelukt om de applicatie te herstellen naar de de initi&euml;le toestand.",
    FactoryDefaultsFailedDialogCaption: "Fabrieksinstellingen",
    FactoryDefaultsFailedDialogTitle: "Applicatie niet hersteld",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Het is niet gelukt om de applicatie te herstellen naar de initi& euml;le toestand.\r\nVerwijder de applicatie volledig en her-installeer deze opnieuw.",
    FactoryDefaultsFailedDialogContentDesktop:
      "Het is niet gelukt om de applicatie te herstellen naar de initi& euml;le toestand.\r\nLeeg je browsercache in zijn geheel met cookies en applicatie opslag.",
    ExceptionDialogCaption: "Fout",
    ExceptionDialogTitle: "Er is een onverwachte fout opgetreden",
    Initializing: "Bezig met opstarten...",
    Updating: "Bezig met bijwerken...",
    Reloading: "Bezig met herladen...",
  },
  MenuController: {
    LoginTitle: "Inloggen",
    LoginDescription: "Aanmelden bij het systeem",
    LogoutTitle: "Uitloggen",
    LogoutDescription: "Afmelden bij het systeem",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Doorgaan",
    TaskHeaderCaptionPreviousTask: "Vorige taak",
    TaskHeaderCaptionReimbursement: "Rembours",
    NavigationAppWontStartTitle: "De navigatie kon niet worden gestart",
    TakeAnotherPictureJustScannedCaption: "Document gescand",
    TakeAnotherPictureNotScannedCaption: "Foto gemaakt",
    TakeAnotherPictureTitle: "Nog een?",
    TakeAnotherPictureJustScannedContent: "Wil je nog een document scannen?",
    TakeAnotherPictureNotScannedContent: "Wil je nog een foto maken?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Onjuist wachtwoord",
  },
  IndexPage: {
    TasksDescription: "Alle taken bekijken",
    TaskTitle: "Taak",
    TaskDescription: "De huidige taak bekijken",
    SettingsDescription: "De instellingen wijzigen",
    ContactsDescription: "Een contact bellen",
    ColorsTitle: "Kleuren",
    ColorsDescription: "De kleuren wijzigen",
  },
  LoginPage: {
    ForceLogOff: "Afmelden zonder de gegevens te versturen",
    TxtTutorialMode4: "Wat je wijzigt is maar tijdelijk en wordt ongedaan gemaakt zodra je je weer afmeldt.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Alle navigatie-apps",
  },
  PicturesPage: {
    waitingForTransfer: "Wacht op verzending...",
    transferStarting: "De verzending begint...",
    transferingXBytes: "Bezig met {0} bytes versturen...",
    resumingTransferFromPosition: "De verzending gaat verder vanaf positie #{0}",
  },
  TasksPage: {
    OpenTaskCaption: "Taak openen",
    TaskFilterTitle: "Welke taken zoek je?",
    CurrentTrip: "Huidige rit",
    OtherTrip: "Andere rit",
    StartRideFirstTitle: "Start eerst de rit",
    StartRideFirstText: "Je kunt deze taak starten zodra de rit is gestart.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " ({0} orders)",
    ButtonStartTask: "Taak starten",
  },
  ColliPage: {
    PackageColumnTitle: "Emballage",
    NumberColumnTitle: "Aantal",
    BarcodeColumnTitle: "Barcode",
    ContentColumnTitle: "Inhoud",
    WeightColumnTitle: "Gewicht",
    DimensionsColumnTitle: "Afmetingen (l × b × h)",
    returnsMessage: "Neem je retouren mee?",
    ReturnsTitle: "Retouren",
    ReturnsAnswerYes: "Ja",
    ReturnsAnswerNo: "Nee",
  },
  ColliEditingPage: {
    AddColloCaption: "Collo toevoegen",
    PackageColumnTitle: "Emballage",
    EditPackagingSectionTitle: "Emballage bewerken",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Emballage bewerken",
    Neutral: "Neutraal",
  },
};
