/*
 * Measures how long the shell takes to open three pages filled with 30 stops, against a lower
 * bound that merely attaches copies of the same elements. The session is filled once, before both
 * benchmarks, and the copies are taken from the pages as the shell really drew them.
 */
import type { CDPSession } from "playwright-core";
import { bench, describe } from "vitest";
import { cdp } from "vitest/browser";
import { mergeTasks } from "../../../lib/library/tasks/officeList/mergeTasks";
import { EoConsolidatedTask } from "../../../lib/library/tasks/stops/EoConsolidatedTask";
import { taskListAnswer } from "../../../lib/testing/fakeTasksSession";
import { sessionIn } from "../../../lib/testing/sessionIn";
import { $ } from "../../helpers/elements";
import type { PageName } from "../../pages";
import { openShell } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

const answer = taskListAnswer(
  Array.from({ length: 30 }, (_, i) => ({
    TaskId: i + 1,
    TaskTypeId: 2,
    Client: { Name: `Client ${i}` },
    Address: { Name: "Shop", Street: `Lane ${i}`, City: "Hill", Phone: "0123456789" },
    Instructions: "Ring at the back door; the shop opens at nine.",
    Goods: { Items: [1, 2, 3, 4, 5].map((nr) => ({ GoodId: i * 10 + nr, Contents: "Milk" })) },
  })),
);

const shell = await openShell();
const { Session } = shell;
Session.State = sessionIn("working");
const { Item: companySettings } = Session.CompanySettings;
companySettings.TasklistFormat = String.raw`%task_city% %task_clientname%\n%task_street%`;
const { tasks } = mergeTasks([], answer, { companyId: 3, userId: 7, operatorId: 70, companySettings });
Session.Tasks.replaceCollection(tasks);
Session.ConsolidatedTasks.Items.push(...tasks.map((task) => EoConsolidatedTask.new(task)));
// The first task of the list; the pages of a stop and its goods show the current one.
Session.User.setCurrentTaskId(1);

/**
 * A page change never throws and may end at another page, so without this check a benchmark could
 * time nothing. Reading offsetHeight also makes the browser compute the layout within the measured
 * time.
 */
function open(page: PageName): HTMLElement {
  shell.CurrentPage = page;
  const [section] = $(".ui-page.visible").all;
  if (section?.id !== page || !section.offsetHeight) throw new Error(`The page "${page}" doesn't show.`);
  return section;
}

const ways: [string, PageName][] = [
  ["the list", "tasks"],
  ["a stop", "taskDetails"],
  ["its goods", "colli"],
];
const copies = ways.map(([, page]) => open(page).cloneNode(true) as HTMLElement);

/** The least that it takes: elements that are there already, and their place on the screen. */
function showCopies() {
  $(".ui-page").hide();
  for (const copy of copies) {
    document.querySelector("#content")?.append(copy);
    // Forces the layout; removed without it, the copy would never be laid out.
    void copy.offsetHeight;
    copy.remove();
  }
}

/**
 * The rate outlasts a benchmark, hence the teardown with 1, which restores full speed.
 */
const slowDown = (rate: number) => async () => {
  await (cdp() as unknown as CDPSession).send("Emulation.setCPUThrottlingRate", { rate });
};
const onPhone = { time: 3000, warmupTime: 500, setup: slowDown(4), teardown: slowDown(1) };

describe("on a phone, four times slower: the list, a stop and its goods open one after the other, each within 100 ms", () => {
  // One run opens all three pages, so 100 ms for each means 300 ms for the reported time.
  bench(
    "the three pages",
    () => {
      for (const [, page] of ways) open(page);
    },
    onPhone,
  );
  bench("their elements, ready to be shown", showCopies, onPhone);
});
