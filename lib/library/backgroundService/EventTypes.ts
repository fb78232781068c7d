/** What the phone's location service tells beside the events that the location passes on (`location/EventTypes`). */
import { Delegate, PromiseDelegate } from "../../base/events";

export class OnUnavailableEvent extends Delegate {}
/** The phone said whether its location is switched on; also when nothing has changed. */
export class OnDeviceGPSEnabledChangedEvent extends Delegate<[isEnabled: boolean]> {}
/** How many satellites the phone sees. */
export class OnDeviceGpsFixesChangedEvent extends Delegate<[fixes: number]> {}
/** Whoever made something of the events answers whether the device has it. */
export class OnRecordedEventBatchCompletedEvent extends PromiseDelegate<[isRealtime: boolean], boolean> {}
