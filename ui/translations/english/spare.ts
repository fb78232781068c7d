/** Texts that no page shows yet: a page that needs one takes it over into the texts of its area. */
export const spareTexts = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Factory defaults",
    FactoryDefaultsSuccessDialogTitle: "Factory defaults restored",
    FactoryDefaultsSuccessDialogContent: "The application has been restored to factory defaults.",
    FactoryDefaultsFailedDialogCaption: "Factory defaults",
    FactoryDefaultsFailedDialogTitle: "Factory defaults not restored",
    FactoryDefaultsFailedDialogContentNativeShell:
      "The application could not be restored to factory defaults.\r\nPlease remove the application completely and install it again.",
    FactoryDefaultsFailedDialogContentDesktop:
      "The application could not be restored to factory defaults.\r\nPlease clear your browser's cache completely, with cookies and application storage.",
    ExceptionDialogCaption: "Error",
    ExceptionDialogTitle: "An unexpected error has occurred",
    Initializing: "Initializing...",
    Updating: "Updating...",
    Reloading: "Reloading...",
  },
  MenuController: {
    LoginTitle: "Login",
    LoginDescription: "Logon to the system",
    LogoutTitle: "Logout",
    LogoutDescription: "Logout of the system",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Continue",
    TaskHeaderCaptionPreviousTask: "Previous task",
    TaskHeaderCaptionReimbursement: "Cash on delivery",
    NavigationAppWontStartTitle: "The navigation could not be started",
    TakeAnotherPictureJustScannedCaption: "Document scanned",
    TakeAnotherPictureNotScannedCaption: "Picture taken",
    TakeAnotherPictureTitle: "One more?",
    TakeAnotherPictureJustScannedContent: "Would you like to scan another document?",
    TakeAnotherPictureNotScannedContent: "Would you like to take another picture?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Wrong password",
  },
  IndexPage: {
    TasksDescription: "Show all tasks",
    TaskTitle: "Task",
    TaskDescription: "Show the current task",
    SettingsDescription: "Change the settings",
    ContactsDescription: "Call one of your contacts",
    ColorsTitle: "Colours",
    ColorsDescription: "Change the colours",
  },
  LoginPage: {
    ForceLogOff: "Log off without sending the data",
    TxtTutorialMode4: "Changes you make are just temporary and are undone after you logoff again.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "All navigation apps",
  },
  PicturesPage: {
    waitingForTransfer: "Waiting to be sent...",
    transferStarting: "The transfer is starting...",
    transferingXBytes: "Transferring {0} bytes...",
    resumingTransferFromPosition: "Resuming the transfer from position #{0}",
  },
  TasksPage: {
    OpenTaskCaption: "Open the task",
    TaskFilterTitle: "Which tasks are you looking for?",
    CurrentTrip: "Current ride",
    OtherTrip: "Other ride",
    StartRideFirstTitle: "Start the ride first",
    StartRideFirstText: "You can start this task once its ride has started.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: " ({0} orders)",
    ButtonStartTask: "Start the task",
  },
  ColliPage: {
    PackageColumnTitle: "Packaging",
    NumberColumnTitle: "Number",
    BarcodeColumnTitle: "Barcode",
    ContentColumnTitle: "Content",
    WeightColumnTitle: "Weight",
    DimensionsColumnTitle: "Dimensions (l × w × h)",
    returnsMessage: "Do you take any returns along?",
    ReturnsTitle: "Returns",
    ReturnsAnswerYes: "Yes",
    ReturnsAnswerNo: "No",
  },
  ColliEditingPage: {
    AddColloCaption: "Add a package",
    PackageColumnTitle: "Packaging",
    EditPackagingSectionTitle: "Edit the packaging",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Edit the packaging",
    Neutral: "Neutral",
  },
};
