/*
 * Pins down what readMessage makes of messages that are incomplete or loosely typed. The table at
 * the start draws the line between a message that is refused as broken and one that passes. The
 * tests after it show how null and texts turn into the types of the fields, down to the items of
 * nested lists. The last check goes through QuorvaMessage instead, from raw JSON to the entity.
 */
import { expect, test } from "vitest";
import type { RecordClass } from "../../helpers/fieldRegistry";
import { EoQVResponseSettingsOperator } from "../lookupTables/EoOperatorSettings";
import { EoQVResponsePackingList } from "../lookupTables/EoPacking";
import { EoQVResponseVehicles } from "../lookupTables/EoVehicle";
import { EoQVResponseQuestionnaires } from "../questionnaires/EoQVResponseQuestionnaires";
import { EoQVResponseSettingsCompany } from "../session/companySettings/EoQVResponseSettingsCompany";
import { EoQVNotifyGoodsChanged } from "../tasks/records/EoQVNotifyGoodsChanged";
import { EoQVResponseTasks } from "../tasks/records/EoQVResponseTasks";
import { EoQVChallenge } from "./loginMessages";
import { QuorvaMessage } from "./QuorvaMessage";
import { readMessage } from "./receivedMessages";

// Each row gives a class, fields that leave its message broken, and fields that are enough. A null
// in place of the vehicles or their Items passes, while [] or a text there doesn't. An answer with
// questionnaires may lack them if its Success is "irFailure".
test.each<[RecordClass, object, object]>([
  [EoQVChallenge, {}, { Challenge: "0a1b" }],
  [EoQVResponseSettingsCompany, { Settings: "?" }, { ChatEnabled: true }],
  [EoQVResponseSettingsOperator, {}, { OperatorId: 7 }],
  [EoQVResponseVehicles, { Vehicles: [] }, { Vehicles: null }],
  [EoQVResponseVehicles, { Vehicles: { Items: "" } }, { Vehicles: { Items: null } }],
  [EoQVResponsePackingList, { PackingList: "cut o" }, { PackingList: { Items: [] } }],
  [EoQVResponseQuestionnaires, { QuestionnaireId: 7 }, { QuestionnaireId: 7, Questionnaires: "[]" }],
  [EoQVResponseQuestionnaires, { QuestionnaireId: 7, Questionnaires: "[{" }, { Success: "irFailure" }],
])("%o lacks what it is for in %j, and has it in %j", (type, broken, whole) => {
  const read = (message: object) => readMessage(type, { type: type.name, ...message }, true);
  expect(() => read(broken)).toThrow("Received a broken");
  expect(read(whole)).toBeInstanceOf(type);
});

test("a server may write null for what it doesn't have, at any depth", () => {
  const Goods = { Items: [{ GoodId: 1, Barcode: null, Parts: null, TracePercentage: 100 }, null] };
  const notice = readMessage(EoQVNotifyGoodsChanged, { type: "NotifyGoodsChanged", Goods, Id: 5 });
  // The null entry is dropped, Parts falls back to 0, and Contents, which the message doesn't
  // mention, becomes an empty text.
  expect(notice.Goods?.Items).toMatchObject([{ GoodId: 1, Parts: 0, Contents: "" }]);
  // Changes holds only what came with a value. A default such as Parts 0 would look here like a
  // change that the server never sent.
  expect(notice.Changes).toEqual([{ GoodId: 1, TracePercentage: 100 }]);
});

test("a server may write numbers and truth values as texts", () => {
  const read = <T extends object>(type: RecordClass<T>, message: object) =>
    readMessage(type, { type: type.name, ...message });
  const Goods = { Items: [{ GoodId: "1", Barcode: "007", TracePercentage: "100", Weight: "?" }] };
  const task = { TaskId: "5", TaskTypeIdEx: "12", OperatorId: "", Goods };
  const { Tasks } = read(EoQVResponseTasks, { Tasks: { Items: [task] } });
  expect(Tasks.Items).toMatchObject([{ TaskId: 5, TaskTypeIdEx: 12, OperatorId: null }]);
  // "007" keeps its zeros because Barcode is a text field, while "100" becomes a number. "?" can't
  // be read as one and gives 0.
  expect(Tasks.Items[0]?.Goods.Items).toMatchObject([{ Barcode: "007", TracePercentage: 100, Weight: 0 }]);

  // Plain truthiness would take "False" and "0" for true, since neither text is empty.
  const settings = {
    OperatorId: "7",
    ActivitiesEnabled: "True",
    CameraEnabled: "False",
    ScannerEnabled: "0",
  };
  expect(read(EoQVResponseSettingsOperator, settings)).toMatchObject({
    OperatorId: 7,
    ActivitiesEnabled: true,
    CameraEnabled: false,
    ScannerEnabled: false,
  });
  // An empty one says nothing.
  expect(read(EoQVResponseSettingsOperator, { OperatorId: 7, ActivitiesEnabled: "" }).ActivitiesEnabled).toBe(
    false,
  );
  const [message] = QuorvaMessage.getAllMessagesFromJson('{"type":"Result","Id":"7"}');
  expect(message?.quorvaEntity?.Id).toBe(7);
});
