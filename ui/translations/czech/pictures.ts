/*
 * Supplies the Czech texts about photos: the progress of sending, the questions and warnings, and
 * the states and kinds of a picture. Its keys are held to those of the English table by the type.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * In `transferStatus` {0} is the percentage and {1} the bytes still to go: 40 and 1200 give "40 %
 * odesláno, zbývá 1200 bajtů". At 100 % a picture still waits for its confirmation, which is why
 * that text differs from "Odesláno".
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Fotka",
    transferStatus: "{0} % odesláno, zbývá {1} bajtů",
    transferCompleted: "100 % odesláno, čeká se na potvrzení",
    noPicturesInQueue: "Všechny fotky jsou odeslány",
    noPicturesInTask: "Zatím nejsou přidány žádné fotky",
    upload_Notification_HeaderTitle: "Odeslat fotky",
    upload_Notification_Title: "Pozor",
    upload_Notification_Content: "Nebyly vybrány žádné fotky",
    upload_Notification_OnlyPhotos: "Přidat lze jen fotografie (JPEG)",
    delete_Notification_HeaderTitle: "Smazat",
    delete_Notification_Title: "Vyberte prosím",
    delete_Notification_Content: "Opravdu chcete smazat tuto fotku?",
    pictureState_Waiting: "Čeká (úkol ještě není dokončen)",
    pictureState_SendReady: "Připraveno k odeslání",
    pictureState_Uploading: "Odesílá se",
    pictureState_Send: "Odesláno",
    pictureState_Deleted: "Smazáno",
    uploadTypeName_Damage: "Fotka poškození",
    uploadTypeName_Document: "Sken dokumentu",
    uploadTypeName_Misc: "Ostatní",
  },
};
