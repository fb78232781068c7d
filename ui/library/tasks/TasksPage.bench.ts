/*
 * Measures how fast the task list draws and filters 500 stops in a real browser, each time beside
 * a simple way to do the same. The stops pass through mergeTasks into the session of an opened
 * shell, and one first drawing yields the rows that the plain variant rebuilds. The benchmarks
 * share that shell, its list element and the filter field, so the setup must be finished before
 * they run. Each round ends by reading a height, which makes the browser do its layout within the
 * measured time.
 */
import type { CDPSession } from "playwright-core";
import { bench, describe } from "vitest";
import { cdp } from "vitest/browser";
import { mergeTasks } from "../../../lib/library/tasks/officeList/mergeTasks";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { taskListAnswer } from "../../../lib/testing/fakeTasksSession";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { $ } from "../../helpers/elements";
import { openShell } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

const count = 500;
const window = { DateTimeBegin: "2027-01-01T08:00:00+01:00", DateTimeEnd: "2027-01-01T12:00:00+01:00" };
/**
 * Ten stops share a ride: stops 0 to 9 get ride 1 and stop 499 gets ride 50. Good ids leave gaps
 * but never clash, as stop 1 has 11 to 15 and stop 2 has 21 to 25.
 */
const answer = taskListAnswer(
  Array.from({ length: count }, (_, i) => ({
    TaskId: i + 1,
    TaskTypeId: 2,
    RideId: Math.floor(i / 10) + 1,
    Client: { Name: `Client ${i}` },
    Address: { Name: "Shop", Street: `Lane ${i}`, City: "Hill" },
    Instructions: "Ring at the back door; the shop opens at nine.",
    Requested: window,
    Goods: {
      Items: [1, 2, 3, 4, 5].map((nr) => ({ GoodId: i * 10 + nr, Notes: "Keep cool", Contents: "Milk" })),
    },
  })),
);

const shell = await openShell();
const { Session, PageTasks } = shell;
Session.State = sessionIn("working");
const { Item: companySettings } = Session.CompanySettings;
// String.raw keeps the \n as a backslash and a letter instead of a line break.
companySettings.TasklistFormat = String.raw`%task_city% %task_clientname% %task_identifier%\n%task_timewindow%`;
const { tasks } = mergeTasks([], answer, { companyId: 3, userId: 7, operatorId: 70, companySettings });
const stops = tasks.map((task) => EoConsolidatedTask.new(task));
Session.ConsolidatedTasks.Items.push(...stops);
shell.CurrentPage = "tasks";

/** An empty list in place of the one that shows. */
function clear(): HTMLElement {
  const [list] = $("#taskList").all as [HTMLElement];
  // A shallow clone keeps the id and the other attributes but no rows or listeners, so the next
  // lookup of #taskList finds the empty list.
  const empty = list.cloneNode() as HTMLElement;
  list.replaceWith(empty);
  return empty;
}

function draw() {
  const list = clear();
  PageTasks.generateTasksList();
  // Without this read the browser could put off style and layout until after the measurement.
  return list.offsetHeight;
}

type Plain = string | { name: string; attributes: [string, string][]; children: Plain[] };

/**
 * Keeps only names, attributes and text. Listeners and properties set by script are lost, so the
 * plain rows cost less than working ones.
 */
const describeNode = (node: Element | Text): Plain =>
  node instanceof Text
    ? node.data
    : {
        name: node.localName,
        attributes: [...node.attributes].map(({ name, value }) => [name, value]),
        children: [...node.childNodes]
          .filter((child) => !(child instanceof Comment))
          .map(describeNode as never),
      };

function make(plain: Plain): Node {
  if (typeof plain === "string") return document.createTextNode(plain);
  const element = document.createElement(plain.name);
  for (const [name, value] of plain.attributes) element.setAttribute(name, value);
  element.append(...plain.children.map(make));
  return element;
}

// The rows below are copied from this drawing, once and outside the measured time.
draw();
const rows = [...($("#taskList").all[0]?.children ?? [])].map(describeNode);

function drawPlain() {
  const list = clear();
  list.append(...rows.map(make));
  return list.offsetHeight;
}

const options = { time: 3000, warmupTime: 500 };

describe("500 stops are drawn for the first time", () => {
  bench("the task list", () => void draw(), options);
  bench("the same elements, made one by one", () => void drawPlain(), options);
});

/**
 * Returns a function, so the rate changes only when the benchmark calls it. The throttling lasts
 * until it is set again, hence the teardown with rate 1.
 */
const slowDown = (rate: number) => async () => {
  await (cdp() as unknown as CDPSession).send("Emulation.setCPUThrottlingRate", { rate });
};

describe("on a phone, four times slower", () => {
  const onPhone = { ...options, setup: slowDown(4), teardown: slowDown(1) };
  const [field] = $("#inputTaskFilter").all as [HTMLInputElement];
  const texts = ["", "4", "49", "499"];
  let typed = 0;
  // Goes round the texts, so two rounds in a row never filter by the same one: the filter field
  // ignores an input event when its text hasn't changed. Both benchmarks advance the same counter.
  const nextText = () => texts[typed++ % texts.length] as string;
  bench(
    "a letter more or less in the filter of 500 stops, within a frame of 16 ms",
    () => {
      field.value = nextText();
      // Setting the value from script fires no event. The listeners run before dispatchEvent
      // returns, so their work is measured too.
      field.dispatchEvent(new Event("input"));
      void $("#taskList").all[0]?.offsetHeight;
    },
    onPhone,
  );
  bench(
    "the same rows, hidden by what one reads in them",
    () => {
      const text = nextText();
      const [list] = $("#taskList").all as [HTMLElement];
      // The yardstick: it searches the text of each row anew and keeps nothing between rounds.
      for (const row of list.children) row.classList.toggle("filtered", !row.textContent.includes(text));
      void list.offsetHeight;
    },
    onPhone,
  );
});
