/*
 * Pins down the JSON text that the server gets for an activity event, once with a simulated iPhone
 * and once with an Android phone, and shows that an event with an empty moment may be purged.
 */
import { expect, onTestFinished, test } from "vitest";
import { KVOPosition } from "../../base/KVOPosition";
import { unixTimestampToISODate } from "../../helpers/dates";
import { make } from "../../helpers/make";
import { androidPhone, iPhone, SimulatedPhone } from "../../testing/simulatedPhone";
import { EoActivityEvent } from "./EoActivityEvent";

/**
 * Months count from 0, so this is 4 October 2021, 07:00 UTC: the same instant as the event's 08:00
 * at +01:00.
 */
const timestamp = Date.UTC(2021, 9, 4, 7);

test.each([
  ["an iPhone", iPhone(), 2],
  ["an Android phone", androidPhone(), 1],
])("the office gets an event as it is, with the place that %s found", (_, device, source) => {
  const phone = new SimulatedPhone({ device });
  onTestFinished(() => phone.remove());
  const event = make(EoActivityEvent, {
    ActivityId: -1,
    Moment: "2021-10-04T08:00:00+01:00",
    OperatorId: 5,
    MobileDeviceCode: "255",
    OrderedBy: 1798009200000,
    TaskId: 7,
    Position: KVOPosition.new({ coords: { latitude: 52.1, longitude: 4.3 }, timestamp }),
  });
  // Compared as text, so the order of the keys counts too: sorted, with the lower-case "type"
  // last. Fields that the event above leaves out, such as RideId, appear with their defaults.
  expect(event.RM_ActivityChanged.getQuorvaMessage().toJSON()).toBe(
    '{"ActivityId":-1,"ExplicitChosen":false,"FloatingBeforeMoment":false,"Id":0,"MobileDeviceCode":"255",' +
      '"Moment":"2021-10-04T08:00:00+01:00","OperatorId":5,"OperatorIdSecond":0,"OrderedBy":1798009200000,' +
      `"Position":{"DateTimeUTC":"${unixTimestampToISODate(timestamp)}","Latitude":52.1,"Longitude":4.3,` +
      `"Source":${source}},"RideId":0,"Sequence":0,` +
      '"ShiftBeginNew":false,"TaskId":7,"type":"ActivityChanged"}',
  );
});

test("an event without a moment is never sent", () => {
  expect(make(EoActivityEvent, { Moment: "" }).CanBePurged).toBe(true);
  expect(new EoActivityEvent().CanBePurged).toBe(false);
});
