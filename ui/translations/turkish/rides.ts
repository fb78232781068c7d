/*
 * Turkish wording for the mileage prompt and the refuelling form.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * The form's labels bring their own colon, so code that adds one would show two.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Kilometre giriniz",
    EnterMileageTitle: "Kilometre?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Gönder",
    PageTitle: "Yakıt bilgilerini girin",
    VehicleLabel: "Araç:",
    LitresLabel: "Litre:",
    AmountLabel: "Tutar:",
    MileageLabel: "Kilometre:",
    RemarksLabel: "Notlar:",
    PlaceholderDesktop: "girilmedi",
    PlaceholderMobile: "girmek için dokunun",
  },
};
