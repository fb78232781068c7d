/*
 * Sends one chat message in each direction between the app and the simulated back-end and waits
 * until the other side has it. The first test types and taps as a driver; the second lets the
 * back-end write, follows the notification to the chat page and waits for the read mark. Both look
 * the message up on the server by its text.
 */
import { Test, TestGroup } from "../../lib/selftest/runner/registration";
import { addColleague, UITestGroupBase } from "./UITestGroupBase";

const toServer = "Simulated chat message client->server";
const toDriver = "Simulated chat message server->client";

@TestGroup
export class ChatTests extends UITestGroupBase {
  constructor() {
    super("Chat", "Integration test for chatmessages", false);
  }

  @Test({
    Name: "Send chatmessage",
    Description: "Sends a chatmessage and checks received data",
    MaxDurationMs: 80_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(true, true, addColleague),
  })
  async SendMessage() {
    await this.answerActivityStartupQuestions(true);
    await this.tap(".btnChat");
    await this.untilPageBecomesActive("chat");
    await this.enter("#chatInput", toServer);
    await this.tap("#btnSendChatMsg");
    await this.conditionToBecomeTrue(() => this.#onServer(toServer) !== undefined);
  }

  /** The driver looks at something else when the office writes. */
  @Test({
    Name: "Receive chatmessage",
    Description: "Receives a chatmessage and checks if read confirmation is received",
    MaxDurationMs: 360_000,
    Requirements: UITestGroupBase.GetSimulatedSessionRequirements(false, false),
  })
  async ReceiveMessage() {
    await this.showPage("index");
    this.Server.sendChatMessage(this.Session.OperatorSettings.Item.OperatorId, toDriver);
    await this.reads("#notificationMessage", toDriver);
    await this.takeScreenshot();
    // Nothing here taps the chat button: confirming the notification is what has to lead to the
    // chat.
    await this.confirm();
    await this.untilPageBecomesActive("chat");
    // While the server has no such message this is undefined, so the wait simply goes on.
    await this.conditionToBecomeTrue(() => this.#onServer(toDriver)?.IsRead);
    for (const page of ["index", "stateinfo", "contacts"] as const) {
      await this.showPage(page);
      await this.takeScreenshot();
    }
  }

  #onServer(text: string) {
    return this.ServerData.ChatMessages.find(({ ChatMessage }) => ChatMessage === text);
  }
}
