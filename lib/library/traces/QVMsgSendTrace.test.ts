import { expect, test } from "vitest";
import { FakeSession } from "../../testing/fakeSession";
import { EoQVPosition } from "../location/EoQVPosition";
import { EoTrace } from "./EoTrace";

function sent(trace: EoTrace, serverVersion = "2014.4.0.#0") {
  const session = new FakeSession();
  session.CompanySettings.Item.VersionKarvo = serverVersion;
  return JSON.parse(trace.RM_SendTrace.getQuorvaMessage(session).toJSON());
}

test("a scan goes out as it was made, also after a restart", () => {
  const trace = Object.assign(new EoTrace(), {
    GoodId: 1,
    Moment: "2027-03-01T08:00:00+01:00",
    TraceTypeId: 2,
    BarcodeScanned: "871",
    TaskId: 5,
    TaskIdsConsolidated: [5, 6],
    OperatorId: 0,
    Position: EoQVPosition.new("2027-03-01T07:59:00+01:00", 52, 4, 1),
  });
  const message = sent(trace.clone());
  expect(message).toMatchObject({ type: "Traces", Sequence: 0 });
  const { Id, InternalUniqueId, CompanyId, Sequence, UserId, RM_SendTrace, ...fields } = JSON.parse(
    trace.toJSON(),
  );
  expect(message.Traces.Items).toEqual([{ Id: 0, ...fields }]);
  const [old] = sent(trace, "2014.3.9.#0").Traces.Items;
  expect(old).not.toHaveProperty("OperatorId");
  expect(old).not.toHaveProperty("Position");
});

test("a scan without a task, a result or a stop says so", () => {
  const [item] = sent(new EoTrace()).Traces.Items;
  expect(item).toMatchObject({ TaskId: 0, TraceTypeId: 0, TaskIdsConsolidated: [] });
  expect(Object.keys(item)).not.toContain("OperatorId");
});
