import { isoDateIsValid } from "../helpers/dates";
import { make } from "../helpers/make";
import type { EoQVStorePod } from "../library/tasks/records/EoQVStorePod";
import { EoTaskCompletion } from "../library/tasks/records/EoTaskCompletion";
import { EoTaskDetails } from "../library/tasks/records/EoTaskDetails";

/** What a walk decides by chance; pass a seeded source, so that it can be walked again. */
export class Chance {
  constructor(private readonly random: () => number) {}

  below(limit: number): number {
    return Math.floor(this.random() * limit);
  }

  pick<T>(items: readonly T[]): T {
    return items[this.below(items.length)] as T;
  }
}

/** An office that can't make up its mind: it merges, parts, moves, withdraws and gives back the tasks of a driver. */
export class RestlessOffice {
  readonly #chance: Chance;
  #plan: EoTaskDetails[] = [];
  #withdrawn: EoTaskDetails[] = [];

  constructor(chance: Chance) {
    this.#chance = chance;
    while (this.#plan.length < 5) this.#add();
  }

  /** The driver's list as the office has it. */
  get tasks(): readonly EoTaskDetails[] {
    return this.#plan;
  }

  /** Answers what it did. */
  changePlan(): string {
    const change = this.#chance.pick([
      this.#moveElsewhere,
      this.#moveElsewhere,
      this.#changeOrder,
      this.#withdraw,
      this.#giveBack,
      this.#add,
    ]);
    return `${change.call(this, this.#chance.pick(this.#plan))}`;
  }

  /** It completes a task by hand, or has one done again that is completed. */
  changeProgress() {
    if (!this.#plan.length) this.#add();
    const task = this.#chance.pick(this.#plan);
    const isReopened = isoDateIsValid(task.Completion.DateTimeEnd);
    const completion = { DateTimeEnd: new Date().toISOString(), Name: "by telephone" };
    if (isReopened) task.Completion = new EoTaskCompletion();
    else Object.assign(task.Completion, completion);
    return { taskId: task.TaskId, isReopened };
  }

  /** What the driver reports of a task, also of one that he no longer has. */
  receive({ TaskId, TaskStateId, Completion }: EoQVStorePod) {
    const task = [...this.#plan, ...this.#withdrawn].find((details) => details.TaskId === TaskId);
    if (!task) return;
    task.StatusAccepted = TaskStateId > 1400 ? 1 : 0;
    if (TaskStateId === 1400) task.Completion.DateTimeBegin = "";
    if (Completion) task.Completion.assign(Completion);
  }

  #newTask(TaskId: number): EoTaskDetails {
    const task = make(EoTaskDetails, { TaskId });
    task.Address.City = this.#chance.pick(["North", "South"]);
    return task;
  }

  #moveElsewhere(task?: EoTaskDetails) {
    if (!task) return "nothing";
    task.Address.City = task.Address.City === "North" ? "South" : "North";
    return `moves ${task.TaskId} to ${task.Address.City}`;
  }

  #changeOrder(task?: EoTaskDetails) {
    if (!task) return "nothing";
    this.#plan = this.#plan.filter((other) => other !== task);
    const place = this.#chance.below(this.#plan.length + 1);
    this.#plan.splice(place, 0, task);
    return `puts ${task.TaskId} at ${place}`;
  }

  #withdraw(task?: EoTaskDetails) {
    if (!task) return "nothing";
    this.#plan = this.#plan.filter((other) => other !== task);
    this.#withdrawn.push(task);
    return `withdraws ${task.TaskId}`;
  }

  #giveBack() {
    const task = this.#withdrawn.pop();
    if (!task) return "nothing";
    this.#plan.splice(this.#chance.below(this.#plan.length + 1), 0, task);
    return `gives back ${task.TaskId}`;
  }

  #add() {
    const task = this.#newTask(this.#plan.length + this.#withdrawn.length + 1);
    this.#plan.splice(this.#chance.below(this.#plan.length + 1), 0, task);
    return `adds ${task.TaskId}`;
  }
}
