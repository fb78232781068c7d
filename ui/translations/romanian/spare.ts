/*
 * Holds Romanian wording for resetting the app, logging in and out, the index page, tasks, picture
 * transfer and packaging. The texts are plain constants grouped by class name, and the English
 * type fixes both the groups and the keys, so an added English key stops this from compiling until
 * it is translated. ReturnsAnswerYes and ReturnsAnswerNo repeat the Da and Nu of the shell texts
 * as separate strings, so a change in one place doesn't reach the other.
 */
import type { spareTexts as english } from "../english/spare";

/**
 * {0} stands for one value in each of three texts: a count of orders, a number of bytes and a
 * position. With 2048, transferingXBytes reads "Se trimite 2048 octeți...", and with 4096 the
 * resume text ends in "poziția #4096", the # being part of the wording. The reset failure has one
 * text for the native app, which says to delete and reinstall it, and one for the desktop, which
 * says to empty the browser's storage; swapped, they would give the wrong remedy. The
 * TakeAnotherPicture captions and contents also come in pairs, for a scanned document and a photo,
 * under one shared title.
 */
export const spareTexts: typeof english = {
  UILibrary: {
    FactoryDefaultsSuccessDialogCaption: "Setări din fabrică",
    FactoryDefaultsSuccessDialogTitle: "Setări restabilite",
    FactoryDefaultsSuccessDialogContent: "Aplicația a fost readusă la setările din fabrică.",
    FactoryDefaultsFailedDialogCaption: "Setări din fabrică",
    FactoryDefaultsFailedDialogTitle: "Setările nu au fost restabilite",
    FactoryDefaultsFailedDialogContentNativeShell:
      "Aplicația nu a putut fi readusă la setările din fabrică.\nȘtergeți complet aplicația și instalați-o din nou.",
    FactoryDefaultsFailedDialogContentDesktop:
      "Aplicația nu a putut fi readusă la setările din fabrică.\nGoliți complet memoria browserului, cu module cookie și datele aplicației.",
    ExceptionDialogCaption: "Eroare",
    ExceptionDialogTitle: "A apărut o eroare neașteptată",
    Initializing: "Se pornește...",
    Updating: "Se actualizează...",
    Reloading: "Se reîncarcă...",
  },
  MenuController: {
    LoginTitle: "Log in",
    LoginDescription: "Conectare la sistem",
    LogoutTitle: "Deconectare",
    LogoutDescription: "Ieșire din sistem",
  },
  TaskController: {
    TaskHeaderCaptionContinue: "Continuați",
    TaskHeaderCaptionPreviousTask: "Sarcina precedentă",
    TaskHeaderCaptionReimbursement: "Ramburs",
    NavigationAppWontStartTitle: "Navigația nu a putut fi pornită",
    TakeAnotherPictureJustScannedCaption: "Document scanat",
    TakeAnotherPictureNotScannedCaption: "Fotografie făcută",
    TakeAnotherPictureTitle: "Încă una?",
    TakeAnotherPictureJustScannedContent: "Doriți să scanați încă un document?",
    TakeAnotherPictureNotScannedContent: "Doriți să faceți încă o fotografie?",
  },
  ActivityController: {
    SecondOperatorPasswordMismatchCaption: "Parolă greșită",
  },
  IndexPage: {
    TasksDescription: "Vedeți toate sarcinile",
    TaskTitle: "Sarcină",
    TaskDescription: "Vedeți sarcina curentă",
    SettingsDescription: "Modificați setările",
    ContactsDescription: "Sunați un contact",
    ColorsTitle: "Culori",
    ColorsDescription: "Modificați culorile",
  },
  LoginPage: {
    ForceLogOff: "Ieșire fără trimiterea datelor",
    TxtTutorialMode4: "Modificările sunt doar temporare și se anulează la ieșire.",
  },
  StateInfoPage: {
    AllNavigationAppsCaption: "Toate aplicațiile de navigație",
  },
  PicturesPage: {
    waitingForTransfer: "Așteaptă trimiterea...",
    transferStarting: "Începe trimiterea...",
    transferingXBytes: "Se trimite {0} octeți...",
    resumingTransferFromPosition: "Se reia transmisia din poziția #{0}",
  },
  TasksPage: {
    OpenTaskCaption: "Deschideți sarcina",
    TaskFilterTitle: "Ce sarcini căutați?",
    CurrentTrip: "Cursa curentă",
    OtherTrip: "Altă cursă",
    StartRideFirstTitle: "Începeți mai întâi cursa",
    StartRideFirstText: "Puteți începe această sarcină după ce a început cursa.",
  },
  TaskDetailsPage: {
    NumberOfTasksSuffixCaption: "({0} comenzi)",
    ButtonStartTask: "Începeți sarcina",
  },
  ColliPage: {
    PackageColumnTitle: "Ambalaj",
    NumberColumnTitle: "Număr",
    BarcodeColumnTitle: "Cod de bare",
    ContentColumnTitle: "Conținut",
    WeightColumnTitle: "Greutate",
    DimensionsColumnTitle: "Dimensiuni (L × l × h)",
    returnsMessage: "Luați retururi cu dumneavoastră?",
    ReturnsTitle: "Retururi",
    ReturnsAnswerYes: "Da",
    ReturnsAnswerNo: "Nu",
  },
  ColliEditingPage: {
    AddColloCaption: "Adăugați un colet",
    PackageColumnTitle: "Ambalaj",
    EditPackagingSectionTitle: "Modificați ambalajele",
  },
  PackagingPage: {
    EditPackagingSectionTitle: "Modificați ambalajele",
    Neutral: "Neutru",
  },
};
