/*
 * Supplies the Dutch texts for asking the mileage and for the refuelling form.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * The labels of the form end in a colon themselves, so whatever shows them need not add one. The
 * placeholders differ because only the mobile one speaks of tapping.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Kilometerstand opgave",
    EnterMileageTitle: "Kilometerstand?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Versturen",
    PageTitle: "Tankbeurt invullen",
    VehicleLabel: "Voertuig:",
    LitresLabel: "Aantal liters:",
    AmountLabel: "Bedrag:",
    MileageLabel: "Kilometerstand:",
    RemarksLabel: "Opmerkingen:",
    PlaceholderDesktop: "niet ingevuld",
    PlaceholderMobile: "tik om in te vullen",
  },
};
