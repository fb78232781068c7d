/** The planned stops as tasks, the way an office sends them. */
import { twoDigits } from "../../../helpers/isoDates";
import { unsetDate } from "../../../helpers/unsetDate";
import { changeDates } from "./changeDates";
import { type Place, phoneOf } from "./places";
import { type Good, type Packages, type Stop, today, tomorrow, yesterday } from "./plan";
import type { TutorialTexts } from "./texts";

/** In the order in which the office plans them, each day with its ride. */
export const tasksIn = (texts: TutorialTexts, plan = { yesterday, today, tomorrow }) => [
  ...plan.yesterday.map((stop) => taskOf(stop, 100, "2021-10-03", texts)),
  ...plan.today.map((stop) => taskOf(stop, 101, "2021-10-04", texts)),
  ...plan.tomorrow.map((stop) => taskOf(stop, 102, "2021-10-05", texts)),
];

/**
 * The date fields keep the day on which the plan is written. Only the information text is worked
 * out for today already, because changeDates replaces dates and can't reach hours within a
 * sentence.
 */
function taskOf(stop: Stop, rideId: number, day: string, texts: TutorialTexts) {
  const { at, goods = [], packages = [], requested = ["08:00", "16:00"] } = stop;
  const [TaskTypeId, TaskTypeIdEx] = stop.type;
  // Decides whether there is a client and a requested time. A stop without an order is a break or
  // a rest.
  const isWork = stop.order !== undefined;
  // Made for a break as well, but there Requested gets the text "null" instead, which changeDates
  // leaves alone because it doesn't look like a date.
  const window = period(day, requested);
  // Whoever is at the address pays if the plan names nobody else. For a break the name and phone
  // become empty.
  const client = isWork ? (stop.client ?? at) : undefined;
  return {
    TaskId: stop.id,
    OrderId: stop.order ?? 0,
    RideId: stop.isWithoutRide ? 0 : rideId,
    Sequence: 67784,
    StatusAccepted: 1,
    OperatorId: null,
    TaskTypeId,
    TaskTypeIdEx,
    Client: { Id: 0, Name: client?.Name ?? "", Phone: client ? phoneOf(client) : "" },
    Address: addressOf(at),
    Requested: isWork ? window : { Id: 0, DateTimeBegin: "null", DateTimeEnd: "null" },
    Planned: period(day, stop.planned),
    Completion: notCompleted,
    Goods: { Id: 0, Parts: partsOf(stop), Items: goods.map((good) => goodOf(good, texts)) },
    PackageTransactions: transactionsOf(packages),
    CashOnDelivery: stop.cashOnDelivery ?? 0,
    ...(stop.disallowedProblems && { DisallowedProblemStateIds: stop.disallowedProblems }),
    Flow: stop.flow ?? "",
    Settings: {
      Id: 0,
      MandatoryFillPopOrPod: 0,
      PhotoMandatoryForTaskCompletion: 0,
      ScanContinueWhileIncomplete: 0,
      ...stop.settings,
    },
    LogoId: -1,
    LogoSeq: -1,
    InformationFromTemplate: informationOf(stop, [window.DateTimeBegin, window.DateTimeEnd], texts),
    Instructions: stop.instructions ? texts.instructions[stop.instructions] : "",
    ProductDescription: "",
    ReferenceOur: "",
    ReferenceYour: "",
    TransFollowFreightDocumentId: "",
  };
}

/**
 * All tasks share this one object, so writing to the Completion of one would change the others.
 * Work on a copy, such as changeDates makes.
 */
const notCompleted = {
  Id: 0,
  Comment: "",
  Name: "",
  ReferenceOur: "",
  Signature: "",
  DateTimeBegin: unsetDate,
  DateTimeEnd: unsetDate,
  Position: null,
  ProblemstatusId: -1,
};

/**
 * The members after the spread win over those of the place. Phone is empty here; the client's
 * number is in Client.
 */
const addressOf = (at: Place) => ({
  Id: 0,
  ...at,
  CountryCodeCompact: "",
  CareOf: "",
  Premise: "",
  Region: "",
  Derado: "",
  Phone: "",
  Latitude: null,
  Longitude: null,
});

const period = (day: string, [from, until]: readonly [string, string]) => ({
  Id: 0,
  DateTimeBegin: `${day}T${from}:00+02:00`,
  DateTimeEnd: `${day}T${until}:00+02:00`,
});

/**
 * Without packages it still gives a record, with an empty Items.
 */
const transactionsOf = (packages: Packages = [], GoodId = 0) => ({
  Id: 0,
  Items: packages.map(([TransferIn, TransferOut, PackingId]) => ({
    Id: 0,
    GoodId,
    PackingId,
    TransferIn,
    TransferOut,
  })),
});

/**
 * Whatever isn't named here stays together in good: weight, size, characteristics and packages,
 * each of which may be absent.
 */
function goodOf({ id, barcode, what, packing, other, ...good }: Good, texts: TutorialTexts) {
  const [Width, Height, Depth] = good.size ?? [0, 0, 0];
  // Each good counts as one part and starts without a trace type. Without another end the spread
  // at the bottom adds nothing, so CounterpartAddress is absent rather than empty.
  return {
    Id: 0,
    GoodId: id,
    Barcode: barcode,
    Contents: texts.goods[what],
    Characteristics: good.characteristics ?? "",
    Packing: packing,
    OriginalPacking: packing,
    Parts: 1,
    Weight: good.weight ?? 0,
    Width,
    Height,
    Depth,
    Notes: "",
    TraceTypeId: 0,
    TracePercentage: 0,
    TraceColor: 0xcccccc,
    UpdateState: 0,
    PackageTransactions: transactionsOf(good.packages, id),
    ...(other && {
      CounterpartAddress: {
        Id: 0,
        ...other,
        CountryCodeCompact: "",
        Premise: "",
        Phone: phoneOf(other),
      },
    }),
  };
}

/** As the office announces them: there may be more than the goods listed. */
const partsOf = ({ parts, goods = [] }: Stop) => parts ?? goods.length;

/** What the office's own template makes of a task. */
function informationOf(stop: Stop, window: readonly string[], { taskTypes, task, order }: TutorialTexts) {
  // A break gets one line with the title of type 0 and no hours, whatever its own type is.
  if (!stop.order) return `${task} ${stop.id}, ${taskTypes[0]}, 0`;
  // The cast only satisfies the compiler. A type without a title would show up as "undefined" in
  // the text.
  const action = taskTypes[stop.type[1] as keyof typeof taskTypes];
  const goods = stop.goods ?? [];
  // The second line takes the packing of the first good, so a stop with an order needs at least
  // one. For stop 24879 it reads "BP 498": five pallets are listed, but the office announces 498
  // parts. The empty last item ends the text with a line break.
  return [
    `${action} ${stop.at.City}, ${task} ${stop.id}, ${order} ${stop.order}`,
    `${goods[0]?.packing} ${partsOf(stop)}`,
    window.map(hourToday).join(" - "),
    "",
  ].join("\r\n");
}

/** As the driver's clock will show it there, which summer time and his own zone may move. */
function hourToday(dateTime: string): string {
  // Wrapped in an object because changeDates returns a bare string unchanged. The offset +02:00
  // stays as written, so on a winter day 08:00 becomes 07:00 on a clock one hour ahead of UTC.
  const moment = new Date(changeDates({ dateTime }).dateTime);
  // getHours and getMinutes read the time in the device's own zone, so the text agrees with the
  // clock beside it.
  return `${twoDigits(moment.getHours())}:${twoDigits(moment.getMinutes())}`;
}
