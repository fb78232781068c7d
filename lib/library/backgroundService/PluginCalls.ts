import type { ControllerBase } from "../../base/ControllerBase";
import { LogLevel } from "../../base/ILogging";
import { KVOError } from "../../base/KVOError";
import { isUnderTest } from "../../base/testRunState";
import { within } from "../../helpers/timers";
import type {
  BackgroundGeolocation,
  DeleteEvents,
  RecordedEvent,
} from "../../platform/backgroundGeolocation";

const patienceMs = 10_000;
/** After an answer that didn't come; until the service is heard of again. */
const shortPatienceMs = 1000;

type Operation = keyof BackgroundGeolocation;
/** What an operation is given before the functions that take its answer. */
type Given<Name extends Operation> =
  Parameters<BackgroundGeolocation[Name]> extends [...infer Values, unknown, unknown] ? Values : [];

/** How the log and the errors speak of an operation. */
interface Wording {
  /** One that ends with a colon is followed by the service's reason. */
  readonly failure?: string;
  /** In the log, where it isn't the operation's name with an ending. */
  readonly succeeded?: string;
  readonly failed?: string;
  readonly logLevel?: LogLevel;
}

const wordings: Partial<Record<Operation | "DeleteRecordedEvents", Wording>> = {
  configure: { failure: "background service configuring failed:" },
  start: { failure: "background service failed to start" },
  stop: { failure: "background service failed to stop" },
  isRunning: { failure: "Failure during querying backgroundservice.isRunning" },
  isGPSEnabled: { succeeded: "queryBgService_isGPSEnabled" },
  DeleteRecordedEvents: {
    failure: "queryBgService_DeleteRecordedEvents, could not delete this batch",
    failed: "queuryBgService_DeleteRecordedEvents_failure",
  },
  forceSmartDrivingState: { failure: "background service failed to forceSmartDrivingState" },
  updateQuorvaConfig: {
    failure: "background service quorva config update failed: ",
    succeeded: "queryBgService_updateQuorvaConfig",
    failed: "queryBgService_updateQuorvaConfig",
    logLevel: LogLevel.Normal,
  },
  updateQuorvaConfigRideId: {
    failure: "background service quorva RideId update failed: ",
    succeeded: "queryBgService_updateQuorvaConfigRideId",
    failed: "queryBgService_updateQuorvaConfigRideId",
    logLevel: LogLevel.Normal,
  },
  openLocationSettings: { failure: "background service failed to open location settings" },
};

export interface RecordedBatch {
  readonly events: readonly RecordedEvent[];
  readonly isLastBatch: boolean;
  readonly deleteEvents: DeleteEvents;
}

/**
 * Asks the phone's location service and gives promises in return. Each of them ends, also when the service never
 * answers: it must keep no driver from logging off.
 */
export class PluginCalls {
  /** It has been started, seen running or asked to stop, and has not confirmed since that it stopped. */
  mayRun = false;
  /** Nobody is to be followed, but the service, which may run since before this start, hasn't confirmed its end. */
  hasToStop = true;
  /** It has left the last question unanswered. */
  isSilent = false;

  constructor(
    private readonly plugin: () => BackgroundGeolocation,
    private readonly logger: ControllerBase,
  ) {}

  ask<Answer = void, Name extends Operation = Operation>(name: Name, ...given: Given<Name>): Promise<Answer> {
    const plugin = this.plugin();
    return this.#answerOf(name, (ok, fail) => Reflect.apply(plugin[name], plugin, [...given, ok, fail]));
  }

  async start(): Promise<void> {
    if (this.mayRun) await this.stop();
    this.mayRun = true;
    this.hasToStop = false;
    await this.ask("start");
  }

  async stop(): Promise<void> {
    // It may have run since before the app was opened.
    this.mayRun = this.hasToStop = true;
    await this.ask("stop");
    this.mayRun = this.hasToStop = false;
  }

  async isRunning(): Promise<boolean> {
    this.mayRun = await this.ask<boolean>("isRunning");
    return this.mayRun;
  }

  /** A phone that doesn't say counts as one whose location is switched on. */
  async isGPSEnabled(): Promise<boolean> {
    if (isUnderTest()) return true;
    const answer = await this.ask<unknown>("isGPSEnabled").catch(() => true);
    const text = `queryBgService_isGPSEnabled -> ${answer}`;
    this.logger.debugLogText("DataCommunications", LogLevel.Normal, text);
    return isOn(answer);
  }

  getRecordedEvents(justDrivingEvents: boolean, fromTimestamp: number): Promise<RecordedBatch> {
    return this.#answerOf("getRecordedEvents", (ok) =>
      this.plugin().getRecordedEvents(justDrivingEvents, fromTimestamp, (events, isLastBatch, deleteEvents) =>
        ok({ events: Array.isArray(events) ? events.filter(Boolean) : [], isLastBatch, deleteEvents }),
      ),
    );
  }

  deleteRecordedEvents(deleteEvents: DeleteEvents): Promise<void> {
    return this.#answerOf("DeleteRecordedEvents", deleteEvents);
  }

  async #answerOf<Answer>(
    name: keyof typeof wordings,
    call: (ok: (answer: Answer) => void, fail: (reason?: unknown) => void) => void,
  ): Promise<Answer> {
    const { failure = "", succeeded, failed, logLevel = LogLevel.Insane } = wordings[name] ?? {};
    let isSilent = true;
    // The service's own code must not see what an answer leads to here.
    const later = (descriptor: string, settle: () => void) => {
      this.isSilent = isSilent = false;
      this.logger.runAsync(descriptor, "CodeFramework", logLevel, settle);
    };
    const answer = new Promise<Answer>((resolve, reject) => {
      const refuse = (reason: unknown) =>
        reject(new KVOError(/: ?$/.test(failure) ? `${failure}${reason}` : failure));
      call(
        (value) => later(succeeded ?? `queryBgService_${name}_success`, () => resolve(value)),
        (reason) => later(failed ?? `queryBgService_${name}_failure`, () => refuse(reason)),
      );
    });
    const patience = this.isSilent ? shortPatienceMs : patienceMs;
    return within(patience, `The phone's location service (${name})`, answer).finally(() => {
      this.isSilent = isSilent;
    });
  }
}

/** The service says so in more than one way. */
export const isOn = (answer: unknown) => answer === true || answer === 1;
