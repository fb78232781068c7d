import type { EoQVStorePod } from "../library/tasks/EoQVStorePod";
import { EoTaskDetails } from "../library/tasks/EoTaskDetails";

/** Numbers that look random and are the same for the same seed. */
export function seededRandom(seed: number) {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const below = (limit: number) => Math.floor(next() * limit);
  const pick = <T>(items: readonly T[]) => items[below(items.length)] as T;
  return { below, pick };
}

export type Random = ReturnType<typeof seededRandom>;

/** An office that can't make up its mind: it merges, parts, moves, withdraws and gives back the tasks of a driver. */
export class RestlessOffice {
  readonly #random: Random;
  #plan: EoTaskDetails[] = [];
  #withdrawn: EoTaskDetails[] = [];

  constructor(random: Random) {
    this.#random = random;
    while (this.#plan.length < 5) this.#add();
  }

  /** The driver's list as the office has it. */
  get tasks(): readonly EoTaskDetails[] {
    return this.#plan;
  }

  /** Answers what it did. */
  changePlan(): string {
    const { pick, below } = this.#random;
    const change = pick([
      this.#moveElsewhere,
      this.#moveElsewhere,
      this.#changeOrder,
      this.#withdraw,
      this.#giveBack,
      this.#add,
    ]);
    return `${change.call(this, this.#plan[below(this.#plan.length)])}`;
  }

  /** What the driver reports of a task, also of one that he no longer has. */
  receive({ TaskId, TaskStateId, Completion }: EoQVStorePod) {
    const task = [...this.#plan, ...this.#withdrawn].find((details) => details.TaskId === TaskId);
    if (!task) return;
    task.StatusAccepted = TaskStateId > 1400 ? 1 : 0;
    if (Completion) task.Completion.assign(Completion);
  }

  #newTask(TaskId: number): EoTaskDetails {
    const task = Object.assign(new EoTaskDetails(), { TaskId });
    task.Address.City = this.#random.pick(["North", "South"]);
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
    const place = this.#random.below(this.#plan.length + 1);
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
    this.#plan.splice(this.#random.below(this.#plan.length + 1), 0, task);
    return `gives back ${task.TaskId}`;
  }

  #add() {
    const task = this.#newTask(this.#plan.length + this.#withdrawn.length + 1);
    this.#plan.splice(this.#random.below(this.#plan.length + 1), 0, task);
    return `adds ${task.TaskId}`;
  }
}
