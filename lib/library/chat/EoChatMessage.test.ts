import { expect, test } from "vitest";
import { parseJson } from "../../helpers/serialization";
import { FakeSession } from "../../testing/fakeSession";
import { EoChatMessage } from "./EoChatMessage";

test("a text goes out under its own number, and its send state outlasts a restart", () => {
  const written = EoChatMessage.new({
    OperatorId: 12,
    Inbound: false,
    ChatMessage: "Bridge closed",
    IsSent: false,
    IsRead: false,
    MomentSent: Date.parse("2026-03-01T12:00:05.900Z"),
  });
  written.RM_ChatMessageSend.IsDirty = true;
  const message = parseJson(written.toJSON(), EoChatMessage) as EoChatMessage;
  const session = new FakeSession();
  const sent = () => JSON.parse(message.RM_ChatMessageSend.getQuorvaMessage(session).toJSON());

  expect([message.RM_ChatMessageSend.IsDirty, message.RM_ChatMessageRead.IsDirty]).toEqual([true, false]);
  expect(sent()).toEqual({
    type: "ChatMessageSend",
    Id: 0,
    Sequence: 0,
    MessageId: written.MessageId,
    MomentSent: expect.stringMatching(/:05[+-]\d\d:\d\d$/),
    ChatMessage: "Bridge closed",
    OperatorId: 12,
  });
  session.CompanySettings.Item.VersionKarvo = "2016.2.9.#0";
  expect(sent()).not.toHaveProperty("OperatorId");
  expect(JSON.parse(message.RM_ChatMessageRead.getQuorvaMessage().toJSON())).toEqual({
    type: "ChatMessageRead",
    Id: 0,
    Sequence: 0,
    MessageId: written.MessageId,
  });
});
