/*
 * Checks how the facts of a shift become the driver's hours, and how those become news for his
 * office. Short texts are turned into facts, which withFact adds one after the other; periodsOf
 * derives the periods from the result, and textOf writes them out again for comparison. Further
 * tests close a shift with closedAt, or pass the periods through newsFor and withNews to see what
 * is told. Times in the texts are minutes since the shift began.
 */
import { expect, test } from "vitest";
import { make } from "../../helpers/make";
import { newsFor, type ToldEntry, withNews } from "./entries";
import { type CompanyRules, type Period, unknownActivity } from "./Period";
import { closedAt, periodsOf, withFact } from "./periods";
import { type FactKind, ShiftFact } from "./ShiftFact";

const minute = 60_000;
const activities: Record<string, number> = {
  none: -2,
  unknown: unknownActivity,
  driving: 2,
  waiting: 4,
  business: 5,
  pause: 8,
  loading: 9,
};
const nameOf = (activityId: number) =>
  Object.keys(activities).find((name) => activities[name] === activityId);

/**
 * These limits decide many rows below: a drive from 10 to 10.5 is under one minute and vanishes,
 * and a stop from 20 to 21 is under two and doesn't interrupt the drive.
 */
const company: CompanyRules = {
  driveId: 2,
  includesDriving: (activityId) => ["driving", "business"].includes(nameOf(activityId) ?? ""),
  shortDriveMs: minute,
  shortStopMs: 2 * minute,
};

/** "10 drives", "10-20 did pause" or, with the minutes that he drove, "10-70 unseen 20" and "10-70 did pause 20". */
function factOf(text: string): ShiftFact {
  // Where the fourth word is missing, driven takes the third. So "10-70 unseen 20" gives 20
  // minutes driven and an unknown activity, as "20" names none, while "10-70 did pause" gives 0,
  // as "pause" is no number. A time without a dash leaves Until at 0.
  const [time = "", kind, detail = "", driven = detail] = text.split(" ");
  const [Moment = 0, Until = 0] = time.split("-").map((minutes) => Number(minutes) * minute);
  const ActivityId = activities[detail] ?? unknownActivity;
  return make(ShiftFact, {
    Kind: kind as FactKind,
    Moment,
    Until,
    ActivityId,
    DrivenMs: (Number(driven) || 0) * minute,
  });
}

/** Since he began with waiting, in the order in which it becomes known. */
function shiftOf(known: string, begin = "0 begins, 0 says waiting") {
  // The order of the text is the order of learning and not of the moments: "40 works loading, 10
  // drives" adds the later fact first. An empty text is filtered out, or it would become a fact
  // without a kind.
  const facts = [begin, known].filter(Boolean).join(", ").split(", ").map(factOf);
  return facts.reduce<ShiftFact[]>((all, fact) => withFact(all, fact, company, 600 * minute), []);
}

const textOf = (periods: ReturnType<typeof periodsOf>) =>
  periods.map(({ activityId, moment }) => `${moment / minute} ${nameOf(activityId)}`).join(", ");

// The last column leaves out the waiting from 0 on, so an empty one means that he just goes on
// waiting. Of 60 unseen minutes with 20 driven, the drive comes last if he went on waiting (70 -
// 20 = 50), and first if he did something else (10 to 30, then loading).
test.each([
  ["drives after he has waited, until he stands", "10 drives, 30 stands", "10 driving, 30 unknown"],
  ["waits at a traffic light", "10 drives, 20 stands, 21 drives", "10 driving"],
  [
    "has said that he stands before his phone noticed it, and soon drives off",
    "10 drives, 20 says pause, 20.1 stands, 21 drives",
    "10 driving, 20 pause, 21 driving",
  ],
  ["moves his truck some metres", "10 drives, 10.5 stands", ""],
  [
    "takes a short break at the wheel",
    "10 drives, 20 stands, 20.5 says pause, 21 drives",
    "10 driving, 20 pause, 21 driving",
  ],
  ["drives on business", "5 says business, 10 drives, 30 stands", "5 business, 30 unknown"],
  ["is on business before his phone notices that he stands", "5 says business, 6 stands", "5 business"],
  [
    "drives from one place of a stop to the other",
    "10 works loading, 15 drives, 20 stands, 30 leaves",
    "10 loading, 30 unknown",
  ],
  [
    "does that while his phone sleeps",
    "10 works loading, 15-40 unseen 10, 50 leaves",
    "10 loading, 50 unknown",
  ],
  [
    "puts away his phone as soon as he has left a stop",
    "10 works loading, 30-90 unseen 20, 31 leaves",
    "10 loading, 31 unknown, 90 unknown",
  ],
  ["leaves a stop while he drives", "10 works loading, 15 drives, 20 leaves", "10 loading, 20 driving"],
  ["leaves a stop for a break", "10 works loading, 20 says pause, 20.1 leaves", "10 loading, 20 pause"],
  [
    "leaves a stop at which he worked already before this shift",
    "10 says loading, 20 leaves loading",
    "10 loading, 20 unknown",
  ],
  ["works at a stop that says nothing of his hours", "10 works, 15 drives", ""],
  ["loads soon after he has arrived", "10 drives, 30 stands, 31 works loading", "10 driving, 30 loading"],
  [
    "loads long after he has arrived",
    "10 drives, 30 stands, 40 works loading",
    "10 driving, 30 unknown, 40 loading",
  ],
  [
    "says later what he did until then",
    "10 drives, 30 stands, 40 works loading, 30-40 did pause",
    "10 driving, 30 pause, 40 loading",
  ],
  [
    "loads before his phone has told of the drive there",
    "40 works loading, 10 drives, 39 stands",
    "10 driving, 39 loading",
  ],
  [
    "has completed his break only after he had driven off",
    "10 works pause, 55 drives, 55 leaves",
    "10 pause, 55 driving",
  ],
  ["was unseen, and hasn't said yet what he did", "10-70 unseen 20", "10 unknown, 70 unknown"],
  [
    "was unseen, and went on before he drove",
    "10-70 unseen 20, 10-70 did waiting 20",
    "50 driving, 70 unknown",
  ],
  [
    "was unseen, and did something else where he drove to",
    "10-70 unseen 20, 10-70 did loading 20",
    "10 driving, 30 loading, 70 unknown",
  ],
  [
    "drives on business all the time while he isn't seen",
    "10 drives, 15 says business, 20-70 unseen 50",
    "10 driving, 15 business, 70 unknown",
  ],
  [
    "drives on business for a part of that",
    "5 says business, 10-70 unseen 20, 10-70 did business 20",
    "5 business, 70 unknown",
  ],
  ["was unseen where he stood", "10-70 unseen", ""],
  ["was unseen while he drove on", "5 drives, 10-70 unseen 59, 70 drives", "5 driving"],
  ["was unseen only by the app", "10-70 unseen 20, 15 drives, 35 stands", "15 driving, 35 unknown"],
])("a driver who %s", (_, known, hours) => {
  const expected = ["0 waiting", hours].filter(Boolean).join(", ");
  expect(textOf(periodsOf(shiftOf(known), company, true))).toBe(expected);
});

// He is unseen from 10 to 90 and drove 30 of those 80 minutes. At a stop from 12 to 60 he has 32
// minutes left beside it, so the rest counts as driving; from 40 to 70 it leaves 50, and he has to
// be asked. A break he named counts for 5 minutes before the question returns.
test.each([
  ["says what he does, and may have driven before it or later", "50 says pause", "10 ?, 50 pause, 55 ?"],
  [
    "works at a stop, and may have driven there or from there",
    "40 works loading, 70 leaves",
    "10 ?, 40 loading, 70 ?",
  ],
  ["has named a break, which lasts for some minutes at least", "12 says pause", "12 pause, 17 ? beside 30"],
  ["is at a stop nearly all the time", "12 works loading, 60 leaves", "10 driving, 12 loading, 60 driving"],
  [
    "may have driven before he was asked what he does",
    "10-50 did pause, 50 says pause",
    "10 ?, 50 pause, 55 ?",
  ],
  ["says that he drove until his break", "10-50 did driving, 50 says pause", "10 driving, 50 pause"],
  [
    "has named no drive when he was asked about one",
    "10-50 did pause -1, 50 says pause",
    "10 pause, 55 ? beside 30",
  ],
  [
    "says what he did last, and then what he did beside the drive",
    "40-90 did loading, 10-90 did waiting 30",
    "60 driving",
  ],
  ["was seen to drive off at last", "60 drives", "60 driving"],
  ["was seen to drive by his phone's service alone", "20 drives, 50 stands", "20 driving, 50 ?"],
])("a driver who isn't seen for 80 minutes, gets as far as in 30, and %s", (_, known, hours) => {
  const periods = periodsOf(shiftOf(`10-90 unseen 30, ${known}`), company, true);
  const asked = ({ activityId, drivenMs }: Period) => {
    if (activityId !== unknownActivity) return nameOf(activityId);
    return drivenMs ? `? beside ${drivenMs / minute}` : "?";
  };
  // The waiting before the gap and whatever begins at its end are left out.
  const told = periods.filter(({ moment }) => moment >= 10 * minute && moment < 90 * minute);
  expect(told.map((period) => `${period.moment / minute} ${asked(period)}`).join(", ")).toBe(hours);
});

// With false as its last argument periodsOf holds back the newest change; the other tables pass
// true to see it.
test.each([
  ["10 drives", "0 waiting"],
  ["10 drives, 30 stands", "0 waiting, 10 driving"],
])("what has only just begun is no news yet (%s)", (known, hours) => {
  expect(textOf(periodsOf(shiftOf(known), company, false))).toBe(hours);
});

test("of whom nobody knows what he does, he drives as soon as he moves", () => {
  expect(textOf(periodsOf(shiftOf("10 drives", "0 begins"), company, false))).toBe("0 unknown, 10 driving");
});

test.each(["30 drives", "10-30 unseen, 30 drives"])(
  "what happens after the clock was set back comes after what seems to lie ahead (%s)",
  (known) => {
    // Now is 20 here, so the drive at 30 seems to lie ahead. It must leave no period behind once
    // the stop at 20 is known.
    const facts = withFact(shiftOf(known), factOf("20 stands"), company, 20 * minute);
    expect(textOf(periodsOf(facts, company, true))).toBe("0 waiting, 20 unknown");
  },
);

test.each([
  ["now", "", "60 waiting"],
  ["when he arrived, where he never said what he did then", "10 drives, 30 stands", "10 driving, 30 driving"],
  ["now, where he has just arrived", "10 drives, 59 stands", "10 driving, 59 driving, 60 driving"],
  [
    "when he last moved his truck, which his office has heard, though nobody knows what he did until then",
    "10 drives, 30 stands",
    "10 driving, 30 unknown",
    40,
  ],
])("the last entry of a shift says until when he worked: %s", (_, known, hours, told = 0) => {
  // Where the stop at 30 was never explained, the unknown period becomes a driving entry that
  // marks the end of his work. A stop at 59 is shorter than shortStopMs at 60, so the shift ends
  // at 60 instead.
  const periods = periodsOf(shiftOf(known), company, true);
  const closed = closedAt(60 * minute, periods, company.shortStopMs, told * minute);
  expect(textOf(closed)).toBe(`0 waiting, ${hours}`);
});

test("a shift in which he never said what he did only ends", () => {
  const periods = periodsOf(shiftOf("", "0 begins"), company, true);
  expect(textOf(closedAt(60 * minute, periods, company.shortStopMs))).toBe("60 none");
});

test("the office hears only what it doesn't know yet, and an entry that was wrong once more", () => {
  // The second stretch repeats ride 0, so it is no change of ride; the third puts him on ride 7
  // from 20 on.
  const rides = [0, 0, 7].map((rideId, i) => [i * 10 * minute, rideId] as const);
  let told: ToldEntry[] = [];
  // What was told is kept from one call to the next, so the four expectations below build on each
  // other and can't be reordered.
  const tell = (known: string) => {
    const news = newsFor(told, periodsOf(shiftOf(known), company, true), rides, true);
    told = withNews(told, news);
    return news.map(
      ({ activityId, moment, rideId, isBegin }) =>
        `${moment / minute} ${nameOf(activityId)} on ${rideId}${isBegin ? ", new" : ""}`,
    );
  };
  expect(tell("")).toEqual(["0 waiting on 0, new", "20 waiting on 7"]);
  expect(tell("10 drives")).toEqual(["10 driving on 0", "20 driving on 7"]);
  // The entry at 20 was told as driving on ride 7. Now nobody knows what he does from 15 on, so it
  // is told again, with the ride he was on at 15, which is 0.
  expect(tell("10 drives, 15 stands")).toEqual(["15 unknown on 0", "20 unknown on 0"]);
  expect(tell("10 drives, 15 stands, 15 says pause")).toEqual(["15 pause on 0", "20 pause on 7"]);
});
