/*
 * Drives the chat page through the whole shell under fake time. Messages of the office enter by
 * the session's chat and taps go through the page's elements, after which the tests compare the
 * open dialog, the unread count and the listed texts. A new shell is opened before each test. The
 * helpers that tap and write let 500 ms of fake time pass, so that dialogs and redraws have caught
 * up before anything is compared.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { EoChatMessage } from "../../../lib/library/chat/EoChatMessage";
import { $ } from "../../helpers/elements";
import type { Shell } from "../../kvoUILib";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";

const minute = 60_000;
let shell: Shell;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
});

const pass = (milliseconds = 500) => vi.advanceTimersByTimeAsync(milliseconds);

async function tap(selector: string) {
  $(selector).all[0]?.click();
  await pass();
}

const received = (text: string, isRead = false, minutesAgo = 0) =>
  EoChatMessage.new({
    OperatorId: 1,
    Inbound: true,
    ChatMessage: text,
    IsSent: true,
    IsRead: isRead,
    MomentSent: Date.now() - minutesAgo * minute,
  });

async function officeWrites(...texts: string[]) {
  await Promise.all(texts.map((text) => shell.Session.Chat.addInBoundMessage(received(text))));
  await pass();
}

const asked = () => $("#notification.visible #notificationMessage span").all[0]?.textContent;
/** Their texts, from top to bottom. */
const listed = (selector: string) =>
  [...$(selector)].map(({ childNodes }) => [...childNodes].find((node) => node instanceof Text)?.data);

test("whoever works on another page is asked about each message; 'Respond' leads to them all, and writing back reads them", async () => {
  // Nothing is stored there.
  logIn(shell, { InTutorialMode: true });
  // All three arrive at once, yet one dialog shows at a time and the others wait. The tags in the
  // first text must appear as characters, not as markup.
  await officeWrites("<b>1</b>", "2", "3");
  expect([asked(), shell.Session.Chat.UnreadCount]).toEqual(["<b>1</b>", 3]);
  await tap("#btnNotification1");
  expect([asked(), shell.CurrentPage, shell.Session.Chat.UnreadCount]).toEqual(["2", "tasks", 2]);
  await tap("#btnNotification2");
  expect([asked(), shell.CurrentPage]).toEqual([undefined, "chat"]);
  expect(listed("#chatMessagesContainer > .chatIn").toSorted()).toEqual(["2", "3", "<b>1</b>"]);

  // Message 3 is still unread here: answering 2 closed its dialog without confirming it. Message 4
  // meets an open chat page, so it brings no dialog.
  await officeWrites("4");
  expect([asked(), listed(".chatIn:has(.unAckMsg)").toSorted()]).toEqual([undefined, ["3", "4"]]);
  await tap(".chatIn:has(.unAckMsg)");
  expect([shell.Session.Chat.UnreadCount, listed(".chatIn:has(.unAckMsg)")]).toEqual([1, ["3"]]);

  ($("#chatInput").all[0] as HTMLInputElement).value = "OK";
  await tap("#btnSendChatMsg");
  expect([shell.Session.Chat.UnreadCount, listed(".chatIn:has(.unAckMsg)")]).toEqual([0, []]);
});

test("what he has left unanswered is asked again at his next start, the newest at most", async () => {
  const { Chat } = shell.Session;
  // Message i is 10 - i minutes old, so 7 is the newest. Six are unread, as 5 has been read; the
  // last five of these are 2, 3, 4, 6 and 7, which leaves 1 as the one unread message at the end.
  for (let i = 1; i <= 7; i++) Chat.Items.push(received(`${i}`, i === 5, 10 - i));
  logIn(shell, { InTutorialMode: true });
  await pass();
  const seen: unknown[] = [];
  while (asked()) {
    seen.push(asked());
    await tap("#btnNotification1");
  }
  expect([seen, Chat.UnreadCount]).toEqual([["2", "3", "4", "6", "7"], 1]);
});

test("whoever put the phone away while he scans goods is not disturbed, and finds the message unread", async () => {
  logIn(shell, { InTutorialMode: true });
  vi.spyOn(shell, "CurrentPage", "get").mockReturnValue("colli");
  shell.ApplicationPaused = true;
  await officeWrites("1");
  expect([asked(), shell.Session.Chat.UnreadCount]).toEqual([undefined, 1]);
});

test("what both have read an hour ago stands apart, but never the last two", () => {
  const { Chat } = shell.Session;
  // The last two are e and f by their place in the list, though d is newer. Of the other four, b
  // is unread and d is only 59 minutes old, so a and c count as old. Within each part the time
  // sent decides the order.
  Chat.Items.push(
    received("a", true, 90),
    received("b", false, 80),
    received("c", true, 70),
    received("d", true, 59),
    received("e", true, 65),
    received("f", true, 64),
  );
  logIn(shell);
  // Nobody sees it yet.
  expect(listed(".oldchat > *")).toEqual([]);
  shell.CurrentPage = "chat";
  expect(listed(".oldchat > *")).toEqual(["c", "a"]);
  expect(listed("#chatMessagesContainer > .chatIn")).toEqual(["d", "f", "e", "b"]);
});

test("nobody sends what another driver had begun to write", async () => {
  logIn(shell);
  shell.CurrentPage = "chat";
  const [field] = $("#chatInput").all as [HTMLInputElement];
  field.value = " I quit ";
  field.dispatchEvent(new Event("input"));
  const charactersLeft = () => $("#chatCharactersLeft").all[0]?.textContent;
  expect(charactersLeft()).toBe("249");
  shell.Session.Chat.Items.length = 0;
  logOut(shell);
  expect([field.value, charactersLeft()]).toEqual(["", "255"]);
});
