/*
 * Draws the next step of a simulated driver by weighted chance. The names of the controls on the
 * screen are first grouped by patterns, then a table pairs each possible step with a weight that
 * suits the page, the dialog and the connection. A single draw picks one row, and that row then
 * draws its own control, text or task.
 */
import type { EoTaskDetails } from "../../lib/library/tasks/records/EoTaskDetails";
import type { Chance } from "../../lib/testing/randomPlan";
import type { CompanyServer } from "../../tools/companyServer";
import type { Step } from "./RandomWalk";
import type { Screen } from "./screen";

/** They lead out of the driver's day, or to another program. */
const outOfBounds = /^(btnTutorialModeLogin|btnSelectOtherLogin|btnReportIssue)/;
/** They are on every page, and would keep him from his work. */
const ofFrame =
  /^(btnSettings|btnStateInfo|btnContacts|btnChat|btnGasStation|btnTasks|btnLogin|infoHardwareId)/;
/**
 * The names come from `look`, which falls back to the tag when an element has neither an id nor a
 * lasting class, hence INPUT and TEXTAREA.
 */
const isField = /^(ed[A-Z]|INPUT|TEXTAREA|refuellingStop|taskForm[A-Z])|[iI]nput/;
const words = ["Noor", "Zoë O'Neill", "0", "12", "100200", "31122027", "<b>&amp;", "x".repeat(60)];

/** What happens next: mostly what a driver would do on this screen, and now and then anything. */
export function chooseStep(chance: Chance, screen: Screen, company: CompanyServer, isOnline: boolean): Step {
  const { dialog, isLoggedIn, page } = screen;
  const controls = screen.controls.filter((name) => !outOfBounds.test(name));
  const own = controls.filter((name) => !ofFrame.test(name));
  const { Items: tasks } = company.data.Tasks.Tasks;

  const which = (pattern: RegExp) => controls.filter((name) => pattern.test(name));
  // The first group that isn't empty wins, and all permitted controls stand in when every group is
  // empty. So a row keeps its weight even if its pattern matches nothing, and taps something else.
  const one = (...choices: string[][]) =>
    chance.pick([...choices, controls].find((names) => names.length) ?? []);
  const atStop = tasks.filter(({ TaskId }) => screen.taskIds.includes(TaskId));
  const oneTask = () => chance.pick(tasks)?.TaskId ?? 0;
  const number = (limit: number) => chance.below(limit);

  const onward = which(/^btnTaskNext/);
  const isAtStop = onward.length > 0;
  // Weights are shares of their sum, not percentages. Logged out and online, without dialog or
  // fields on a page not named here, they add up to 417, of which logging in has 300.
  const stepsByWeight: [weight: number, () => Step][] = [
    [page === "tasks" || isAtStop ? 20 : 40, () => ["tap", one(own)]],
    [isAtStop ? 3 : 8, () => ["tap", one(which(ofFrame))]],
    [isAtStop ? 90 : 0, () => ["tap", one(onward)]],
    [dialog ? 60 : 0, () => ["tap", one(which(/entryRow/))]],
    [dialog ? 60 : 0, () => ["tap", one(which(/^btnNotification2/))]],
    [page === "tasks" && !dialog ? 60 : 0, () => ["tap", one(which(/^tapbutton.grow/))]],
    [
      page === "tasks" ? 0 : isAtStop ? 3 : 30,
      () => ["tap", one(which(/^continueTask/), which(/^btnTasks/))],
    ],
    [10, () => ["tapTwice", one(own), chance.pick([0, 60, 150, 300])]],
    [
      page === "taskForm" && !dialog ? 60 : 0,
      () => ["type", one(which(/^taskFormName/)), `Noor ${number(100)}`],
    ],
    [
      which(isField).length ? 10 : 0,
      () => ["type", one(which(isField)), `${chance.pick(words)}${number(100)}`],
    ],
    [3, () => ["enter"]],
    [
      page === "colli" && !dialog ? 120 : 2,
      () => ["scan", chance.pick(barcodesOf(chance.below(5) ? atStop : tasks)) ?? "FOREIGN"],
    ],
    [page === "signature" ? 40 : 0, () => ["sign"]],
    [3, () => ["turn"]],
    [isLoggedIn || dialog ? 0 : 300, () => ["logIn"]],

    [2, () => ["reload", number(4)]],
    [2, () => ["die", number(4)]],
    [isOnline ? 3 : 8, () => [isOnline ? "loseNetwork" : "findNetwork"]],

    [2, () => ["officeWrites", `Text ${number(1000)}`]],
    [3, () => ["officeChanges", oneTask(), `At door ${number(100)}`]],
    [3, () => ["officeMoves", oneTask(), number(10)]],
    [2, () => ["officeWithdraws", oneTask()]],
    [2, () => ["officeGivesBack"]],
    [2, () => ["officeAdds", 100 + number(900), oneTask()]],
  ];
  // Repeats each step as often as it weighs, so 0 drops it. A weight must be a whole number, or
  // `Array` throws.
  const steps = stepsByWeight.flatMap(([weight, step]) => Array<() => Step>(weight).fill(step));
  return chance.pick(steps)();
}

/**
 * A barcode that several goods share stays in the list as often.
 */
const barcodesOf = (tasks: EoTaskDetails[]) =>
  tasks.flatMap(({ Goods }) => Goods.Items.map(({ Barcode }) => Barcode));
