/*
 * Supplies the Czech texts that `withSpareTexts` adds to the table of the language. Some groups
 * here, such as UILibrary and PicturesPage, share their name with a group in the shell or picture
 * texts, and the merge makes one group of the two. A key found in both would take its text from
 * here, so the keys in these two groups differ from the ones there. A text that a page begins to
 * show has to move to a table that phones load.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * `NumberOfTasksSuffixCaption` begins with a space because it follows another text: 3 gives "
 * (zakázky: 3)". With the number behind the noun one form serves for each count, where Czech would
 * otherwise need different endings for 1, 3 and 5. In `resumingTransferFromPosition` the # belongs
 * to the text and only {0} is replaced, so 2048 gives "#2048". `PackageColumnTitle` and
 * `EditPackagingSectionTitle` each stand in two groups, and a change to one does not reach the
 * other.
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Tovární nastavení",
    FactoryDefaultsSuccessDialogTitle: "Nastavení obnoveno",
    FactoryDefaultsSuccessDialogContent: "Aplikace byla obnovena do továrního nastavení.",
    FactoryDefaultsFailedDialogCaption: "Tovární nastavení",
    FactoryDefaultsFailedDialogTitle: "Nastavení nebylo obnoveno",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Aplikace nebyla obnovena do továrního nastavení.\r\nSamažte aplikaci z telefonu a znovu nainstalujte.",
    FactoryDefaultsFailedDialogContentDesktop:
      "Aplikace nebyla obnovena do továrního nastavení.\r\nVyprázdnete pamět internetového prohlížeče včetně úložného prostoru aplikace.",
    ExceptionDialogCaption: "Chyba",
    ExceptionDialogTitle: "Došlo k neočekávané chybě",
    Initializing: "Spouštění...",
    Updating: "Aktualizace...",
    Reloading: "Opětovné načítání...",
  },
  MenuController: {
    LoginTitle: "Přihlásit",
    LoginDescription: "Přihlásit se do systému",
    LogoutTitle: "Odhlásit",
    LogoutDescription: "Odhlásit se ze systému",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Pokračovat",
    TaskHeaderCaptionPreviousTask: "Předchozí úkol",
    TaskHeaderCaptionReimbursement: "Dobírka",
    NavigationAppWontStartTitle: "Navigaci se nepodařilo spustit",
    TakeAnotherPictureJustScannedCaption: "Dokument naskenován",
    TakeAnotherPictureNotScannedCaption: "Fotografie pořízena",
    TakeAnotherPictureTitle: "Ještě jednu?",
    TakeAnotherPictureJustScannedContent: "Chcete naskenovat další dokument?",
    TakeAnotherPictureNotScannedContent: "Chcete pořídit další fotografii?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Nesprávné heslo",
  },
  IndexPage: {
    TasksDescription: "Ukázat všechny úkoly",
    TaskTitle: "Úkol",
    TaskDescription: "Ukázat aktuální úkol",
    SettingsDescription: "Změnit nastavení",
    ContactsDescription: "Zavolat kontaktu",
    ColorsTitle: "Barvy",
    ColorsDescription: "Změnit barvy",
  },
  LoginPage: {
    ForceLogOff: "Odhlásit bez odeslání dat",
    TxtTutorialMode4: "Provedené změny jsou pouze dočasné a po odhlášení se zruší.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Všechny navigační aplikace",
  },
  PicturesPage: {
    waitingForTransfer: "Čeká na odeslání...",
    transferStarting: "Začíná odesílání...",
    transferingXBytes: "Odesílá se {0} bajtů...",
    resumingTransferFromPosition: "Odesílání pokračuje od pozice #{0}",
  },
  TasksPage: {
    OpenTaskCaption: "Otevřít úkol",
    TaskFilterTitle: "Které úkoly hledáte?",
    CurrentTrip: "Aktuální jízda",
    OtherTrip: "Jiná jízda",
    StartRideFirstTitle: "Nejprve zahajte jízdu",
    StartRideFirstText: "Tento úkol můžete začít, jakmile začne jízda.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " (zakázky: {0})",
    ButtonStartTask: "Začít úkol",
  },
  ColliPage: {
    PackageColumnTitle: "Obal",
    NumberColumnTitle: "Počet",
    BarcodeColumnTitle: "Čárový kód",
    ContentColumnTitle: "Obsah",
    WeightColumnTitle: "Hmotnost",
    DimensionsColumnTitle: "Rozměry (d × š × v)",
    returnsMessage: "Berete s sebou vratky?",
    ReturnsTitle: "Vratky",
    ReturnsAnswerYes: "Ano",
    ReturnsAnswerNo: "Ne",
  },
  ColliEditingPage: {
    AddColloCaption: "Přidat kus",
    PackageColumnTitle: "Obal",
    EditPackagingSectionTitle: "Upravit obaly",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Upravit obaly",
    Neutral: "Neutrální",
  },
};
