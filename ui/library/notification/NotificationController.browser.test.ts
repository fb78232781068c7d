/*
 * Drives the dialogs of a real page on a simulated clock. Each test gets a new shell, makes its
 * requests through the controller, lets time pass so that they show, and then taps, types or logs
 * out as a driver would. What it expects is read from the page or from the callbacks. A request
 * shows nothing before the clock has moved, so the order is to ask, to pass, and only then to tap.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { EndedError } from "../../../lib/base/KVOError";
import { Barcode } from "../../../lib/library/traces/Barcode";
import { eventually } from "../../../lib/testing/eventually";
import { SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { $ } from "../../helpers/elements";
import { logIn, logOut, openShell, useFakeTime } from "../../testing/openShell";
import type { UILibrary } from "../interface/UILibrary";
import "../../../pages/style/kvoui.css";
import type { NotificationController } from "./NotificationController";
import type { INotificationInputQueryOptions } from "./NotificationInputQueryDef";

let shell: UILibrary;
let dialogs: NotificationController;

useFakeTime();
beforeEach(async () => {
  shell = await openShell();
  dialogs = shell.Notifications;
});

/**
 * 100 ms is well past the 10 ms after which a request shows and the 1 ms after which a changed one
 * is redrawn. The async variant also lets promises settle between the timers.
 */
const pass = (ms = 100) => vi.advanceTimersByTimeAsync(ms);
const shown = (selector: string) => $(selector).all[0]?.textContent?.trim() ?? "";
/**
 * Needs the visible layer, so it is empty as soon as no dialog shows.
 */
const title = () => shown("#notification.visible #notificationTitle");
/** The buttons that can be tapped. */
const buttons = () =>
  [...$("#notificationContent .button:not(.hidden, .disabled)")]
    .filter((button) => button.checkVisibility())
    .map((button) => button.textContent?.trim() || button.id);
const input = () => $("#notificationInput").all[0] as HTMLInputElement;

/**
 * A selector that finds nothing makes this do nothing, without an error; what follows a tap has to
 * prove that it worked.
 */
async function tap(selector: string) {
  $(selector).all[0]?.click();
  await pass();
}
const ok = () => tap("#btnNotification2");
const cancel = () => tap("#btnNotification1");

/**
 * Setting the value fires no event by itself, and the dialog would not notice. The event bubbles
 * as a real one does, so listeners higher up hear it too.
 */
function type(value: string) {
  input().value = value;
  input().dispatchEvent(new Event("input", { bubbles: true }));
}

test("requests show one after another, those of lowest priority last", async () => {
  const answers: string[] = [];
  for (const [name, LowestPriority] of [["later", true], ["a"], ["b"]] as const) {
    // Each callback notes the title that it sees. The next dialog shows before the callback runs,
    // so "a" already sees "b", and the last one sees no title.
    dialogs
      .showNotification({ title: name, LowestPriority })
      .messageRead(() => answers.push(`${name}, then ${title()}`));
  }
  await pass();
  const captions: string[] = [];
  // The captions are read before each tap: "Next" while others wait, "OK" on the last.
  while (dialogs.Showing) {
    captions.push(...buttons());
    await ok();
  }
  expect(answers).toEqual(["a, then b", "b, then later", "later, then "]);
  expect(captions).toEqual(["Next", "Next", "OK"]);
});

test("exactly true drops what waits; the promise of a callback does not, nor does a cancel", async () => {
  for (const name of ["a", "b", "c", "d"]) {
    const definition = dialogs.askForConfirmation({ title: name }).cancelled(() => true);
    // "a" answers with a promise of true, so "b" still comes. Cancelling "b" returns true without
    // effect, so "c" comes. Confirming "c" returns plain true, and "d" is dropped unseen.
    definition.confirmed(name === "a" ? async () => true : () => true);
  }
  await pass();
  await ok();
  await cancel();
  expect(title()).toBe("c");
  await ok();
  expect(title()).toBe("");
});

test("a caller changes his request or takes it back, and a logoff ends them all, without an answer", async () => {
  const answer = vi.fn();
  const ask = (name: string) =>
    dialogs.askForConfirmation({ title: name }).confirmed(answer).cancelled(answer);
  // All three share one callback for both answers, so a single call from any of them would fail
  // the test.
  const [a, b] = [ask("a"), ask("b"), ask("c")];
  await pass();
  a.options.title = "changed";
  await pass();
  expect(title()).toBe("changed");
  // "b" is still waiting and just leaves the queue; "a" is on the screen and makes way for "c" at
  // once, which is why no time has to pass before the title is read.
  b.cancel();
  a.cancel();
  expect(title()).toBe("c");
  logOut(shell);
  await pass();
  expect(dialogs.Showing).toBe(false);
  expect(answer).not.toHaveBeenCalled();
});

test("whoever awaits an answer gets it, or hears that none will come", async () => {
  const ask = () => dialogs.askForConfirmation({ title: "a" });
  const questions = [ask(), ask(), ask(), ask()];
  // The catch is attached at once, so that no rejection goes unhandled, and it keeps the class of
  // the error for comparing.
  const answers = questions.map((question) => question.answer().catch((error) => error.constructor));
  // Taken back before anything shows. Of the others the first is confirmed, the second cancelled,
  // and the fourth is on the screen when the logoff ends it.
  questions[2]?.cancel();
  await pass();
  await ok();
  await cancel();
  logOut(shell);
  expect(await Promise.all(answers)).toEqual([true, undefined, EndedError, EndedError]);
});

test("answers are told in the order in which the driver gave them, also before that of a list", async () => {
  const answers: string[] = [];
  dialogs.askForConfirmation({ title: "Damaged?" }).confirmed(() => answers.push("yes"));
  const places = { collection: [{ name: "Warehouse" }], columnPropertyNames: ["name" as const] };
  dialogs.showSelectList(places).selected((place) => answers.push(place?.name ?? ""));
  await pass();
  // Called directly, without letting time pass in between: the first answer is still untold when
  // the list is answered. The list is on the page already, since closing a dialog shows the next
  // one in the same call.
  dialogs.onBtnFooter2Click();
  $(".entryRow").all[0]?.click();
  dialogs.onBtnFooter2Click();
  await pass();
  expect(answers).toEqual(["yes", "Warehouse"]);
});

test("a dialog that can't be shown makes way for the next one", async () => {
  // Without a collection the list fails while it is being set up. The controller catches that,
  // takes the request back and so comes to the next one.
  dialogs.showSelectList({ title: "broken", collection: null as never, columnPropertyNames: [] });
  dialogs.showNotification({ title: "next" });
  await pass();
  expect(title()).toBe("next");
});

test("texts show as they are written; of markup only formatting is left", async () => {
  dialogs.showNotification({ title: "<b>1</b>\n2", content: "<i>a</i>\nb" });
  dialogs.showNotification({ content: "<b onclick='x()'>c</b><script>d</script>", isHtmlContent: true });
  await pass();
  // The tags are part of the text content, which shows that they were put in as text. Read as
  // markup, the title would be "1" and "2" without them.
  expect([title(), shown("#notificationMessage")]).toEqual(["<b>1</b>\n2", "<i>a</i>\nb"]);
  await ok();
  // What cleans it is loaded only now.
  await eventually(() => expect($("#notificationMessage .markup").all[0]?.innerHTML).toContain("<b>c</b>"));
});

const vehicles = [{ plate: "<b>AB-12</b>", icon: "fas fa-truck" }, { plate: "CD-34" }];

test("a list answers with the chosen row, and the next question follows without a gap", async () => {
  const answers: unknown[] = [];
  const ask = (name: string) =>
    dialogs.showSelectList({
      title: name,
      containerCssId: "vehicles",
      collection: vehicles,
      columnPropertyNames: ["class:icon", "plate"],
      canClose: true,
    });
  ask("a").selected((vehicle) => {
    answers.push(vehicle);
    ask("b").selected((second) => answers.push(second));
  });
  await pass();
  expect(shown(".vehicles .entryRow")).toBe("<b>AB-12</b>");
  // The cross has no caption and is listed by its id. OK is missing until a row is chosen, and the
  // tap on it that follows must neither answer nor close.
  expect(buttons()).toEqual(["notificationClose", "Cancel"]);
  await ok();
  // Rows count from 0, so this is the second vehicle.
  await tap("[data-rowentry='1']");
  await ok();
  expect(answers).toEqual([vehicles[1]]);
  expect(title()).toBe("b");
  // The cross answers through the callback of the choice, with undefined in place of a row.
  await tap("#notificationClose");
  expect(answers).toEqual([vehicles[1], undefined]);
});

test("Escape leaves a list by its cross: the button on the left may be an answer too", async () => {
  const [closed, cancelled] = [vi.fn(), vi.fn()];
  const list = dialogs.showSelectList({
    collection: vehicles,
    columnPropertyNames: ["plate"],
    canClose: true,
    cancelCaption: "End shift",
  });
  list.selected(closed);
  list.cancelled(cancelled);
  await pass();
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  await pass();
  // One call with undefined as its only argument for the choice, and none for "End shift".
  expect([closed.mock.calls, cancelled.mock.calls]).toEqual([[[undefined]], []]);
});

test("what is chosen in advance doesn't lie behind the answers, wherever it stands in the list", async () => {
  const collection = Array.from({ length: 20 }, (_, plate) => ({ plate }));
  dialogs.showSelectList({ collection, columnPropertyNames: ["plate"] });
  await pass();
  const [content, answers] = $("#notificationMsgContent, #notificationFooter").all as [
    HTMLElement,
    HTMLElement,
  ];
  // The filter also acts: for each row it scrolls back to the top and marks it, and keeps the row
  // if it still ends below the upper edge of the buttons. Without the scrolling back, a row could
  // be in sight thanks to the one before it.
  const hidden = $(".entryRow input").all.filter((mark) => {
    content.scrollTop = 0;
    // In WebKit a click moves no focus, which would scroll by itself.
    mark.dispatchEvent(new Event("change", { bubbles: true }));
    return mark.getBoundingClientRect().bottom > answers.getBoundingClientRect().top;
  });
  expect(hidden).toEqual([]);
});

test("a renewed list stays where the driver reads it, and keeps what he has chosen as long as it is offered", async () => {
  const plates = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, i) => ({ plate: from + i }));
  const answer = vi.fn();
  const list = dialogs.showSelectList({ collection: plates(0, 99), columnPropertyNames: ["plate"] });
  list.selected(answer);
  const renew = async (from: number, to: number) => {
    // The rows are new objects each time and shift their places, so neither the object nor the row
    // number can carry a choice over.
    list.options.collection = plates(from, to);
    await pass();
  };
  await pass();
  const [content] = $("#notificationMsgContent").all as [HTMLElement];
  content.scrollTop = 1000;
  await tap("[data-rowentry='20']");
  // Plate 20 is no longer offered, so the choice is gone: OK gives no answer, and the list stays
  // where it was scrolled to.
  await renew(21, 99);
  await ok();
  expect([answer.mock.calls, content.scrollTop]).toEqual([[], 1000]);
  // The list starts at 21 now, so row 9 is plate 30. After the next renewal it stands in row 5,
  // and is still the chosen one.
  await tap("[data-rowentry='9']");
  await renew(25, 99);
  expect(shown(".entryRow:has(:checked)")).toBe("30");
  await ok();
  expect(answer.mock.calls).toEqual([[{ plate: 30 }]]);
});

test("a held row is told at once; one marked as no alternative can't be chosen, and no longer is", async () => {
  const held = vi.fn((_vehicle: object, row: HTMLElement) => row.classList.add("alternative"));
  dialogs.showSelectList({ collection: vehicles, columnPropertyNames: ["plate"] }).longPressed(held);
  await pass();
  const [first, second] = $(".entryRow").all;
  // No pointerup follows, so the callback has to come while the finger is still down.
  first?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, isPrimary: true }));
  await pass(2000);
  expect(held.mock.calls).toEqual([[vehicles[0], first]]);
  expect(buttons()).toEqual(["Cancel"]);
  second?.click();
  // The callback has put its class on the first row, so this click must leave the choice with the
  // second.
  first?.click();
  expect($(".ui-btn-active.entryRow").all).toEqual([second]);
});

// With cancelOnEmpty set to true one button takes the place of the other; with false both stay.
// Left out, Cancel stays and OK waits for text. Without canCancel there is no way out but an
// answer.
test.each<[INotificationInputQueryOptions, empty: string[], typed: string[]]>([
  [{ canCancel: true, cancelOnEmpty: true }, ["Cancel"], ["OK"]],
  [{ canCancel: true, cancelOnEmpty: false }, ["Cancel", "OK"], ["Cancel", "OK"]],
  [{ canCancel: true }, ["Cancel"], ["Cancel", "OK"]],
  [{}, [], ["OK"]],
])("an input with %o offers %o while it is empty, then %o", async (options, empty, typed) => {
  dialogs.showInputQuery(options);
  await pass();
  expect(buttons()).toEqual(empty);
  // The buttons are read without letting time pass: they have to follow the typing at once.
  type("x");
  expect(buttons()).toEqual(typed);
  type("");
  expect(buttons()).toEqual(empty);
});

// Text keeps its spaces, while numbers come as text with a point for the decimals: "1.020,50"
// becomes "1020.50". An empty field counts as an answer only for text with cancelOnEmpty set to
// false; the same options with a number cancel.
test.each<[INotificationInputQueryOptions, typed: string, answer: unknown]>([
  [{}, " 12 ", " 12 "],
  [{ inputType: "date" }, "31122024", "2024-12-31"],
  [{ inputType: "number", maxLength: 7 }, "123456789", "1234567"],
  [{ inputType: "number" }, "-18", "-18"],
  [{ inputType: "number" }, "1.020,50", "1020.50"],
  [{ inputType: "number", isDecimal: false }, "248310.5", "248310"],
  [{ canCancel: true, cancelOnEmpty: true }, "", "cancelled"],
  [{ canCancel: true, cancelOnEmpty: false }, "", ""],
  [{ canCancel: true, cancelOnEmpty: false, inputType: "number" }, "", "cancelled"],
])("an input with %o in which %j was typed answers %j", async (options, typed, answer) => {
  const answers: unknown[] = [];
  dialogs
    .showInputQuery(options)
    .success((value) => answers.push(value))
    .cancelled(() => answers.push("cancelled"));
  await pass();
  type(typed);
  await ok();
  expect(answers).toEqual([answer]);
  expect($("#notificationInput").length).toBe(0);
});

test.each(["date", "number", "text"] as const)(
  "the signs around a %s stand in its middle",
  async (inputType) => {
    dialogs.showInputQuery({ inputType });
    await pass();
    type("1");
    const middleOf = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return Math.round((top + bottom) / 2);
    };
    const signs = $("#notificationInputBox > :not(input, .clearWays, .hidden)").all;
    // Middles are rounded to whole pixels, and the sets are equal only if all signs share that of
    // the input. A box without any sign fails as well, as its set would be empty.
    expect(new Set(signs.map(middleOf))).toEqual(new Set([middleOf(input())]));
  },
);

// The date typed is 31 December 2024. At 0 the two deletions take out the day, 31, for 05; at 3,
// past the day and the sign behind it, they take out the month, 12, for 01.
test.each([
  [0, "05", "2024-12-05"],
  [3, "01", "2024-01-31"],
])("a date is corrected in its middle, at %d, as in its end", async (at, correction, answer) => {
  const given = dialogs.showInputQuery({ inputType: "date" }).answer();
  await pass(1000);
  // These keys go to whatever has the focus, and nothing in the test gives it to the input: the
  // dialog must have done so by now.
  await userEvent.keyboard("31122024");
  input().setSelectionRange(at, at);
  await userEvent.keyboard(`{Delete}{Delete}${correction}`);
  await ok();
  expect(await given).toBe(answer);
});

test("a number that can be two isn't taken until the driver has typed or tapped which it is", async () => {
  const ways = () => $(".clearWays button").all;
  dialogs.showInputQuery({ inputType: "number" });
  await pass(1000);
  await userEvent.keyboard("1.02");
  expect([buttons(), ways()]).toEqual([["OK"], []]);
  // "1.02" can only be a decimal number, but "1.020" may be one thousand and twenty as well. OK
  // goes away until that is settled.
  await userEvent.keyboard("0");
  expect([buttons(), ways().map((way) => way.textContent)]).toEqual([[], ["1020", "1.02"]]);
  ways()[1]?.click();
  expect([buttons(), input().value, ways()]).toEqual([["OK"], "1.02", []]);
  // Makes it "1.020,5": the comma can only stand before decimals, so the point must mark thousands
  // and there is nothing left to ask.
  await userEvent.keyboard("0,5");
  $("#notificationInputMinus").all[0]?.click();
  expect([buttons(), input().value, ways()]).toEqual([["OK"], "-1.020,5", []]);
});

test("a scanned barcode fills the dialog that asked for it and no other", async () => {
  const scans: ((barcode: Barcode) => void)[] = [];
  // Each scan stays open until the test calls the function that it has kept here, in the order in
  // which the dialogs asked.
  vi.spyOn(shell.Device, "scanBarcode").mockImplementation(() => new Promise((scan) => scans.push(scan)));
  for (const name of ["a", "b"]) {
    dialogs.showInputQuery({ title: name, inputType: "barcode", canCancel: true });
  }
  await pass(400);
  await cancel();
  await pass(400);
  // The scan of "a" ends when "b" is on the screen already, and must not fill its input.
  scans[0]?.(new Barcode("late"));
  await pass();
  expect(input().value).toBe("");
  // The scan that "b" asked for does arrive, and the space within the code is left out.
  scans[1]?.(new Barcode("12 34"));
  await pass();
  expect([input().value, ...buttons()]).toEqual(["1234", "Cancel", "OK"]);
});

test("only the dialog can be reached while it shows, and the focus returns where it was", async () => {
  await pass(1000);
  const menu = $(".btnSettings").all[0];
  menu?.focus();
  dialogs.askForConfirmation({ title: "a" });
  await pass();
  // On none of its buttons: a scanner's Enter may come any moment.
  expect(document.activeElement?.id).toBe("notification");
  // An attempt to reach the page behind the dialog; the focus has to come straight back.
  menu?.focus();
  expect(document.activeElement?.id).toBe("notification");
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  await pass();
  expect([dialogs.Showing, document.activeElement]).toEqual([false, menu]);
});

test("no dialog takes the driver out of his camera; it waits until he is back", async () => {
  const phone = new SimulatedPhone({});
  logIn(shell);
  Object.assign(shell, { ApplicationPaused: true });
  const forward = vi.spyOn(shell.Session.BackgroundService, "showApplicationInForeground");
  // The camera closes after 1000 ms of simulated time: it is still open when "a" is asked, and
  // closed after the second wait.
  const camera = shell.Device.answerFromInFront(new Promise<void>((close) => setTimeout(close, 1000)));
  dialogs.askForConfirmation({ title: "a" });
  await pass();
  expect([title(), forward.mock.calls.length]).toEqual(["a", 0]);
  await pass(1000);
  await camera;
  dialogs.askForConfirmation({ title: "b" });
  await pass();
  // Once in all: "b" brings the app forward, and what was left out for "a" isn't made up for.
  expect(forward).toHaveBeenCalledOnce();
  phone.remove();
});

test("a message calls the driver back to the app when it can't come forward by itself", async () => {
  const show = vi.fn(async () => {});
  const phone = new SimulatedPhone({ localNotifications: { show } });
  logIn(shell);
  Object.assign(shell, { ApplicationPaused: true });
  const forward = vi.spyOn(shell.Session.BackgroundService, "showApplicationInForeground");
  dialogs.askForConfirmation({ title: "a" });
  dialogs.showNotification({ title: "b" });
  await pass(2000);
  // Each request tries to bring the app forward, and as long as that works no message is sent.
  expect([forward.mock.calls.length, show.mock.calls.length]).toEqual([2, 0]);
  // Now the session counts as paused too. The question "c" still sends nothing, because of the
  // requests only showNotification goes through callDriver; "d" is the one that sends.
  shell.Session.ApplicationPaused = true;
  dialogs.askForConfirmation({ title: "c" });
  await pass(2000);
  expect(show).not.toHaveBeenCalled();
  dialogs.showNotification({ title: "d" });
  await pass(2000);
  expect(show).toHaveBeenCalledOnce();
  phone.remove();
});
