/** The shell, its dialogs, and what the library tells through them. */
export const shellTexts = {
  UILibrary: {
    CatastrophicFailureOnInitMsg: "The app could not start. Please close it and open it again.",
    CatastrophicFailureDialogCaption: "Error",
    CatastrophicFailureDialogTitle: "The app has to start again",
    CatastrophicFailureDialogContent:
      "The app could not read or save its data. It will start again as soon as your work is safe.\r\n\r\nNothing will be deleted.\r\nError message:",
    DeviceFullDialogCaption: "Storage",
    DeviceFullDialogTitle: "There is no room left on this device",
    DeviceFullDialogContent:
      "Please delete photos, videos or apps that you no longer need.\r\n\r\nYou can go on working, but please leave the app open: it saves your work as soon as there is room.",
    OpenInAnotherWindowMsg:
      "Karvo Derado is open in another window. Please close that one if you want to go on here.",
    UpdateAvailableDialogCaption: "Update",
    UpdateAvailableDialogTitle: "Update available",
    UpdateAvailableDialogContentIOS: "A new version of Karvo Derado is available in the Appstore!",
    UpdateAvailableDialogContentAndroid: "A new version of Karvo Derado is available in the Play Store!",
    CloseApplicationConfirmationCaption: "Close app",
    CloseApplicationConfirmationTitle: "Close Karvo Derado",
    CloseApplicationConfirmationContent: "Would you like to close Karvo Derado?",
    ContinueCurrentlyActiveTask: "Continue with",
    LanguageMissingContent:
      "%language% could not be loaded. Please check your internet connection and choose it again.",
  },
  MenuController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Extra permission needed",
    SystemAlertPermissionDialog:
      "For work hours to work properly we need an additional permission. Click on OK and accept the permission",
  },
  NotificationController: {
    DefaultCancelCaption: "Cancel",
    DefaultOKCaption: "OK",
    NextCaption: "Next",
    YesCaption: "Yes",
    NoCaption: "No",
    BGServiceErrorContent: "Location error, please restart the application",
    BGServiceErrorTitle: "Error",
    KarvoNeedsAttention: "Karvo Derado needs your attention!",
    PickImage: "Choose an image",
    PictureFailed: "No picture could be stored. Try again or close this question.",
  },
  SessionController: {
    AllowLocationAlwaysPermissionTitle: "Location permission required",
    BackgroundLocationRequiredExplanation: [
      "Karvo Derado requires your permission to use your location while the app is in the background. This is used for :",
      "- start/stop detection for work hours registration",
      "- live vehicle tracking.",
    ].join("\n"),
    AllowLocationAlwaysPermissionDescription:
      'In the next dialog, please tap on the "%allowInSettings%" link and then select "%allowAllTheTime%".',
    AllowLocationAlwaysPermissionDeniedDescription: [
      "Because you previously denied this permission, you have to enable this in the settings app.",
      "",
      'Please go to Settings, then tap "%permissions%", then "%location%" and then select "%allowAllTheTime%".',
    ].join("\n"),
    AllowLocationAlwaysPermissionSettingsButton: "Settings",
  },
  KeyboardController: {},
  ScrollingController: {},
  SoundController: {},
  StyleController: {},
  WaitScreenController: {
    PleaseWait: "Please wait",
  },
};
