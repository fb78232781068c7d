/*
 * Romanian wording for entering the mileage and the data of a refuelling stop.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * Labels end in a colon, while the placeholders are short lower-case hints, with tapping mentioned
 * for mobile.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Introduceți kilometrajul",
    EnterMileageTitle: "Kilometraj?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Trimiteți",
    PageTitle: "Introduceți datele alimentării",
    VehicleLabel: "Vehicul:",
    LitresLabel: "Număr de litri:",
    AmountLabel: "Sumă:",
    MileageLabel: "Kilometraj:",
    RemarksLabel: "Observații:",
    PlaceholderDesktop: "necompletat",
    PlaceholderMobile: "apăsați și scrieți",
  },
};
