import { EndedError } from "../../../../lib/base/KVOError";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import type { HasStops } from "../../../../lib/library/tasks/stops/HasStops";
import type { INotificationOptionsBase, NotificationDef } from "../../notification/NotificationDef";

/**
 * What the driver is asked about his stop. When that changes or goes, the questions are taken back, and whoever waits
 * for an answer hears so: nobody acts on what the driver was asked about something else.
 */
export class StopQuestions {
  readonly #open = new Set<{ cancel(): unknown }>();

  constructor(private readonly session: HasStops) {}

  /** Nothing when the driver cancels; rejects with an `EndedError` when the question is taken back. */
  async ask<Answer>(
    question: NotificationDef<INotificationOptionsBase, Answer>,
  ): Promise<Answer | undefined> {
    this.#open.add(question);
    try {
      return await question.answer();
    } finally {
      this.#open.delete(question);
    }
  }

  takeBack() {
    for (const question of this.#open) question.cancel();
  }

  /** The stop as it is now: the office may have regrouped its tasks meanwhile. Fails when the driver has left it. */
  currentOf(stop: EoConsolidatedTask): EoConsolidatedTask {
    const { Current } = this.session.ConsolidatedTasks;
    if (!Current?.containsTaskById(stop.TaskId)) throw new EndedError("The stop");
    return Current;
  }
}
