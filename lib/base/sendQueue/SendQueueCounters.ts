import { type Logger, LogLevel } from "../ILogging";
import type { DirtyObject, DirtyObjectsInfoKey, HasUnsentCounters } from "../Session";

/** New values of counters, or steps of one. */
export type CounterChange = Partial<Record<keyof DirtyObject, number | "+1" | "-1">>;

/** Tells the session how much one queue still has to send. */
export class SendQueueCounters {
  /** What this queue has counted in each group; the rest of a group belongs to other queues. */
  readonly #counted = new WeakMap<DirtyObject, DirtyObject>();

  constructor(
    private readonly session: HasUnsentCounters,
    private readonly logger: Logger,
  ) {}

  /** Read it anew each time: the session starts with new counters after every logoff. */
  group(key: DirtyObjectsInfoKey): DirtyObject {
    return this.session.DirtyObjectInfo[key];
  }

  setDirtyObjectInfoValues(key: DirtyObjectsInfoKey, change: CounterChange) {
    const group = this.group(key);
    const own = this.#counted.get(group) ?? { CountSendReady: 0, CountHeldBack: 0, CountUnacknowledged: 0 };
    this.#counted.set(group, own);
    changeCounters(group, own, change);
    const { CountSendReady, CountHeldBack, CountUnacknowledged } = group;
    this.logger.debugLogText(
      "DataCommunications",
      LogLevel.Insane,
      `Dirtyobjects update, total items queued for sending: ${CountSendReady}, heldback: ${CountHeldBack}, in transit: ${CountUnacknowledged}`,
    );
    this.session.scheduleDirtyObjectsInfoEvent();
  }
}

function changeCounters(group: DirtyObject, own: DirtyObject, change: CounterChange) {
  for (const [name, to] of Object.entries(change) as [keyof DirtyObject, number | "+1" | "-1"][]) {
    const before = own[name];
    own[name] = typeof to === "number" ? to : Math.max(0, before + Number(to));
    group[name] = Math.max(0, group[name] + own[name] - before);
  }
}
