/*
 * Checks the texts an address yields for navigation and when two addresses count as the same
 * place. Most cases vary one complete address, whose house number is a range.
 */
import { expect, test } from "vitest";
import { make } from "../../../helpers/make";
import { EoGoodCounterPartAddress } from "./EoGoodCounterPartAddress";
import { EoTaskAddress } from "./EoTaskAddress";

const address = (values: Partial<EoTaskAddress>) => make(EoTaskAddress, values);
const depot = {
  StreetOnly: "Quay",
  HouseNumber: "12-14",
  PostalCode: "1011",
  City: "Harbour",
  Country: "Northland",
};

test("navigation gets a single house number, and the country's code where there is one", () => {
  // "12-14" is cut at the hyphen, which leaves 12.
  expect(address(depot).NavigationAddress).toBe("Northland,1011,Harbour,Quay,12");
  expect(address({ ...depot, CountryCodeCompact: "NL" }).NavigationAddress).toBe("NL,1011,Harbour,Quay,12");
  // Five empty parts still give four commas.
  expect(new EoTaskAddress().NavigationAddress).toBe(",,,,");
});

// A coordinate of 0 counts as unknown, just like null or the NaN default.
test.each([
  [{ Latitude: 52.5, Longitude: -4 }, "52.5,-4"],
  [{ Latitude: 0, Longitude: 4 }, ""],
  [{ Latitude: 52.5, Longitude: null }, ""],
  [{}, ""],
])("coordinates %j lead to %j", (values, location) => {
  expect(address(values).clone().NavigationGpsLocation).toBe(location);
});

test("an address is the same by its place, whoever is there", () => {
  expect(address(depot).isSameAddress(address({ ...depot, Name: "Other", Street: "Quay 12" }))).toBe(true);
  expect(address(depot).isSameAddress(address({ ...depot, CountryCodeCompact: "NL" }))).toBe(false);
  // Without an argument the comparison is with an empty address, and a name plays no part in it.
  expect(address({ Name: "Somebody" }).isSameAddress()).toBe(true);
  expect(address({ Country: "Northland" }).isEmpty()).toBe(true);
  expect(`${address(depot)}`).toBe("Quay;12-14;1011;Harbour;Northland");
});

test("a good's address takes what it knows from a task's", () => {
  const counterpart = new EoGoodCounterPartAddress();
  counterpart.assign(address({ ...depot, Region: "North" }));
  expect(counterpart).toMatchObject(depot);
  // `Region` is no field of the counterpart address, so assigning must drop it.
  expect(counterpart).not.toHaveProperty("Region");
});
