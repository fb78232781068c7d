/*
 * Makes three customers with seven addresses each, for the tasks to refer to. Two small functions
 * fill in what is the same for a country, and a third turns it all into an EoTaskAddress. The
 * order matters: the stops in defaultTasks point to customers and addresses by position, counted
 * from 1, so moving or inserting one sends existing tasks elsewhere.
 */
import { EoTaskAddress } from "../../library/tasks/records/EoTaskAddress";

/** Whose goods are transported. The first address is the firm's own, where its depot is. */
export interface Customer {
  /**
   * Customers are also assigned whole as the Client of a task, so the field names here have to fit
   * that record.
   */
  readonly Name: string;
  readonly Phone: string;
  /**
   * Must be an id that defaultLogos hands out. It numbers from 1 and keeps 1 for the company
   * itself, which leaves 2, 3 and 4 for these customers.
   */
  readonly LogoId: number;
  readonly Addresses: readonly EoTaskAddress[];
}

/** Nobody has these names and numbers, and no town has these streets. */
export function defaultCustomers(): Customer[] {
  // Built anew at each call, so a changed address stays within the tasks that were made with it.
  return [
    {
      Name: "Voorbeeld Ideeën",
      Phone: "000000101",
      LogoId: 2,
      Addresses: [
        belgian("+3200000101", "Voorbeelds Ideeën", "Noor Inval", "Gloeilampstraat", 12, "2000", "Antwerpen"),
        dutch("Mies K. Boterbloem", "Regenlaarsstraat", 3, "4811 ZZ", "Breda"),
        dutch("Siem A. van der Theepot", "Wafelweg", 40, "4901 ZZ", "Oosterhout"),
        dutch("Fenna W. Lantaarn", "Kruimelpad", 7, "5038 ZZ", "Tilburg"),
        dutch("Joost P. Pannenkoek", "Paraplulaan", 118, "5211 ZZ", "'s-Hertogenbosch"),
        dutch("Tess R. Zeepbel", "Knikkerhof", 25, "5611 ZZ", "Eindhoven"),
        dutch("Bram D. de Kapstok", "Vliegerplein", 1, "5701 ZZ", "Helmond"),
      ],
    },
    {
      Name: "Verzonnen Vracht B.V.",
      Phone: "000-0000102",
      LogoId: 3,
      Addresses: [
        dutch("Verzonnen Vracht B.V.", "Luchtkasteelweg", 9, "3011 ZZ", "Rotterdam", "dhr. Bedenksel"),
        dutch("Lotte S. Wasknijper", "Stroopkade", 61, "3111 ZZ", "Schiedam"),
        dutch("Teun B. Sneeuwpop", "Pepernootstraat", 14, "2611 ZZ", "Delft"),
        dutch("Evi M. van den Schommel", "Hinkelpad", 8, "2511 ZZ", "Den Haag"),
        dutch("Daan V. Regenton", "Slingerlaan", 230, "2311 ZZ", "Leiden"),
        dutch("Roos J. Klontje", "Wipwapweg", 5, "2011 ZZ", "Haarlem"),
        dutch("Gijs T. Potlood", "Ganzenbordhof", 33, "1811 ZZ", "Alkmaar"),
      ],
    },
    {
      Name: "Bedachte Fietsen",
      Phone: "000000103",
      LogoId: 4,
      Addresses: [
        belgian("+32 00000103", "Bedachte Fietsen", "Lander Trapper", "Zijwieltjesbaan", 77, "9000", "Gent"),
        dutch("Saar H. Knuffelbeer", "Toverbalstraat", 19, "4331 ZZ", "Middelburg"),
        dutch("Mees O. Theelicht", "Hoepelweg", 2, "4461 ZZ", "Goes"),
        dutch("Lieke C. van Stopnaald", "Dropveterlaan", 56, "4531 ZZ", "Terneuzen"),
        dutch("Cem Ş. Luchtballon", "Springtouwpad", 11, "4561 ZZ", "Hulst"),
        dutch("Pien G. Vingerhoed", "Tolplein", 4, "4611 ZZ", "Bergen op Zoom"),
        dutch("Sam L. Zonnehoed", "Zandtaartstraat", 90, "4701 ZZ", "Roosendaal"),
      ],
    },
  ];
}

/**
 * The phone number is passed in as it should appear, where dutch derives it from the house number.
 */
function belgian(
  phone: string,
  name: string,
  contact: string,
  street: string,
  number: number,
  postalCode: string,
  city: string,
) {
  return address(phone, "België", "BE", name, contact, street, number, postalCode, city);
}

/** A firm names whom to ask for; a private person is it himself. */
function dutch(
  name: string,
  street: string,
  number: number,
  postalCode: string,
  city: string,
  contact?: string,
) {
  // The initial stays between the names, wherever a line breaks.
  const person = name.replace(/ (\p{Lu}\.) /u, "\u00a0$1\u00a0");
  // The house number fills the last three digits: 3 gives 06-00000003 and 118 gives 06-00000118.
  // Two Dutch addresses with the same house number would therefore share a phone number.
  const phone = `06-00000${String(number).padStart(3, "0")}`;
  // The person's name differs from the given one only if a single capital with a dot stands
  // between two spaces. A firm that ends in "B.V." passes unchanged, and an initial such as "Ş."
  // is found too, because \p{Lu} covers capitals beyond A to Z. Without a contact, the same joined
  // name serves for both.
  return address(phone, "Nederland", "NL", person, contact ?? person, street, number, postalCode, city);
}

/**
 * Apart from the house number these are all strings, so the compiler doesn't notice when two of
 * them change places. Keep the order equal in both callers.
 */
function address(
  phone: string,
  country: string,
  countryCode: string,
  name: string,
  contact: string,
  street: string,
  number: number,
  postalCode: string,
  city: string,
): EoTaskAddress {
  // The street is stored both whole and in parts: "Wafelweg" and 40 become Street "Wafelweg 40",
  // StreetOnly "Wafelweg" and HouseNumber "40".
  const line = `${street} ${number}`;
  return EoTaskAddress.new({
    Phone: phone,
    Premise: "",
    Street: line,
    Country: country,
    StreetOnly: street,
    Name: name,
    City: city,
    HouseNumber: `${number}`,
    CountryCodeCompact: countryCode,
    PostalCode: postalCode,
    Contact: contact,
  });
}
