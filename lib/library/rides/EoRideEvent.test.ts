/*
 * Checks the JSON that a ride event turns into when it is sent. `sent` asks the event's own
 * RM_ChangeOfRide for the message, with a fake session in which the server version is set, so the
 * tests need no server.
 */
import { expect, test } from "vitest";
import { parseJson } from "../../helpers/serialization";
import { FakeSession } from "../../testing/fakeSession";
import { RideEventType } from "./EoQVChangeOfRide";
import { EoRideEvent } from "./EoRideEvent";
import { EoRidePosition } from "./EoRidePosition";

const moment = Date.parse("2021-10-04T06:14:58.900Z");

function sent(event: EoRideEvent, serverVersion = "2016.3.0.#0") {
  const session = new FakeSession();
  session.CompanySettings.Item.VersionKarvo = serverVersion;
  return JSON.parse(event.RM_ChangeOfRide.getQuorvaMessage(session).toJSON());
}

test("the end of a ride goes out as it was entered, also after a restart", () => {
  const position = EoRidePosition.new({ longitude: 4.5, latitude: 52.1, timestamp: moment }, 1);
  const event = EoRideEvent.new({
    CompanyId: 1,
    OperatorId: 12,
    RideId: 7,
    Moment: moment,
    MileageKms: 100200.5,
    EventType: RideEventType.EndOfRide,
    Position: position,
  });
  // The round trip through JSON plays the restart: the parsed copy needs a working RM_ChangeOfRide
  // and Position of its own.
  const restarted = parseJson(event.toJSON(), EoRideEvent) as EoRideEvent;
  const message = sent(restarted);
  // The 58.900 seconds of the event must come out as :58, so milliseconds are cut off, not
  // rounded. Any offset from UTC will do.
  expect(message).toEqual({
    type: "ChangeOfRide",
    Id: 0,
    Sequence: 0,
    OperatorId: 12,
    RideId: 7,
    EventType: 200,
    MileageKms: 100200.5,
    Moment: expect.stringMatching(/:58[+-]\d\d:\d\d$/),
    Position: {
      Id: 0,
      DateTimeUTC: "Mon, 04 Oct 2021 06:14:58 GMT",
      Latitude: 52.1,
      Longitude: 4.5,
      Source: 1,
    },
  });
  // 2016.2.9 is too old to take an operator, so the number is left out although the event has it.
  expect(sent(restarted, "2016.2.9.#0")).not.toHaveProperty("OperatorId");
});

test("without an odometer reading the event carries the time at which it was made", () => {
  const before = Date.now();
  const event = EoRideEvent.new({ CompanyId: 1, RideId: 7 });
  expect(event.Moment).toBeGreaterThanOrEqual(before);
  expect(sent(event)).toMatchObject({ EventType: 100, MileageKms: 0 });
  expect(sent(event)).not.toHaveProperty("OperatorId");
});
