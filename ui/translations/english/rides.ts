/** Rides and refuelling. */
export const rideTexts = {
  RideController: {
    EnterMileageHeaderTitle: "Enter mileage",
    EnterMileageTitle: "Mileage?",
  },
  RefuellingStopPage: {
    SubmitButtonCaption: "Submit",
    PageTitle: "Enter refuellingstop details",
    VehicleLabel: "Vehicle:",
    LitresLabel: "No. of Liter:",
    AmountLabel: "Amount:",
    MileageLabel: "Mileage:",
    RemarksLabel: "Remarks:",
    PlaceholderDesktop: "not supplied",
    PlaceholderMobile: "tap to enter a value",
  },
};
