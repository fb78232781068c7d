/*
 * Holds Polish wording grouped by class, from restoring factory settings and logging in to tasks,
 * pictures and packaging. Several group names, among them UILibrary, MenuController and
 * PicturesPage, also occur in the shell and picture texts, with other keys or none. The sets are
 * separate objects. Spreading them into one object would keep just the later group of each name
 * and lose the other's keys, so combining them has to be done group by group.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * The number of tasks replaces {0} in NumberOfTasksSuffixCaption, so 3 gives " (zlecenia: 3)"; the
 * leading space belongs to the text and parts it from what stands before it. In
 * resumingTransferFromPosition the # is an ordinary character: 4096 gives "od pozycji #4096". A
 * failed factory reset has two texts because the remedy differs: the native app is removed and
 * installed again, a browser has its cache, cookies and app data cleared.
 * EditPackagingSectionTitle and PackageColumnTitle each appear in two groups, so a new wording has
 * to be entered twice.
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Ustawienia fabryczne",
    FactoryDefaultsSuccessDialogTitle: "Przywrócono ustawienia",
    FactoryDefaultsSuccessDialogContent: "Aplikacja została przywrócona do ustawień fabrycznych.",
    FactoryDefaultsFailedDialogCaption: "Ustawienia fabryczne",
    FactoryDefaultsFailedDialogTitle: "Nie przywrócono ustawień",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Nie udało się przywrócić ustawień fabrycznych aplikacji.\r\nUsuń aplikację całkowicie i zainstaluj ją ponownie.",
    FactoryDefaultsFailedDialogContentDesktop:
      "Nie udało się przywrócić ustawień fabrycznych aplikacji.\r\nWyczyść całą pamięć podręczną przeglądarki, z plikami cookie i danymi aplikacji.",
    ExceptionDialogCaption: "Błąd",
    ExceptionDialogTitle: "Wystąpił nieoczekiwany błąd",
    Initializing: "Uruchamianie...",
    Updating: "Aktualizowanie...",
    Reloading: "Ponowne ładowanie...",
  },
  MenuController: {
    LoginTitle: "Login",
    LoginDescription: "Zaloguj się do systemu",
    LogoutTitle: "Wyloguj",
    LogoutDescription: "Wyloguj się z systemu",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Kontynuuj",
    TaskHeaderCaptionPreviousTask: "Poprzednie zadanie",
    TaskHeaderCaptionReimbursement: "Pobranie",
    NavigationAppWontStartTitle: "Nie udało się uruchomić nawigacji",
    TakeAnotherPictureJustScannedCaption: "Dokument zeskanowany",
    TakeAnotherPictureNotScannedCaption: "Zdjęcie zrobione",
    TakeAnotherPictureTitle: "Jeszcze jedno?",
    TakeAnotherPictureJustScannedContent: "Czy chcesz zeskanować kolejny dokument?",
    TakeAnotherPictureNotScannedContent: "Czy chcesz zrobić kolejne zdjęcie?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Nieprawidłowe hasło",
  },
  IndexPage: {
    TasksDescription: "Zobacz wszystkie zadania",
    TaskTitle: "Zadanie",
    TaskDescription: "Zobacz bieżące zadanie",
    SettingsDescription: "Zmień ustawienia",
    ContactsDescription: "Zadzwoń do kontaktu",
    ColorsTitle: "Kolory",
    ColorsDescription: "Zmień kolory",
  },
  LoginPage: {
    ForceLogOff: "Wyloguj bez wysyłania danych",
    TxtTutorialMode4: "Wprowadzone zmiany są tylko tymczasowe i znikają po wylogowaniu.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Wszystkie aplikacje nawigacyjne",
  },
  PicturesPage: {
    waitingForTransfer: "Oczekuje na wysłanie...",
    transferStarting: "Rozpoczyna się wysyłanie...",
    transferingXBytes: "Wysyłanie {0} bajtów...",
    resumingTransferFromPosition: "Wznowienie wysyłania od pozycji #{0}",
  },
  TasksPage: {
    OpenTaskCaption: "Otwórz zadanie",
    TaskFilterTitle: "Których zadań szukasz?",
    CurrentTrip: "Bieżąca trasa",
    OtherTrip: "Inna trasa",
    StartRideFirstTitle: "Najpierw rozpocznij trasę",
    StartRideFirstText: "Możesz rozpocząć to zadanie po rozpoczęciu trasy.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " (zlecenia: {0})",
    ButtonStartTask: "Rozpocznij zadanie",
  },
  ColliPage: {
    PackageColumnTitle: "Opakowanie",
    NumberColumnTitle: "Ilość",
    BarcodeColumnTitle: "Kod kreskowy",
    ContentColumnTitle: "Zawartość",
    WeightColumnTitle: "Waga",
    DimensionsColumnTitle: "Wymiary (dł. × szer. × wys.)",
    returnsMessage: "Czy zabierasz zwroty?",
    ReturnsTitle: "Zwroty",
    ReturnsAnswerYes: "Tak",
    ReturnsAnswerNo: "Nie",
  },
  ColliEditingPage: {
    AddColloCaption: "Dodaj sztukę",
    PackageColumnTitle: "Opakowanie",
    EditPackagingSectionTitle: "Edytuj opakowania",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Edytuj opakowania",
    Neutral: "Neutralny",
  },
};
