/*
 * Words the photo list in German, from an empty queue through waiting, sending and confirmation to
 * deletion.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * transferStatus needs both marks: filled with 40 and 1200 it reads „40 % gesendet, noch 1200
 * Bytes“. A percent sign followed by a space is plain text to languages.test.ts, which takes only
 * a word between two percent signs for something to fill in.
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Foto",
    transferStatus: "{0} % gesendet, noch {1} Bytes",
    transferCompleted: "100 % gesendet, warten auf Bestätigung",
    noPicturesInQueue: "Alle Fotos sind gesendet",
    noPicturesInTask: "Es gibt noch keine Fotos",
    upload_Notification_HeaderTitle: "Fotos senden",
    upload_Notification_Title: "Achtung",
    upload_Notification_Content: "Es wurden keine Fotos ausgewählt",
    upload_Notification_OnlyPhotos: "Nur Fotos (JPEG) können hinzugefügt werden",
    delete_Notification_HeaderTitle: "Löschen",
    delete_Notification_Title: "Bitte wählen",
    delete_Notification_Content: "Möchten Sie dieses Foto wirklich löschen?",
    pictureState_Waiting: "Wartet (Aufgabe noch nicht abgeschlossen)",
    pictureState_SendReady: "Bereit zum Senden",
    pictureState_Uploading: "Wird gesendet",
    pictureState_Send: "Gesendet",
    pictureState_Deleted: "Gelöscht",
    uploadTypeName_Damage: "Schadensfoto",
    uploadTypeName_Document: "Dokumentenscan",
    uploadTypeName_Misc: "Sonstiges",
  },
};
