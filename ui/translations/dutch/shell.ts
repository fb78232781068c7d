/*
 * Supplies the Dutch texts for what can happen on whichever page the driver is: a failure, a full
 * device, a second window, an update, a missing permission or a wait. The groups and keys follow
 * the English table, which is imported as a type and leaves nothing behind at run time. The values
 * are finished strings, apart from the marks between percent signs, which have to be filled in
 * before a driver sees them.
 */
import type { shellTexts as english } from "../english/shell";

/**
 * The marks are found by their exact spelling, so they stay untranslated: with "Polski" for
 * %language% the text begins "Polski kon niet worden geladen". The text for a full device has to
 * keep its request to leave the app open, since the work is stored only once there is room. A
 * double "\r\n" makes a blank line between paragraphs, while the lists about the location use "\n"
 * through `join`. The text about updates exists per platform because each names its own store.
 */
export const shellTexts: typeof english = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "De app kon niet starten. Sluit de app en open hem opnieuw.",
    CatastrophicFailureDialogCaption: "Fout",
    CatastrophicFailureDialogTitle: "De app moet opnieuw starten",
    CatastrophicFailureDialogContent:
      "De app kon zijn gegevens niet lezen of opslaan. Hij start opnieuw zodra je werk veilig is.\r\n\r\nEr wordt niets verwijderd.\r\nFoutmelding:",
    DeviceFullDialogCaption: "Opslagruimte",
    DeviceFullDialogTitle: "Dit toestel is vol",
    DeviceFullDialogContent:
      "Verwijder foto's, video's of apps die je niet meer nodig hebt.\r\n\r\nJe kunt doorwerken, maar laat de app open: je werk wordt opgeslagen zodra er ruimte is.",
    OpenInAnotherWindowMsg:
      "Karvo Derado is geopend in een ander venster. Sluit dat venster als je hier verder wilt.",
    UpdateAvailableDialogCaption: "Nieuwe versie",
    UpdateAvailableDialogTitle: "Update beschikbaar",
    UpdateAvailableDialogContentIOS: "Er is een update beschikbaar voor Karvo Derado in de Appstore!",
    UpdateAvailableDialogContentAndroid: "Er is een update beschikbaar voor Karvo Derado in de Play Store!",
    CloseApplicationConfirmationCaption: "App afsluiten",
    CloseApplicationConfirmationTitle: "Karvo Derado afsluiten",
    CloseApplicationConfirmationContent: "Wil je de Karvo Derado afsluiten?",
    ContinueCurrentlyActiveTask: "Verder met",
    LanguageMissingContent:
      "%language% kon niet worden geladen. Controleer je internetverbinding en kies de taal opnieuw.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Extra toestemming nodig",
    SystemAlertPermissionDialog:
      "Om je werktijden goed te registreren is een extra toestemming nodig. Tik op OK en sta dit toe.",
  },
  NotificationController: {
    DefaultCancelCaption: "Annuleren",
    DefaultOKCaption: "OK",
    NextCaption: "Volgende",
    YesCaption: "Ja",
    NoCaption: "Nee",
    BGServiceErrorContent: "Fout bij het bepalen van je locatie. Start de app opnieuw.",
    BGServiceErrorTitle: "Error",
    KarvoNeedsAttention: "Karvo Derado heeft je aandacht nodig!",
    PickImage: "Kies een foto",
    PictureFailed: "Er kon geen foto worden opgeslagen. Probeer het opnieuw of sluit deze vraag.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Toestemming voor locatie nodig",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado heeft toestemming nodig voor het gebruik van je locatie als de app in de achtergrond is. Dit wordt gebruikt voor:",
      "- start/stop detectie voor werktijden registratie",
      "- live voertuigvolgen",
    ].join("\n"),
    AllowLocationAlwaysPermissionDescription:
      'Tik in het volgende scherm op "%allowInSettings%" en kies daarna "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription: [
      "Omdat er eerder geen toestemming is gegeven, moet je dit doen in de instellingen.",
      "",
      'Ga naar Instellingen, tik dan op "%permissions%", dan op "%location%" en kies "%allowAllTheTime%".',
    ].join("\n"),
    AllowLocationAlwaysPermissionSettingsButton: "Instellingen",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Even geduld",
  },
};
