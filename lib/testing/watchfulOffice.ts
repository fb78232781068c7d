import { isoDateIsValid, isoDateToUnixTimestamp } from "../helpers/dates";
import { make } from "../helpers/make";
import { type EoQVStorePod, StorePodTaskState } from "../library/tasks/records/EoQVStorePod";
import { EoTaskDetails } from "../library/tasks/records/EoTaskDetails";
import { EoTaskGood } from "../library/tasks/records/EoTaskGood";
import { scheduleNotifiyTasksChangedEvent } from "../selftest/backEnd/taskNotice";
import type { DriverOnTheRoad } from "./driverOnTheRoad";
import { type EnteredWork, entriesIn } from "./enteredWork";
import { type Chance, RestlessOffice } from "./randomPlan";

/** What all who take part in a random day have in common. */
export interface Day<Driver = DriverOnTheRoad> {
  readonly driver: Driver;
  readonly chance: Chance;
  readonly work: EnteredWork;
  tell(event: string): void;
}

/** Who they are in the company's list. */
const [driverId, colleagueId, nobodyId] = [1, 2, 3];

/** The office tells of a change some seconds later, and he may just be sending something. */
const onTheWayMs = 12_000;

/** An office that can't make up its mind, but notices when somebody else opens what is completed. */
export class WatchfulOffice {
  /** All that it ever had, also what it has withdrawn. */
  readonly orders = new Map<number, EoTaskDetails>();
  /** The first thing that must never be. */
  fault = "";
  readonly #office: RestlessOffice;
  /** When the driver last began a stop with that order, or opened it again. */
  readonly #begun = new Map<number, number>();
  #lastLogin = 0;

  constructor(private readonly day: Day) {
    this.#office = new RestlessOffice(day.chance);
    this.#listen();
    this.#publish();
  }

  changePlan() {
    this.#act(() => this.#office.changePlan());
  }

  changeProgress() {
    this.#act(() => {
      const { taskId, isReopened } = this.#office.changeProgress();
      return `${isReopened ? "opens" : "completes"} ${taskId}`;
    });
  }

  changeGoods() {
    this.#act(() => {
      const order = this.day.chance.pick(this.#office.tasks);
      for (const good of order?.Goods.Items ?? []) good.Notes += "!";
      return `notes something for the goods of ${order?.TaskId}`;
    });
  }

  /** 0 for as long as they are planned. */
  listsCompletedForMinutes(minutes: number) {
    this.day.driver.office.Settings.CompletedTasksSendTimeoutMinutes = minutes;
  }

  /** The driver gets back what it has withdrawn or left out. */
  planAll() {
    this.listsCompletedForMinutes(0);
    this.#publish([...this.orders.values()].filter(({ OperatorId }) => OperatorId !== colleagueId));
  }

  /** An order for whoever else works with the phone. */
  planForColleague() {
    this.#fillIn(make(EoTaskDetails, { TaskId: 900 + this.orders.size, OperatorId: colleagueId }));
    this.#publish();
  }

  noteBegin(orders: readonly number[]) {
    for (const id of orders) this.#begun.set(id, Date.now());
  }

  /** What it replaces of the driver's words is its own affair, unless he has opened them again. */
  #act(change: () => string) {
    const { driver, work, tell } = this.day;
    const before = new Map([...this.orders].map(([id, order]) => [id, entriesIn(order)]));
    tell(`the office ${change()}`);
    const opened = entriesIn(...driver.session.Tasks.Items.map(({ Storage }) => Storage));
    for (const [id, order] of this.orders) {
      const left = entriesIn(order);
      const replaced = [...(before.get(id) ?? [])].filter((entry) => !left.has(entry));
      for (const entry of replaced) work.saidOf(id).delete(entry);
      work.forget(replaced.filter((entry) => !opened.has(entry)));
      work.endanger(replaced);
    }
    this.#publish();
  }

  #publish(planned = this.#office.tasks) {
    const { company, office } = this.day.driver;
    for (const order of planned) if (!this.orders.has(order.TaskId)) this.#fillIn(order);
    const others = [...this.orders.values()].filter((order) => !planned.includes(order));
    for (const order of planned) order.OperatorId = driverId;
    for (const order of others) if (order.OperatorId === driverId) order.OperatorId = nobodyId;
    company.Tasks.Tasks.Items = [...planned, ...others];
    for (const session of office.Sessions) scheduleNotifiyTasksChangedEvent(session);
  }

  #fillIn(order: EoTaskDetails) {
    const { TaskId } = order;
    Object.assign(order, { TaskTypeId: 2, TaskTypeIdEx: 2, ReferenceOur: `order ${TaskId >> 1}` });
    order.Goods.Items = [make(EoTaskGood, { GoodId: 1000 + TaskId, Barcode: `B${TaskId}`, Parts: 1 })];
    this.orders.set(TaskId, order);
  }

  #listen() {
    const { office } = this.day.driver;
    const serve = office.serveRequest.bind(office);
    office.serveRequest = (url, body) => {
      const isOfInterest = typeof body === "string" && /"(StorePod|Login)"/.test(body);
      for (const message of isOfInterest ? [JSON.parse(body)].flat() : []) {
        if (message.type === "StorePod") this.#hear(message);
        if (message.type === "Login") this.#lastLogin = Date.now();
      }
      return serve(url, body);
    };
  }

  /** Whether his phone has had a list since then that shows what was completed. On some days it soon shows that no more. */
  #hasListed(end: number): boolean {
    const { CompletedTasksSendTimeoutMinutes: minutes } = this.day.driver.office.Settings;
    return this.#lastLogin > end && (!minutes || this.#lastLogin - end < minutes * 60_000);
  }

  #hear({ TaskId, TaskStateId, Completion }: EoQVStorePod) {
    this.day.tell(`  > ${TaskId}: ${StorePodTaskState[TaskStateId]} ${Completion?.Name ?? ""}`);
    const { DateTimeEnd = "", Name } = this.orders.get(TaskId)?.Completion ?? {};
    if (TaskStateId >= StorePodTaskState.Completed || !isoDateIsValid(DateTimeEnd)) return;
    const end = isoDateToUnixTimestamp(DateTimeEnd);
    const isDriversWish = (this.#begun.get(TaskId) ?? 0) > end;
    // What he does may meet the office's completion on the way.
    if (Date.now() - end < onTheWayMs) return;
    const mayKnow =
      Name !== "by telephone" ||
      this.#hasListed(end) ||
      this.day.driver.session.Tasks.byTaskId(TaskId)?.Details.Completion.DateTimeEnd === DateTimeEnd;
    if (mayKnow && !isDriversWish) this.fault ||= `the app opens order ${TaskId}, which is completed`;
  }
}
