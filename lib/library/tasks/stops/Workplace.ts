import type { HasUsers } from "../../session/user/HasUsers";
import type { EoConsolidatedTask } from "./EoConsolidatedTask";

interface Stops {
  readonly CurrentStarted: EoConsolidatedTask | null;
}

/** The stop on which the driver works. His record holds its id, which nobody else writes. */
export class Workplace {
  constructor(
    private readonly session: HasUsers,
    private readonly stops: Stops,
  ) {}

  /** He begins to work there, or the office has put another order in front of those on which he works. */
  enter({ TaskId }: EoConsolidatedTask): Promise<void> {
    return this.#note(TaskId);
  }

  /** He works only at a stop that is started: one that he has left or completed, or that has gone, is forgotten. */
  settle(stop = this.stops.CurrentStarted): Promise<void> {
    return stop?.GoesOn ? this.enter(stop) : this.forget();
  }

  /** The stop itself stays as it is: it goes on after a logoff. */
  forget(): Promise<void> {
    return this.#note(0);
  }

  async #note(taskId: number): Promise<void> {
    const { User } = this.session;
    if (User.Item.StartedTaskId === taskId) return;
    User.setStartedTaskId(taskId);
    await User.persistSessionData();
  }
}
