/*
 * Supplies the Czech texts for asking the mileage and for the refuelling form.
 */
import type { rideTexts as english } from "../english/rides";

/**
 * An empty field has two placeholders: the mobile one tells the driver to tap, the desktop one
 * only says that nothing is filled in.
 */
export const rideTexts: typeof english = {
  RideController: {
    EnterMileageHeaderTitle: "Přiřazení počtu kilometrů",
    EnterMileageTitle: "Kilometrů?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Odeslat",
    PageTitle: "Zadejte údaje o tankování",
    VehicleLabel: "Vozidlo:",
    LitresLabel: "Počet litrů:",
    AmountLabel: "Částka:",
    MileageLabel: "Stav km:",
    RemarksLabel: "Poznámky:",
    PlaceholderDesktop: "nezadáno",
    PlaceholderMobile: "klepněte a zadejte",
  },
};
