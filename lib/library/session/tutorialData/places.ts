/** Where the practice tasks lead. Nobody has these names and numbers, and no town has these streets. */
export interface Place {
  readonly Name: string;
  /**
   * Empty where the name is already a person's, and for the bookshop and the lay-by.
   */
  readonly Contact: string;
  readonly Street: string;
  readonly StreetOnly: string;
  /**
   * Text, because phoneOf pads it to four digits: "12" ends in 0012. Places with the same house
   * number therefore share a phone number, as the lay-by and the shop do.
   */
  readonly HouseNumber: string;
  readonly PostalCode: string;
  readonly City: string;
  readonly Country: string;
}

/**
 * Puts Street together from its two parts, so that the three can't contradict each other:
 * "Letterbakstraat" and "12" give "Letterbakstraat 12".
 */
function place(
  Name: string,
  Contact: string,
  StreetOnly: string,
  HouseNumber: string,
  PostalCode: string,
  City: string,
  Country = "Nederland",
): Place {
  const Street = `${StreetOnly} ${HouseNumber}`;
  return { Name, Contact, Street, StreetOnly, HouseNumber, PostalCode, City, Country };
}

/**
 * The rides begin and end here too, and the phone list in the tables has its number. A change
 * shows in all of these.
 */
export const depot = place(
  "Transport Luchtkasteel",
  "Fien Fantasie",
  "Bumperweg",
  "1",
  "3431 ZZ",
  "Nieuwegein",
);
export const printer = place(
  "Drukkerij Zetfout",
  "Inez Inktpot",
  "Letterbakstraat",
  "12",
  "3511 ZZ",
  "Utrecht",
);
export const bookshop = place("Boekhandel Ezelsoor", "", "Bladwijzerlaan", "5", "3811 ZZ", "Amersfoort");
/**
 * The only place abroad, so it names its country instead of taking the default.
 */
export const paperMill = place(
  "Papierfabriek Propje",
  "Lander Vouwblad",
  "Scheurbaan",
  "77",
  "9000",
  "Gent",
  "België",
);
export const builder = place(
  "Bouwbedrijf Zandkasteel",
  "Karel Kruiwagen",
  "Schepjespad",
  "3",
  "3701 ZZ",
  "Zeist",
);
export const bakery = place(
  "Bakkerij Kruimel",
  "Bregje Beschuit",
  "Deegrollerweg",
  "4",
  "1211 ZZ",
  "Hilversum",
);
export const reader = place("Tilly Theemuts", "", "Wafelijzerstraat", "8", "3811 ZZ", "Amersfoort");
export const viewer = place("Bas Bankstel", "", "Kussenpad", "21", "3761 ZZ", "Soest");
/**
 * For breaks and rests. These have no order, so taskOf never looks for a client's name or phone
 * here.
 */
export const layBy = place("", "", "Picknicktafelweg", "2", "", "Bunnik");

export const publisher = place(
  "Uitgeverij Leeslint",
  "Lies Letter",
  "Hoofdstukhof",
  "9",
  "3821 ZZ",
  "Amersfoort",
);
export const rental = place("Containerverhuur Deksel", "Dirk Dop", "Stapelweg", "16", "3991 ZZ", "Houten");
export const shop = place("Elektrozaak Stopcontact", "Stan Stekker", "Kabelplein", "2", "3581 ZZ", "Utrecht");
export const mill = place("Maalderij Stofwolk", "Mol Molensteen", "Zemelkade", "30", "1381 ZZ", "Weesp");

/** Begins like none that is in use. */
export const phoneOf = ({ HouseNumber }: Place) => `+31 00 000 ${HouseNumber.padStart(4, "0")}`;
