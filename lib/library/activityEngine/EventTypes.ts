/**
 * What the activity engine tells the others, and what it asks the driver. Moments are milliseconds since 1970. A
 * question has one subscriber; while the driver doesn't answer, its promise stays open or yields nothing.
 */
import { Delegate, PromiseDelegate } from "../../base/events";
import type { ActivitiesLogonNewShiftModeOption } from "../session/companySettings/options";

export class OnStartedEvent extends Delegate {}
export class OnStoppedEvent extends Delegate {}
/** The questions at the start of a shift are answered: from now on the driver's work is registered. */
export class OnActivityEngineIsReceivingEventsEvent extends Delegate {}
/** With equal values when a session is taken up again after a restart. */
export class OnCurrentActivityChangedEvent extends Delegate<
  [
    newActivityId: number,
    newExplicit: boolean,
    newMoment: number,
    oldActivityId: number,
    oldExplicit: boolean,
    oldMoment: number,
  ]
> {}
export class OnDrivingDumbDetectedEvent extends Delegate {}
export class OnStoppedDumbDetectedEvent extends Delegate {}
/** Nobody wants to know any more what the driver was last asked about his activities. */
export class OnCancelCurrentNotificationQueryEvent extends Delegate {}

/** An `operatorId` of 0 says that the driver is alone. */
export interface SecondOperatorAnswer {
  readonly operatorId: number;
  readonly password: string;
}
/** "PlanningMode": the driver only wants to look at his planning. */
export type ContinueShiftAnswer = "ContinueShift" | "NewShift" | "PlanningMode";

export class OnQuerySecondOperatorEvent extends PromiseDelegate<
  [previousAttemptFailed: boolean],
  SecondOperatorAnswer | undefined
> {}
export class OnQueryContinueShiftEvent extends PromiseDelegate<
  [mode: ActivitiesLogonNewShiftModeOption],
  ContinueShiftAnswer | undefined
> {}
/** What the driver did until that moment. */
export class OnQueryContinueShiftLastActivityEvent extends PromiseDelegate<
  [untilMomentTimestamp: number],
  number | undefined
> {}
/** What the driver has been doing since that moment; the answer repeats it. `expected`: he waits for the question. */
export class OnQueryCurrentActivityEvent extends PromiseDelegate<
  [fromMomentUnixUTC: number, firstQuestion: boolean, expected: boolean],
  [activityId: number, fromMomentUnixUTC: number] | undefined
> {}
/** What the driver did between two moments, beside driving for so long; null where nobody knows for how long he drove. */
export class OnQueryPreviousActivityEvent extends PromiseDelegate<
  [fromMomentUnixUTC: number, untilMomentTimestamp: number, drivenMs?: number | null],
  number | undefined
> {}
