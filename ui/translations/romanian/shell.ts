/*
 * Holds the Romanian wording for starting, closing and updating the app, for full storage, for
 * permissions and for the common answers in dialogs. The spread in textTable turns this into one
 * group for each class, and classes without texts here keep an empty object instead of undefined.
 * Some longer texts are made from arrays joined with line breaks, which happens once, when the
 * module is loaded.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * An empty item in a joined list makes a blank line: "a", "" and "b" become a, two breaks, then b.
 * AllowLocationAlwaysPermissionDeniedDescription uses this to set the steps apart from the reason.
 * Its markers %permissions%, %location% and %allowAllTheTime% stand in double quotes, which is why
 * that item is written in single quotes. Keep them letter for letter, since a changed one would no
 * longer match the name that is looked for. The full-storage text asks the user to leave the app
 * open, as the work is saved once there is room.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "Aplicația nu a putut porni. Închideți-o și deschideți-o din nou.",
    CatastrophicFailureDialogCaption: "Eroare",
    CatastrophicFailureDialogTitle: "Aplicația trebuie să repornească",
    CatastrophicFailureDialogContent:
      "Aplicația nu și-a putut citi sau salva datele. Va reporni imediat ce munca dvs. este în siguranță.\n\nNu se va șterge nimic.\nMesaj de eroare:",
    DeviceFullDialogCaption: "Spațiu de stocare",
    DeviceFullDialogTitle: "Nu mai este loc pe acest dispozitiv",
    DeviceFullDialogContent:
      "Ștergeți fotografiile, filmele sau aplicațiile de care nu mai aveți nevoie.\n\nPuteți lucra în continuare, dar lăsați aplicația deschisă: ea vă salvează munca imediat ce există loc.",
    OpenInAnotherWindowMsg:
      "Karvo Derado este deschis în altă fereastră. Închideți-o dacă doriți să continuați aici.",
    UpdateAvailableDialogCaption: "Versiune nouă",
    UpdateAvailableDialogTitle: "Actualizare disponibilă",
    UpdateAvailableDialogContentIOS: "O versiune nouă Karvo Derado este disponibilă în Appstore!",
    UpdateAvailableDialogContentAndroid: "O versiune nouă Karvo Derado este disponibilă în Play Store!",
    CloseApplicationConfirmationCaption: "Închideți aplicația",
    CloseApplicationConfirmationTitle: "Închideți Karvo Derado",
    CloseApplicationConfirmationContent: "Doriți să închideți Karvo Derado?",
    ContinueCurrentlyActiveTask: "Continuați cu",
    LanguageMissingContent:
      "Limba %language% nu a putut fi încărcată. Verificați conexiunea la internet și alegeți-o din nou.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Este nevoie de încă o permisiune",
    SystemAlertPermissionDialog:
      "Pentru înregistrarea corectă a orelor de lucru este nevoie de încă o permisiune. Apăsați OK și acordați permisiunea.",
  },
  NotificationController: {
    DefaultCancelCaption: "Anulare",
    DefaultOKCaption: "OK",
    NextCaption: "Înainte",
    YesCaption: "Da",
    NoCaption: "Nu",
    BGServiceErrorContent: "Eroare de localizare, reporniți aplicația",
    BGServiceErrorTitle: "Eroare",
    KarvoNeedsAttention: "Karvo Derado are nevoie de atenția dvs.!",
    PickImage: "Alegeți o imagine",
    PictureFailed: "Imaginea nu a putut fi salvată. Încercați din nou sau închideți întrebarea.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Este necesar accesul la locație",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado are nevoie de permisiunea dvs. pentru a folosi locația când aplicația rulează în fundal. Aceasta este folosită pentru:",
      "- detectarea plecării și a opririi, pentru orele de lucru",
      "- urmărirea vehiculului în timp real",
    ].join("\n"),
    AllowLocationAlwaysPermissionDescription:
      'În fereastra următoare, apăsați "%allowInSettings%" și apoi alegeți "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription: [
      "Deoarece ați refuzat anterior această permisiune, trebuie să o acordați din setări.",
      "",
      'Deschideți Setări, apăsați "%permissions%", apoi "%location%" și alegeți "%allowAllTheTime%".',
    ].join("\n"),
    AllowLocationAlwaysPermissionSettingsButton: "Setări",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Vă rugăm să așteptați",
  },
};
