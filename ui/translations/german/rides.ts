/*
 * Labels the mileage question and the refuelling form in German; the type taken from the English
 * makes a missing or additional key a compile error.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * The desktop placeholder says that a value is missing, the mobile one how to enter it, so the two
 * are not interchangeable.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Geben sie kilometerstand ein",
    EnterMileageTitle: "Kilometerstand?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Senden",
    PageTitle: "Tankvorgang eintragen",
    VehicleLabel: "Fahrzeug:",
    LitresLabel: "Anzahl Liter:",
    AmountLabel: "Betrag:",
    MileageLabel: "Kilometerstand:",
    RemarksLabel: "Bemerkungen:",
    PlaceholderDesktop: "nicht angegeben",
    PlaceholderMobile: "zum Eingeben tippen",
  },
};
