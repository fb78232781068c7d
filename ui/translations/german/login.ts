/*
 * Supplies the German wording for logging on and off, changing the password, the practice mode,
 * switching or deleting users and installing a certificate. It is plain data: the English texts
 * give the type, and that import disappears on compiling, so it brings no English text along at
 * run time. Names between percent signs and numbers in braces are marks to be filled in elsewhere,
 * so they stay as they are while the words around them change. languages.test.ts compares these
 * marks with the English ones, and also reports a text that is empty, still English or holds
 * markup.
 */
import type { loginTexts as english } from "../english/login";

/**
 * Some texts quote a caption: TxtEnterLoginData2 names „Login“ as LoginButtonCaption does, and
 * TxtTutorialLogoff2 names „Abmelden“ as LogoffTutorialModeButtonCaption does, so change them
 * together. The test sorts marks before comparing, so %username% and %company% may swap places,
 * but none may be lost or doubled. Semicolons count as marks too: the one in
 * PasswordContainsSpecial needs its counterpart in the English, and the double backslash before it
 * yields a single one. TxtConnecting3 may say „lange“ because the test drops that word; otherwise
 * it would be taken for „Länge“ without its dots. The empty entry in the certificate instructions
 * becomes a blank line.
 */
export const loginTexts: typeof english = {
  LoginPage: {
    CompanyIdLabel: "Firma:",
    UserNameLabel: "Benutzername:",
    PasswordLabel: "Passwort:",
    TxtChangePassword1: "Passwort ändern für %username% (%company%)",
    TxtChangePasswordBusy: "Bitte warten, Ihr Passwort wird geändert...",
    TxtChangePasswordDone:
      "Ihr Passwort wurde geändert. Sie können sich jetzt mit dem neuen Passwort anmelden.",
    TxtChangePasswordNoConnection:
      "Zurzeit besteht keine sichere Verbindung zum Server. Bitte versuchen Sie es später erneut. Wird Ihr altes Passwort dann abgelehnt, melden Sie sich mit dem neuen an.",
    PasswordRequirementsHeader: "Anforderungen an das Passwort:",
    PasswordOldLabel: "Altes Passwort:",
    PasswordTemporaryLabel: "Vorläufiges Passwort:",
    PasswordNewLabel: "Neues Passwort:",
    PasswordNewConfirmLabel: "Neues Passwort wiederholen:",
    PasswordMissingOld: "Bitte das alte Passwort eingeben",
    PasswordConfirmMismatch: "Die Passwörter stimmen nicht überein",
    PasswordFailsRequirements: "Das Passwort erfüllt die Anforderungen nicht",
    PasswordRequirementLength: "Mindestens 8 Zeichen",
    PasswordRequirementCharacterTypes: "Mindestens 3 dieser 4 Zeichenarten",
    PasswordContainsLowerCase: "Kleinbuchstabe (a-z)",
    PasswordContainsUpperCase: "Großbuchstabe (A-Z)",
    PasswordContainsDigit: "Ziffer (0-9)",
    PasswordContainsSpecial: "Sonderzeichen (!@#$%^*()_-+={}[]|\\;:/)",
    PasswordRequirementDifferentPrevious: "Anders als das alte Passwort",
    ChangePasswordCaption: "Passwort ändern",
    LoginButtonCaption: "Login",
    SelectOtherLoginCaption: "Benutzer wechseln",
    TutorialModeLoginCaption: "Demo login",
    StartTutorialModeCaption: "Anmelden",
    EndTutorialModeCaption: "Zurück",
    LogoffButtonCaption: "Abmelden",
    CancelButtonCaption: "Abbrechen",
    LogoffTutorialModeButtonCaption: "Abmelden",
    CompanyIdPlaceHolder: "Hier eingeben",
    UserNamePlaceHolder: "Hier eingeben",
    PasswordPlaceHolder: "Hier eingeben",
    TxtEnterLoginData1: "Geben Sie unten Ihre Daten ein.",
    TxtEnterLoginData2: "Tippen Sie dann auf „Login“.",
    TxtTutorialMode1: "Übungsmodus von Karvo Derado",
    TxtTutorialMode2: "Hier tippen, um mehr über Karvo Derado zu erfahren ",
    TxtTutorialMode3:
      "Sie können diesen Übungsmodus verwenden, um sich mit dem Betrieb von Karvo Derado vertraut zu machen.",
    TxtTutorialMode5:
      "Wenn Sie im Übungsmodus zwei Minuten lang nichts tun, werden Sie automatisch abgemeldet.",
    TxtConnecting1: "Sie sind zurzeit angemeldet als:",
    TxtConnecting2: "Die Verbindung wird aufgebaut, einen Moment bitte.",
    TxtConnecting3: "Dauert es lange, ist eine Verbindung vielleicht nicht möglich.",
    TxtConnecting4: "Bitte prüfen Sie dann Ihre Internetverbindung.",
    TxtConnecting5: "TLS-Zertifikat",
    TxtLogoff1: "Sie sind zurzeit angemeldet als:",
    TxtLogoff2: "Sie werden abgemeldet.",
    TxtLogoff3: "Es sind noch nicht alle Änderungen gesendet, einen Moment bitte.",
    TxtLogoffOffline:
      "Es gibt keine Verbindung. Ihre Arbeit bleibt auf diesem Gerät gespeichert: Wenn Sie sich jetzt abmelden, wird sie nach der nächsten Anmeldung gesendet.",
    TxtTutorialLogoff1: "Sie sind zurzeit im Übungsmodus angemeldet",
    TxtTutorialLogoff2: "Tippen Sie auf „Abmelden“, um die Übung zu beenden.",
    TxtLoginNotStarted:
      "Die Anmeldung konnte nicht gestartet werden. Bitte prüfen Sie Ihre Internetverbindung und versuchen Sie es erneut.",
    TxtAuthenticationFailure: "Anmeldung fehlgeschlagen",
    TxtAuthenticationFailed:
      "Das Passwort ist falsch oder das Konto ist deaktiviert. Bitte wenden Sie sich an Ihren Administrator!",
    TxtAccountUnknown: "Benutzername oder Passwort ist falsch!",
    TxtRuzOutageNoCache:
      "Die gespeicherten Firmendaten konnten vom zentralen Server nicht geprüft werden. Bitte versuchen Sie es später erneut.",
    TxtCompanyDisabled:
      "Es gibt ein Problem mit Ihrer Firmenkennung. Bitte wenden Sie sich an Ihren Administrator!",
    TxtCompanyUnknown: "Diese Firma ist unbekannt!",
    "Account is blocked": "Ihr Konto ist gesperrt, bitte wenden Sie sich an Ihren Administrator",
    "Account is expired": "Ihr Konto ist abgelaufen, bitte wenden Sie sich an Ihren Administrator",
    "Password is expired": "Sie müssen Ihr Passwort ändern, da es abgelaufen ist",
    "Password is an OTP": "Dieses Passwort ist einmalig und sollte jetzt geändert werden",
    "Too many login attempts":
      "Ihr Konto wurde aufgrund zu vieler fehlgeschlagener Anmeldeversuche gesperrt. Wenden Sie sich an Ihren Administrator, um ein temporäres Passwort zu erhalten, das Sie hier ändern können.",
    "Change password error":
      "Beim Ändern Ihres Passworts ist ein Fehler aufgetreten. Ist Ihr altes/vorläufiges Passwort korrekt?“",
    ChangeBtn: "Ändern",
    ChangePasswordRequiresSecureConnection:
      "Sie müssen Ihr Passwort ändern, das geht aber nur über eine sichere Verbindung. Bitte wenden Sie sich an Ihren Administrator.",
    TxtNotificationLoginActive: "Sie sind anders angemeldet. Möchten Sie sich jetzt als {0}@{1} anmelden?",
    TxtNotificatinLoginInactive: "Möchten Sie sich als {0}@{1} anmelden?",
    TxtNotification: "Mitteilung",
    TxtCompanyIdEmpty: "Bitte eine gültige Firmenkennung eingeben!",
    TxtUserNameEmpty: "Bitte einen gültigen Benutzernamen eingeben!",
    TxtPasswordEmpty: "Bitte ein gültiges Passwort eingeben!",
    OtherLoginDialogCaption: "Als wer möchten Sie sich anmelden?",
    OtherLoginDialogTitle: "Bitte wählen",
    DeleteUserConfirmationCaption: "Löschen",
    DeleteUserConfirmationTitle: "Bitte wählen",
    DeleteUserConfirmationContent:
      "Möchten Sie den Benutzer „{0}@{1}“ mit allen zugehörigen Daten wirklich löschen?",
    DeleteUserAtWork:
      "{0} arbeitet noch an einem Stopp. Löschen Sie den Benutzer, wenn der Stopp erledigt ist oder er einen Tag lang nicht auf diesem Gerät gearbeitet hat.",
    AndroidCertificateInstructionTitle: "Zertifikat installieren",
    AndroidCertificateInstructionExclusive:
      "Manche Firmen benötigen für die Verbindung ein eigenes Zertifikat. Laden und installieren Sie es nur, wenn Ihr Büro Sie ausdrücklich dazu auffordert.",
    AndroidCertificateInstructionMessage:
      "Nach dem Herunterladen müssen Sie das Zertifikat selbst installieren. Die Anleitung dazu erscheint dann hier.",
    AndroidCertificateInstructionDetails: [
      "Installationsanleitung:",
      "",
      "1. Gehen Sie zu Ihren Telefoneinstellungen.",
      '2. Gehen Sie zu "%security%".',
      '3. Gehen Sie zu "%encryption%".',
      '4. Tippen Sie auf "%installCertificate%".',
      '5. Wählen Sie "%caCertificate%".',
      '6. Tippen Sie unten links auf "%installAnyway%".',
      '7. Wählen Sie das Zertifikat "TLS_CACertificate.public.cer.crt" aus, das Sie gerade heruntergeladen haben, indem Sie zweimal darauf tippen.',
    ].join("\n"),
    ForceLogoffConfirmationCaption: "Trotzdem abmelden",
    ForceLogoffConfirmationTitle: "Nicht alles ist gesendet",
    ForceLogoffConfirmationContent:
      "Es sind noch nicht alle Daten gesendet. Wenn Sie sich jetzt abmelden, werden sie erst bei der nächsten Anmeldung gesendet.",
  },
};
