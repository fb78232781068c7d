/*
 * Turkish wording for adding, sending and deleting pictures, with texts for five picture states
 * and three upload types.
 */
import type { pictureTexts as english } from "../english/pictures";

/**
 * Turkish writes the percent sign before the number, so %{0} is a literal % followed by a marker:
 * 40 and 2048 give "%40 gönderildi, kalan 2048 bayt". The sign has to stay in front when the text
 * is edited.
 */
export const pictureTexts: typeof english = {
  PicturesPage: {
    photo: "Picture",
    transferStatus: "%{0} gönderildi, kalan {1} bayt",
    transferCompleted: "%100 gönderildi, onay bekleniyor",
    noPicturesInQueue: "Tüm fotoğraflar gönderildi",
    noPicturesInTask: "Henüz fotoğraf eklenmedi",
    upload_Notification_HeaderTitle: "Fotoğraf gönder",
    upload_Notification_Title: "Dikkat",
    upload_Notification_Content: "Fotoğraf seçilmedi",
    upload_Notification_OnlyPhotos: "Yalnızca fotoğraflar (JPEG) eklenebilir",
    delete_Notification_HeaderTitle: "Sil",
    delete_Notification_Title: "Lütfen seçin",
    delete_Notification_Content: "Bu fotoğrafı silmek istediğinizden emin misiniz?",
    pictureState_Waiting: "Bekliyor (görev henüz bitmedi)",
    pictureState_SendReady: "Gönderilmeye hazır",
    pictureState_Uploading: "Gönderiliyor",
    pictureState_Send: "Gönderildi",
    pictureState_Deleted: "Silindi",
    uploadTypeName_Damage: "Hasar fotoğrafı",
    uploadTypeName_Document: "Belge taraması",
    uploadTypeName_Misc: "Diğer",
  },
};
