/*
 * Supplies the Dutch texts about photos, from adding and sending to deleting them. The English
 * table gives only the type, so it is not loaded along with Dutch.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * The marks in `transferStatus` go by number: 75 and 300 give "75 % verstuurd, nog 300 bytes", and
 * swapping the numbers would swap the values. `pictureState_Waiting` names its reason, the
 * unfinished task, which sets it apart from a picture that is ready to be sent.
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Foto",
    transferStatus: "{0} % verstuurd, nog {1} bytes",
    transferCompleted: "100 % verstuurd, wacht op bevestiging",
    noPicturesInQueue: "Alle foto's zijn verstuurd",
    noPicturesInTask: "Er zijn nog geen foto's toegevoegd",
    upload_Notification_HeaderTitle: "Foto's versturen",
    upload_Notification_Title: "Let op",
    upload_Notification_Content: "Er zijn geen foto's gekozen",
    upload_Notification_OnlyPhotos: "Alleen foto's (JPEG) kunnen worden toegevoegd",
    delete_Notification_HeaderTitle: "Verwijderen",
    delete_Notification_Title: "Maak een keuze",
    delete_Notification_Content: "Weet je zeker dat je deze foto wilt verwijderen?",
    pictureState_Waiting: "Wacht (taak nog niet afgerond)",
    pictureState_SendReady: "Klaar om te versturen",
    pictureState_Uploading: "Wordt verstuurd",
    pictureState_Send: "Verstuurd",
    pictureState_Deleted: "Verwijderd",
    uploadTypeName_Damage: "Schadefoto",
    uploadTypeName_Document: "Document scan",
    uploadTypeName_Misc: "Overig",
  },
};
