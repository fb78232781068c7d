/*
 * Polish wording for the mileage question and the refuelling form.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * The field labels carry their own colon. The empty-field hint differs by device: desktop says
 * nothing was given, mobile says to tap.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Wprowadź stan licznika",
    EnterMileageTitle: "Kilometry?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Wyślij",
    PageTitle: "Wpisz dane tankowania",
    VehicleLabel: "Pojazd:",
    LitresLabel: "Liczba litrów:",
    AmountLabel: "Kwota:",
    MileageLabel: "Stan licznika:",
    RemarksLabel: "Uwagi:",
    PlaceholderDesktop: "nie podano",
    PlaceholderMobile: "dotknij, aby wpisać",
  },
};
