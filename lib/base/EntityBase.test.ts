/*
 * Pins down how records behave when they are written, read back, filled from loose data and
 * merged. The small classes cover the kinds of field that matter: plain values, a nested record, a
 * list record, a class given by name and arrays of one and two dimensions. The later tests add
 * what queued records and messages put on top, namely send state and a type name.
 */
import { expect, test } from "vitest";
import { field, registered, sensitiveField } from "../helpers/fieldRegistry";
import { make } from "../helpers/make";
import { CompanyBasedQVRetryableEntity } from "./CompanyBasedQVRetryableEntity";
import { EntityBase } from "./EntityBase";
import { ItemCollectionEntityBase, itemsOf } from "./ItemCollectionEntityBase";
import { QuorvaMsgEntityBase } from "./QuorvaMsgEntityBase";
import { QuorvaRetryableMsgDefinitionBase } from "./QuorvaRetryableMsgDefinitionBase";

class EoGood extends EntityBase {
  @field("int") Amount = 1;
  @field("string") Name = "";
  @field("bool") Done = false;
  @sensitiveField("string") Secret = "";
}

@itemsOf(EoGood)
class EoGoods extends ItemCollectionEntityBase<EoGood> {}

class EoVisit extends EntityBase {
  @field(EoGoods) Goods = new EoGoods();
  @field(EoGood) Extra: EoGood | null = null;
  /**
   * Names its class as text, since that class is declared further down and would not exist yet
   * when this decorator runs.
   */
  @field("EoAnswer") Answer: EntityBase | null = null;
  @field("int[]") Numbers: number[] = [];
  @field(EoGood, 2) Pallets: EoGood[][] = [];
  notAField = "own";
}

@registered
class EoAnswer extends EntityBase {
  @field("string") Text = "";
}

test("a record is written with its registered fields in ordinal order and comes back equal", () => {
  const visit = new EoVisit();
  visit.Goods.Items = [make(EoGood, { Id: 3, Name: 'a"é\n', Amount: -0 })];
  visit.Answer = make(EoAnswer, { Text: "yes" });
  visit.Pallets = [[new EoGood()], []];
  visit.notAField = "changed";
  // Ordinal order puts the inherited `Id` between `Done` and `Name`, not first. The amount of -0
  // is written as 0.
  const goods = '{"Amount":0,"Done":false,"Id":3,"Name":"a\\"é\\n","Secret":""}';
  const empty = '{"Amount":1,"Done":false,"Id":0,"Name":"","Secret":""}';
  expect(visit.toJSON()).toBe(
    `{"Answer":{"Id":0,"Text":"yes"},"Extra":null,"Goods":{"Id":0,"Items":[${goods}]},"Id":0,"Numbers":[],"Pallets":[[${empty}],[]]}`,
  );

  const copy = visit.clone();
  expect(copy.Equals(visit)).toBe(true);
  expect(copy.Goods.Items[0]).toBeInstanceOf(EoGood);
  expect(copy.Answer).toBeInstanceOf(EoAnswer);
  // An unregistered property is not in the JSON, so the copy has the value of its own initializer
  // and not "changed".
  expect(copy.notAField).toBe("own");
});

test("a value of the wrong kind is converted or left out, and never breaks a record", () => {
  const visit = new EoVisit();
  const goods = visit.Goods;
  visit.assign({
    Goods: null,
    Extra: { Amount: "12 pieces", Name: 7, Done: "false", Other: 1 },
    Numbers: "1,2",
  });
  // The null did not replace the list record: the same object is still there, so code that holds
  // it keeps seeing the visit's goods.
  expect(visit.Goods).toBe(goods);
  expect(visit.Extra).toMatchObject({ Amount: 12, Name: "7", Done: false });
  expect(visit.Numbers).toBe("1,2");
  visit.assign({ Goods: "none", Extra: { Name: null }, Answer: "none" });
  expect(visit.Answer).toBeNull();
  expect(visit.Goods).toBe(goods);
  // Null is taken over by a text field, unlike by `Goods`, which keeps its record.
  expect(visit.Extra?.Name).toBeNull();
});

// The amount was 5 on the server and the driver made it 6, so the server's 7 is ignored. The name
// still equals the old "box", so "crate" is taken over. One changed field is enough for the answer
// true.
test("a server update is taken over only where the driver changed nothing", () => {
  const good = (Amount: number, Name: string) => make(EoGood, { Amount, Name });
  const working = good(6, "box");
  expect(EntityBase.mergeFieldProperties(good(5, "box"), good(7, "crate"), working)).toBe(true);
  expect(working).toMatchObject({ Amount: 6, Name: "crate" });
});

test("a queued record carries its send state through its stored form", () => {
  class QVMsgVisit extends QuorvaRetryableMsgDefinitionBase {}
  class EoQueued extends CompanyBasedQVRetryableEntity {
    @field() readonly RM_Visit = new QVMsgVisit(this);
  }
  const queued = new EoQueued();
  queued.RM_Visit.DirtySequence = 4;
  const restored = queued.clone();
  expect(restored.QuorvaMessageTypes).toEqual([restored.RM_Visit]);
  expect(restored.RM_Visit.DirtySequence).toBe(4);
  // The retry record must point at the copy; if it still pointed at the original, it would speak
  // for the wrong record.
  expect(restored.RM_Visit.Item).toBe(restored);
  expect(restored.RM_Visit.SendReference).toBe(`QVMsgVisit_${queued.InternalUniqueId}`);
});

test("a message travels under its class name", () => {
  class EoQVNotifyVisit extends QuorvaMsgEntityBase {}
  // The type is the class name without its leading `EoQV`. It comes last because lower case sorts
  // after upper case in ordinal order.
  expect(new EoQVNotifyVisit().toJSON()).toBe('{"Id":0,"Sequence":0,"type":"NotifyVisit"}');
});
