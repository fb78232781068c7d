/*
 * Holds the Polish wording for matters that concern the app as a whole: failed starts, full
 * storage, updates, closing, permissions and the standard dialog buttons. textTable spreads these
 * groups into its controllers object first, which files them under their class names. A later area
 * that used one of these names would replace the whole group, since a spread doesn't merge the
 * keys inside.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * Names between percent signs, such as %language% and %allowAllTheTime%, are markers for a value
 * and must stay untranslated; with Deutsch in place of %language% the text begins "Nie udało się
 * wczytać języka Deutsch". A misspelt marker still compiles, because the type sees just a string.
 * CatastrophicFailureDialogContent ends in a colon and reads on into an error message. The
 * denied-permission text names Ustawienia, the same word as the settings button's caption, so
 * change both together. Groups such as SoundController are empty but required by the type.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "Nie udało się uruchomić aplikacji. Zamknij ją i otwórz ponownie.",
    CatastrophicFailureDialogCaption: "Błąd",
    CatastrophicFailureDialogTitle: "Aplikacja musi uruchomić się ponownie",
    CatastrophicFailureDialogContent:
      "Aplikacja nie mogła odczytać lub zapisać danych. Uruchomi się ponownie, gdy tylko Twoja praca będzie bezpieczna.\n\nNic nie zostanie usunięte.\nKomunikat błędu:",
    DeviceFullDialogCaption: "Pamięć",
    DeviceFullDialogTitle: "Na tym urządzeniu nie ma już miejsca",
    DeviceFullDialogContent:
      "Usuń niepotrzebne zdjęcia, filmy lub aplikacje.\n\nMożesz pracować dalej, ale nie zamykaj aplikacji: zapisze Twoją pracę, gdy tylko pojawi się miejsce.",
    OpenInAnotherWindowMsg:
      "Aplikacja Karvo Derado jest otwarta w innym oknie. Zamknij je, jeśli chcesz kontynuować tutaj.",
    UpdateAvailableDialogCaption: "Nowa wersja",
    UpdateAvailableDialogTitle: "Dostępna aktualizacja",
    UpdateAvailableDialogContentIOS: "Nowa wersja Karvo Derado jest już dostępna na Appstore!",
    UpdateAvailableDialogContentAndroid: "Nowa wersja Karvo Derado jest już dostępna na Play Store!",
    CloseApplicationConfirmationCaption: "Zamknij aplikację",
    CloseApplicationConfirmationTitle: "Zamknij Karvo Derado",
    CloseApplicationConfirmationContent: "Czy chcesz zamknąć Karvo Derado?",
    ContinueCurrentlyActiveTask: "Kontynuuj:",
    LanguageMissingContent:
      "Nie udało się wczytać języka %language%. Sprawdź połączenie z internetem i wybierz go ponownie.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Potrzebne dodatkowe uprawnienie",
    SystemAlertPermissionDialog:
      "Aby czas pracy był prawidłowo rejestrowany, potrzebne jest dodatkowe uprawnienie. Dotknij OK i udziel zgody.",
  },
  NotificationController: {
    DefaultCancelCaption: "Anuluj",
    DefaultOKCaption: "OK",
    NextCaption: "Dalej",
    YesCaption: "Tak",
    NoCaption: "Nie",
    BGServiceErrorContent: "Błąd lokalizacji, uruchom aplikację ponownie",
    BGServiceErrorTitle: "Błąd",
    KarvoNeedsAttention: "Karvo Derado potrzebuje Twojej uwagi!",
    PickImage: "Wybierz zdjęcie",
    PictureFailed: "Nie udało się zapisać zdjęcia. Spróbuj ponownie lub zamknij pytanie.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Potrzebna zgoda na lokalizację",
    BackgroundLocationRequiredExplanation:
      "Karvo potrzebuje zgody na używanie Twojej lokalizacji, gdy aplikacja działa w tle. Służy to do wykrywania jazdy i postoju przy rejestracji czasu pracy oraz do śledzenia pojazdu na żywo.",
    AllowLocationAlwaysPermissionDescription:
      'W następnym oknie dotknij "%allowInSettings%", a potem wybierz "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription:
      'Zgody wcześniej odmówiono, dlatego trzeba jej udzielić w ustawieniach. Otwórz Ustawienia, dotknij "%permissions%", potem "%location%" i wybierz "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionSettingsButton: "Ustawienia",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Proszę czekać",
  },
};
