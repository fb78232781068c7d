/*
 * Polish wording for sending pictures: progress, the state and kind of a picture, and the messages
 * around uploading and deleting.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * In transferStatus {0} is the percentage sent and {1} the bytes left, so 40 and 2048 give "40 %
 * wysłano, pozostało 2048 bajtów". Keep both markers: the type checks the keys, and a text without
 * them still compiles.
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Obraz",
    transferStatus: "{0} % wysłano, pozostało {1} bajtów",
    transferCompleted: "100 % wysłano, oczekiwanie na potwierdzenie",
    noPicturesInQueue: "Wszystkie zdjęcia wysłano",
    noPicturesInTask: "Nie dodano jeszcze zdjęć",
    upload_Notification_HeaderTitle: "Wyślij zdjęcia",
    upload_Notification_Title: "Uwaga",
    upload_Notification_Content: "Nie wybrano żadnych zdjęć",
    upload_Notification_OnlyPhotos: "Można dodać tylko zdjęcia (JPEG)",
    delete_Notification_HeaderTitle: "Usuń",
    delete_Notification_Title: "Wybierz",
    delete_Notification_Content: "Czy na pewno chcesz usunąć to zdjęcie?",
    pictureState_Waiting: "Czeka (zadanie nie jest zakończone)",
    pictureState_SendReady: "Gotowe do wysłania",
    pictureState_Uploading: "Wysyłanie",
    pictureState_Send: "Wysłano",
    pictureState_Deleted: "Usunięto",
    uploadTypeName_Damage: "Zdjęcie szkody",
    uploadTypeName_Document: "Skan dokumentu",
    uploadTypeName_Misc: "Inne",
  },
};
