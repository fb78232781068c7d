import { settings } from "../../../lib/settings";

/** The shell, its dialogs, and what the phone itself shows for the app. */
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
    FactoryDefaultsSuccessDialogCaption: "Factory defaults",
    FactoryDefaultsSuccessDialogTitle: "Done",
    FactoryDefaultsSuccessDialogContent: "The app has been restored to factory defaults.",
    FactoryDefaultsFailedDialogCaption: "Factory defaults",
    FactoryDefaultsFailedDialogTitle: "An error occurred",
    FactoryDefaultsFailedDialogContentNativeShell:
      "The app could not be restored to factory defaults.\r\nPlease remove the app completely and install it again.",
    FactoryDefaultsFailedDialogContentDesktop:
      "The app could not be restored to factory defaults.\r\nPlease clear your browser's cache, cookies and stored data.",
    ClearBrowserCacheHelpUrl: settings.help.clearBrowserCache,
    ExceptionDialogCaption: "Error",
    ExceptionDialogTitle: "An error occurred",
    UpdateAvailableDialogCaption: "Update",
    UpdateAvailableDialogTitle: "Update available",
    UpdateAvailableDialogContentIOS: "A new version of Karvo Derado is available in the Appstore!",
    UpdateAvailableDialogContentAndroid: "A new version of Karvo Derado is available in the Play Store!",
    CloseApplicationConfirmationCaption: "Close app",
    CloseApplicationConfirmationTitle: "Close Karvo Derado",
    CloseApplicationConfirmationContent: "Would you like to close Karvo Derado?",
    Initializing: "Starting...",
    Updating: "Updating...",
    Reloading: "Starting again...",
    ContinueCurrentlyActiveTask: "Continue with",
  },
  DeviceController: {
    BackgroundModeText: "Karvo Derado is active",
    ScanBarcodeCaption: "Scan a barcode",
    AcquireCameraPermissionsCaption: "Missing permissions",
    AcquireCameraPermissionsTitle: "Can not scan barcode due to missing camera permissions.",
    NewScanDocumentHeaderTitle: "The app has a new document scanner",
    NewScanDocumentTitle: "It works a little different than before",
    NewScanDocumentContentAndroid: [
      "1) The document should stand out well against the background.",
      "2) Take a clear picture.",
      "3) Update the selection if necessary.",
      "4) Tap 'OK' when done.",
    ].join("\n"),
    NewScanDocumentContentIos: [
      "1) The document should stand out well against the background.",
      "2) Keep the document still in view.",
      "3) Wait for the rectangle to be detected or press the red button yourself.",
      "4) Adjust the selection to the document yourself.",
      '5) Tap on "Next"',
      '6) Tap on "Done"',
    ].join("\n"),
    NewScanDocumentCancel: "Remind me",
    NewScanDocumentOk: "Understood",
  },
  KeyboardController: {},
  MenuController: {
    LoginTitle: "Login",
    LoginDescription: "Logon to the system",
    LogoutTitle: "Logout",
    LogoutDescription: "Logout of the system",
  },
  ScrollingController: {},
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
  SoundController: {},
  StyleController: {},
  StatusBarController: {
    NeedSystemAlertPermission: "Extra permission needed",
    SystemAlertPermissionDialog:
      "For work hours to work properly we need an additional permission. Click on OK and accept the permission",
  },
  WaitScreenController: {},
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
  },
  NavigationController: {
    NavigationAppDefaultAndroid: "None of the above",
  },
};
