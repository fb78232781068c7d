/** The tutorial's days with more left over from yesterday. */
import { bookshop, depot, layBy, printer, reader } from "../../session/tutorialData/places";
import { named, pallet, type Stop, today, tomorrow, yesterday } from "../../session/tutorialData/plan";
import { tasksIn } from "../../session/tutorialData/tasks";
import type { TutorialTexts } from "../../session/tutorialData/texts";

/**
 * The pallet is spread first, so the id, barcode and other members written after it win.
 * demoTasksIn puts this stop before all others of yesterday.
 */
const withoutRide: Stop = {
  id: 7777,
  order: 10860,
  isWithoutRide: true,
  type: [1, 4],
  at: printer,
  planned: ["07:30", "07:40"],
  goods: [{ ...pallet, id: 176201, barcode: "1075", what: "rejectedPrints", other: bookshop }],
};

/**
 * Stops 24834 and 24835 share order 10849. The one at the lay-by has neither an order nor goods,
 * so code that goes through these stops can't count on either.
 */
const more: readonly Stop[] = [
  {
    id: 24830,
    order: 10848,
    type: [2, 2],
    at: reader,
    client: printer,
    planned: ["10:00", "10:10"],
    goods: [{ ...pallet, id: 175952, barcode: "1827", what: "calendars", other: printer }],
    flow: "1,4,3",
    settings: named,
  },
  { id: 24832, type: [0, 10], at: layBy, planned: ["10:15", "10:30"] },
  {
    id: 24834,
    order: 10849,
    type: [2, 8],
    at: depot,
    planned: ["11:00", "11:10"],
    goods: [{ id: 175953, barcode: "1828", what: "trailer", packing: "XL", weight: 750 }],
    flow: "1,4,3",
    settings: named,
  },
  {
    id: 24835,
    order: 10849,
    type: [0, 4],
    at: depot,
    planned: ["11:15", "11:20"],
    goods: [{ id: 175954, barcode: "1829", what: "emptyCrates", packing: "KR", weight: 12 }],
  },
];

/** The toolbox of the first one has packings of its own. */
const leftOver = yesterday.map((stop) => ({
  ...stop,
  goods: stop.goods?.map((good) =>
    good.what === "tools"
      ? {
          ...good,
          packages: [
            [1, 0, 3],
            [0, 1, 7],
            [2, 2, 5],
          ] as const,
        }
      : good,
  ),
}));

/**
 * Only yesterday grows: the stop without a ride comes first, then the tutorial's own stops with
 * the changed tools, then the additional ones. The lists are made once, when the module loads;
 * from call to call only the texts can differ.
 */
export const demoTasksIn = (texts: TutorialTexts) =>
  tasksIn(texts, { yesterday: [withoutRide, ...leftOver, ...more], today, tomorrow });
