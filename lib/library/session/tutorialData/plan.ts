/** What the practice company plans for three days. The second one is the day to work through. */
import { MandatoryFillOption, ScanContinueWhileIncompleteOption } from "../companySettings/options";
import type { Place } from "./places";
import * as places from "./places";
import type { TutorialTexts } from "./texts";

const { depot, printer, bookshop, paperMill, builder, bakery, reader, viewer, layBy } = places;
const { publisher, rental, shop, mill } = places;

/**
 * In is what the driver takes along and out is what he leaves. [12, 0, 7] is twelve of packing 7
 * picked up and none left behind. The ids are those of packingNames in the tables.
 */
export type Packages = readonly (readonly [transferIn: number, transferOut: number, packingId: number])[];

export interface Good {
  /**
   * A good that is loaded at one stop and delivered at another has the same id and barcode at
   * both.
   */
  readonly id: number;
  readonly barcode: string;
  /**
   * A key and not a text, so that the plan stays the same in every language. goodOf looks up the
   * words.
   */
  readonly what: keyof TutorialTexts["goods"];
  readonly packing: string;
  /**
   * Without a weight or a size the task says 0.
   */
  readonly weight?: number;
  /** Width, height and depth. */
  readonly size?: readonly [number, number, number];
  /** The other end of its journey. */
  readonly other?: Place;
  readonly characteristics?: string;
  /**
   * Exchanged with this one good: goodOf puts its id on them, while the packages of a stop get
   * GoodId 0.
   */
  readonly packages?: Packages;
}

export interface Stop {
  /**
   * Becomes the TaskId and has to be unique over the three days. The order of the day comes from
   * the place in the list and not from this number.
   */
  readonly id: number;
  /** A break or a rest has none, nor has it a client or goods. */
  readonly order?: number;
  /**
   * Gives the task RideId 0 instead of the ride of its day.
   */
  readonly isWithoutRide?: boolean;
  /**
   * They become TaskTypeId and TaskTypeIdEx. The second one also picks the title in the
   * information text, so a stop with an order needs a type that has a title there. Breaks skip
   * that lookup.
   */
  readonly type: readonly [kind: 0 | 1 | 2, taskType: number];
  readonly at: Place;
  /** Who pays; without one it is whoever is there. */
  readonly client?: Place;
  /**
   * Hours and minutes in two digits each, since period pastes them into an ISO date with a fixed
   * offset of two hours.
   */
  readonly planned: readonly [from: string, until: string];
  /**
   * Without it a stop with an order gets 08:00 until 16:00. The information text shows these
   * hours, not the planned ones.
   */
  readonly requested?: readonly [from: string, until: string];
  readonly goods?: readonly Good[];
  /** As the office announces them, where it doesn't list every piece. */
  readonly parts?: number;
  /** Units that the driver picks up and delivers, and the packing. */
  readonly packages?: Packages;
  readonly flow?: string;
  /**
   * taskOf lays these over a set of zeros, so a setting that is left out is 0.
   */
  readonly settings?: {
    readonly MandatoryFillPopOrPod?: MandatoryFillOption;
    readonly PhotoMandatoryForTaskCompletion?: number;
    readonly ScanContinueWhileIncomplete?: ScanContinueWhileIncompleteOption;
  };
  /**
   * Ids with commas between them. Without any, the task lacks the member altogether, whereas the
   * other optional ones get an empty or zero value.
   */
  readonly disallowedProblems?: string;
  readonly instructions?: keyof TutorialTexts["instructions"];
  readonly cashOnDelivery?: number;
}

/**
 * The const assertion keeps size a tuple of three. As a plain number[] it wouldn't fit in a Good.
 */
export const pallet = { packing: "BP", weight: 200, size: [100, 50, 80] } as const;

/** Pallets with one number after the other. */
const pallets = (
  count: number,
  id: number,
  barcode: number,
  other: Place,
  what: Good["what"] = "books",
): Good[] =>
  Array.from({ length: count }, (_, i) => ({
    ...pallet,
    id: id + i,
    barcode: `${barcode + i}`,
    what,
    other,
  }));

/**
 * Only the first good gets them, in a copy. Of the five pallets from 176207 on, 176208 up to
 * 176211 stay without. An empty list stays empty.
 */
const withCharacteristics = ([first, ...others]: Good[], characteristics: string): Good[] =>
  first ? [{ ...first, characteristics }, ...others] : others;

const onePallet = [[1, 0, 4]] as const;
export const named = {
  MandatoryFillPopOrPod: MandatoryFillOption.NameRequired,
  ScanContinueWhileIncomplete: ScanContinueWhileIncompleteOption.WarnUser,
};

/**
 * Belongs to ride 100. The pallets delivered at the bookshop aren't the ones loaded here: they
 * have their own numbers, from 175946 on.
 */
export const yesterday: readonly Stop[] = [
  {
    id: 24850,
    order: 10854,
    type: [1, 7],
    at: printer,
    planned: ["08:00", "08:03"],
    goods: [
      {
        id: 176205,
        barcode: "1079",
        what: "trailer",
        packing: "XL",
        weight: 200,
        other: paperMill,
        characteristics: "18,2",
      },
      { id: 176206, barcode: "ZQ000836", what: "tools", packing: "XL", weight: 200, characteristics: "18" },
    ],
    packages: onePallet,
    disallowedProblems: "5500",
  },
  {
    id: 24853,
    order: 10855,
    type: [1, 1],
    at: printer,
    planned: ["08:00", "08:03"],
    goods: withCharacteristics(pallets(5, 176207, 1080, bookshop), "2,5,8,9,4"),
    parts: 498,
    packages: onePallet,
  },
  {
    id: 24846,
    order: 10853,
    type: [1, 1],
    at: printer,
    planned: ["08:00", "08:03"],
    goods: pallets(1, 176204, 1078, bookshop, "calendars"),
    packages: onePallet,
  },
  { id: 24831, type: [0, 9], at: layBy, planned: ["08:03", "08:48"] },
  {
    id: 24837,
    order: 10850,
    type: [2, 2],
    at: bookshop,
    client: printer,
    planned: ["09:00", "09:03"],
    requested: ["09:00", "16:00"],
    goods: pallets(6, 175946, 1821, printer),
    parts: 498,
    flow: "1,4,3",
    settings: named,
  },
];

/**
 * Picked up and brought back at the depot with the same records, so both stops show the same ids
 * and barcodes. Without another end they get no CounterpartAddress.
 */
const trailer: Good[] = [
  { id: 176301, barcode: "1101", what: "trailer", packing: "XL", weight: 750, characteristics: "18,2" },
  { id: 176302, barcode: "ZQ000841", what: "tools", packing: "XL", weight: 20 },
];
/**
 * Takes the ids 176303 up to 176307 and the barcodes 1102 up to 1106. The calendars go on at
 * 176308 and 1107, so a sixth pallet would collide with them unless everything after it moves up.
 */
const books = pallets(5, 176303, 1102, bookshop);
const calendars: Good = {
  id: 176308,
  barcode: "1107",
  what: "calendars",
  packing: "DS",
  weight: 4,
  size: [40, 20, 30],
};
/**
 * Names no other end, because that differs per stop: the builder when it is loaded, the depot when
 * it is delivered.
 */
const container: Good[] = [
  { id: 176309, barcode: "1108", what: "container", packing: "XL", weight: 900, size: [180, 150, 350] },
  { id: 176310, barcode: "ZQ000842", what: "cover", packing: "DS", weight: 6 },
];
const television: Good[] = [
  { id: 176311, barcode: "1109", what: "television", packing: "DS", weight: 18, size: [125, 75, 15] },
  { id: 176312, barcode: "1110", what: "wallMount", packing: "DS", weight: 3, size: [45, 10, 45] },
];
/**
 * Sets the other end in a copy, so the shared goods above stay as they are. At a loading stop that
 * is the receiver, at a delivery the sender. It replaces an end that was already there: the books
 * name the bookshop until their delivery turns that into the printer.
 */
const sentBy = (other: Place) => (good: Good) => ({ ...good, other });

/**
 * Ride 101, on the day that changeDates turns into today. The books, calendars, container and
 * trailer each come back at a later stop with the same ids, so a change to such goods belongs in
 * the constants above, where it reaches both stops.
 */
export const today: readonly Stop[] = [
  {
    id: 24869,
    order: 10860,
    type: [1, 7],
    at: depot,
    client: printer,
    planned: ["09:20", "09:30"],
    goods: trailer,
    packages: onePallet,
    disallowedProblems: "5400,5500",
  },
  {
    id: 24879,
    order: 10865,
    type: [1, 1],
    at: printer,
    client: publisher,
    planned: ["09:45", "10:00"],
    goods: books,
    parts: 498,
    packages: onePallet,
  },
  {
    id: 24863,
    order: 10858,
    type: [1, 1],
    at: printer,
    client: publisher,
    planned: ["09:45", "10:00"],
    goods: [sentBy(reader)(calendars)],
    packages: onePallet,
  },
  {
    id: 24893,
    order: 10874,
    type: [1, 5],
    at: depot,
    client: rental,
    planned: ["10:20", "10:35"],
    goods: container.map(sentBy(builder)),
  },
  { id: 24848, type: [0, 9], at: layBy, planned: ["11:00", "11:45"] },
  {
    id: 24854,
    order: 10855,
    type: [2, 2],
    at: bookshop,
    client: publisher,
    planned: ["12:00", "12:20"],
    goods: books.map(sentBy(printer)),
    parts: 498,
    flow: "1,4,3",
  },
  {
    id: 24894,
    order: 10858,
    type: [2, 2],
    at: reader,
    client: publisher,
    planned: ["12:35", "12:45"],
    requested: ["12:00", "14:00"],
    goods: [sentBy(printer)(calendars)],
    flow: "3,1,2",
    settings: { MandatoryFillPopOrPod: MandatoryFillOption.NameAndSignatureRequired },
    instructions: "cashOnDelivery",
    cashOnDelivery: 24.95,
  },
  {
    id: 24895,
    order: 10874,
    type: [2, 6],
    at: builder,
    client: rental,
    planned: ["13:00", "13:20"],
    goods: container.map(sentBy(depot)),
    flow: "4,1",
    settings: { PhotoMandatoryForTaskCompletion: 1 },
    instructions: "container",
  },
  {
    id: 24896,
    order: 10876,
    type: [0, 1000],
    at: viewer,
    client: shop,
    planned: ["13:35", "14:15"],
    requested: ["13:00", "15:00"],
    goods: television.map(sentBy(depot)),
    flow: "1,2",
    settings: { MandatoryFillPopOrPod: MandatoryFillOption.NameRequired },
    instructions: "television",
  },
  { id: 24865, type: [0, 10], at: layBy, planned: ["14:15", "14:30"] },
  {
    id: 24880,
    order: 10877,
    type: [0, 3],
    at: bakery,
    client: mill,
    planned: ["14:40", "14:55"],
    goods: [{ id: 176313, barcode: "1111", what: "flour", packing: "RC", weight: 150, other: depot }],
    packages: [[2, 2, 100]],
    instructions: "swap",
  },
  {
    id: 24864,
    order: 10865,
    type: [0, 4],
    at: printer,
    client: publisher,
    planned: ["15:10", "15:20"],
    goods: [{ ...pallet, id: 176314, barcode: "1112", what: "rejectedPrints", other: bookshop }],
  },
  {
    id: 24866,
    order: 10860,
    type: [2, 8],
    at: depot,
    client: printer,
    planned: ["15:40", "15:50"],
    goods: trailer,
    instructions: "trailer",
  },
];

/**
 * Ride 102. Both stops with paper call pallets with the same first id and barcode, so that what is
 * loaded is also what is delivered. The three pallets end at 176317 and 1115, and the crates go on
 * from there.
 */
export const tomorrow: readonly Stop[] = [
  {
    id: 24870,
    order: 10880,
    type: [1, 1],
    at: paperMill,
    client: printer,
    planned: ["10:30", "10:50"],
    goods: pallets(3, 176315, 1113, printer, "paper"),
  },
  {
    id: 24885,
    order: 10880,
    type: [2, 2],
    at: printer,
    client: paperMill,
    planned: ["13:30", "13:50"],
    goods: pallets(3, 176315, 1113, paperMill, "paper"),
    flow: "1,4,3",
    settings: named,
  },
  {
    id: 24871,
    order: 10881,
    type: [1, 1],
    at: bakery,
    client: mill,
    planned: ["15:00", "15:10"],
    goods: [{ id: 176318, barcode: "1116", what: "emptyCrates", packing: "KR", weight: 12, other: depot }],
    packages: [[12, 0, 7]],
  },
];
