/*
 * Declares the event that hands a trace to its subscribers.
 */
import { Delegate } from "../../base/events";
import type { EoTrace } from "./EoTrace";

export class OnTraceAddedEvent extends Delegate<[trace: EoTrace]> {}
