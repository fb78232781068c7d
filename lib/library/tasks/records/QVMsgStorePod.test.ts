/*
 * Checks which keys and values a task's message carries once it is written as JSON. `frame` builds
 * a task with input in both Details and Storage, asks its RM_StorePod for the message and parses
 * the JSON again. The tables vary the state, the server version and the operator; the last test
 * works without `frame` and looks up the operator of a task that belongs to another user.
 */
import { expect, test } from "vitest";
import { make } from "../../../helpers/make";
import { fakeTasksSession } from "../../../testing/fakeTasksSession";
import { EoOperator } from "../../lookupTables/EoOperator";
import { EoUser } from "../../session/user/EoUser";
import { EoTask } from "./EoTask";
import { EoTaskGood } from "./EoTaskGood";
import { EoTaskPackageTransaction } from "./EoTaskPackageTransaction";

/**
 * Going through JSON drops fields that are undefined, so the key lists below see just what would
 * be sent.
 */
function frame(state: object, serverVersion = "2016.3.0.#0", operatorId = 70) {
  const task = make(EoTask, { TaskId: 5, UserId: 7, IsAccepted: true, ...state });
  const { Details, Storage } = task;
  Details.Completion.assign({ DateTimeBegin: "2027-03-01T08:00:00+01:00", Name: "Ann", Signature: "drawn" });
  Details.Goods.Items.push(make(EoTaskGood, { GoodId: 1, Parts: 2 }));
  Details.PackageTransactions.Items.push(
    EoTaskPackageTransaction.new({ TransferIn: 0, TransferOut: 0, PackingId: 4 }),
    EoTaskPackageTransaction.new({ TransferIn: 1, TransferOut: 0, PackingId: 5 }),
  );
  // Lies only in the working copy, so the empty Comment in a completed message proves that Storage
  // isn't read for it.
  Storage.Completion.Comment = "not finished";
  const session = fakeTasksSession();
  session.CompanySettings.Item.VersionKarvo = serverVersion;
  session.User.CurrentUserOperatorId = operatorId;
  return JSON.parse(task.RM_StorePod.getQuorvaMessage(session).toJSON());
}

const always = ["Id", "OperatorId", "PackageTransactions", "Sequence", "TaskId", "TaskStateId", "type"];

// A later state wins over an earlier one: busy and started gives 1600, started and completed gives
// 1800.
test.each([
  [{}, 1400, always],
  [{ IsBusy: true }, 1500, always],
  [{ IsBusy: true, IsStarted: true }, 1600, ["Completion", ...always]],
  [
    { IsStarted: true, IsCompleted: true },
    1800,
    ["Completion", ...always, "ReferenceOur", "ReferenceYour", "UpdatedGoods"],
  ],
])("a task in the state %j is sent as %i", (state, taskState, keys) => {
  const message = frame(state);
  expect(message).toMatchObject({ type: "StorePod", TaskId: 5, TaskStateId: taskState, OperatorId: 70 });
  expect(Object.keys(message).sort()).toEqual([...keys].sort());
  // Packing 4 moves no units either way and falls out; packing 5 brings one in and stays.
  expect(message.PackageTransactions.Items).toMatchObject([{ PackingId: 5 }]);
});

test("a start tells only when it was; a completion tells everything but an unknown position", () => {
  const begin = { DateTimeBegin: "2027-03-01T08:00:00+01:00" };
  const started = frame({ IsStarted: true }).Completion;
  expect(started).toMatchObject({
    ...begin,
    Name: "",
    Signature: "",
    DateTimeEnd: "1899-12-30T00:00:00+01:00",
  });
  const completed = frame({ IsCompleted: true });
  expect(completed.Completion).toMatchObject({ ...begin, Name: "Ann", Signature: "drawn", Comment: "" });
  expect(completed.UpdatedGoods.Items).toMatchObject([{ GoodId: 1, Parts: 2 }]);
  expect(started).not.toHaveProperty("Position");
  expect(completed.Completion).not.toHaveProperty("Position");
});

// The first row fails on the version, the second on the operator id, as 0 counts as unknown.
test.each([
  ["2016.2.9.#0", 70],
  ["2016.3.0.#0", 0],
])("a server of version %s hears nothing of operator %i", (serverVersion, operatorId) => {
  expect(frame({}, serverVersion, operatorId)).not.toHaveProperty("OperatorId");
});

test("a colleague's task goes out in his name", () => {
  const session = fakeTasksSession();
  const task = make(EoTask, { TaskId: 5, UserId: 8, IsCompleted: true });
  const operatorId = () => task.RM_StorePod.getQuorvaMessage(session).OperatorId;
  task.Details.OperatorId = 80;
  // Nothing leads from user 8 to an operator yet, so the one stored with the task counts.
  expect(operatorId()).toBe(80);
  session.Users.ByUserId = (id) => (id === 8 ? make(EoUser, { Username: "ann" }) : undefined);
  session.Operators.Item.Items = [
    EoOperator.new({ Cypher: "", LoginName: "jan", OperatorId: 70 }),
    EoOperator.new({ Cypher: "", LoginName: "ann", OperatorId: 81 }),
  ];
  // User 8 is now ann, whose login name leads to 81; that goes before the stored 80.
  expect(operatorId()).toBe(81);
});
