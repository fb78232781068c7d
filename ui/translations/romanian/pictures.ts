/*
 * Romanian wording for the picture queue: what waits, what is being sent, what has been sent or
 * deleted, and the notices about choosing pictures.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * transferStatus takes two values: 75 for {0} and 512 for {1} give "75 % transferat, 512 octeți
 * rămase". Swapping the markers would show the bytes as a percentage, and the compiler wouldn't
 * notice.
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Imagine",
    transferStatus: "{0} % transferat, {1} octeți rămase",
    transferCompleted: "100 % transferat, se așteaptă confirmarea",
    noPicturesInQueue: "Toate imaginile au fost trimise",
    noPicturesInTask: "Nu s-au adăugat încă imagini",
    upload_Notification_HeaderTitle: "Trimiteți imaginile",
    upload_Notification_Title: "Atenție",
    upload_Notification_Content: "Nu a fost aleasă nicio imagine",
    upload_Notification_OnlyPhotos: "Se pot adăuga numai fotografii (JPEG)",
    delete_Notification_HeaderTitle: "Ștergere",
    delete_Notification_Title: "Alegeți",
    delete_Notification_Content: "Sigur doriți să ștergeți această imagine?",
    pictureState_Waiting: "Așteaptă (sarcina nu este încheiată)",
    pictureState_SendReady: "Gata de trimitere",
    pictureState_Uploading: "Se trimite",
    pictureState_Send: "Trimisă",
    pictureState_Deleted: "Ștearsă",
    uploadTypeName_Damage: "Imagine cu dauna",
    uploadTypeName_Document: "Document scanat",
    uploadTypeName_Misc: "Diverse",
  },
};
