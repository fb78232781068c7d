/*
 * Checks what a trace's message contains for newer and older servers, and which messages have to
 * wait for an earlier one. The messages are built without a connection, from a fake session that
 * supplies the server's version.
 */
import { expect, test } from "vitest";
import { EarlierMessages, itemShouldBeSendNow } from "../../base/sendQueue/sendPass";
import { make } from "../../helpers/make";
import { FakeSession } from "../../testing/fakeSession";
import { EoQVPosition } from "../location/EoQVPosition";
import { EoTrace } from "./EoTrace";

/**
 * The way through JSON drops undefined fields, so the tests see just what would be sent. The
 * default version is new enough for the operator and the position.
 */
function sent(trace: EoTrace, serverVersion = "2014.4.0.#0") {
  const session = new FakeSession();
  session.CompanySettings.Item.VersionKarvo = serverVersion;
  return JSON.parse(trace.RM_SendTrace.getQuorvaMessage(session).toJSON());
}

test("a scan goes out as it was made, also after a restart", () => {
  const trace = make(EoTrace, {
    GoodId: 1,
    Moment: "2027-03-01T08:00:00+01:00",
    TraceTypeId: 2,
    BarcodeScanned: "871",
    TaskId: 5,
    TaskIdsConsolidated: [5, 6],
    OperatorId: 0,
    Position: EoQVPosition.new({
      DateTimeUTC: "2027-03-01T07:59:00+01:00",
      Latitude: 52,
      Longitude: 4,
      Source: 1,
    }),
  });
  const message = sent(trace.clone());
  expect(message).toMatchObject({ type: "Traces", Sequence: 0 });
  // What the trace keeps for itself is taken off; all the rest must arrive unchanged, including an
  // operator id of 0.
  const { Id, InternalUniqueId, CompanyId, Sequence, UserId, RM_SendTrace, ...fields } = JSON.parse(
    trace.toJSON(),
  );
  expect(message.Traces.Items).toEqual([{ Id: 0, ...fields }]);
  const [old] = sent(trace, "2014.3.9.#0").Traces.Items;
  expect(old).not.toHaveProperty("OperatorId");
  expect(old).not.toHaveProperty("Position");
});

test("a scan without a task, a result or a stop says so", () => {
  // A missing task and a missing result both become 0, while a missing operator is left out.
  const [item] = sent(new EoTrace()).Traces.Items;
  expect(item).toMatchObject({ TaskId: 0, TraceTypeId: 0, TaskIdsConsolidated: [] });
  expect(Object.keys(item)).not.toContain("OperatorId");
});

test("of two results for one good the later never overtakes the earlier; other goods don't wait", () => {
  const scan = (values: Partial<EoTrace>) => make(EoTrace, values).RM_SendTrace;
  const conditions = { checkOnly: false, inTransit: false, logoffPending: false, isNewToLine: false };
  const now = { ...conditions, now: Date.now(), isHeldUp: false };
  const earlier = new EarlierMessages();
  for (const lost of [scan({ GoodId: 7, BarcodeScanned: "B7" }), scan({ GoodId: -1, BarcodeScanned: "X" })]) {
    Object.assign(lost, { IsDirty: true, LastSendAttempt: now.now, NrOfSendAttempts: 1 });
    earlier.add(lost, itemShouldBeSendNow(lost, now));
  }
  // The first waits because good 7 is the subject, whatever barcode was read. The second names no
  // good, so its barcode "X" is the subject. Good 8 and barcode "Y" have no earlier message.
  const later = [
    scan({ GoodId: 7, BarcodeScanned: "ZQG0000000007" }),
    scan({ GoodId: -1, BarcodeScanned: "X" }),
    scan({ GoodId: 8, BarcodeScanned: "B8" }),
    scan({ GoodId: -1, BarcodeScanned: "Y" }),
  ];
  expect(later.map((message) => earlier.holdUp(message))).toEqual([true, true, false, false]);
});
