/*
 * Measures what a trigger of Delegate costs beside an emit of eventemitter3, with the same ten
 * subscribers and the same arguments on both sides. Subscribing happens once at load, outside the
 * measured loops, so each pass counts 1000 triggers, or 10,000 subscriber calls.
 */
import { EventEmitter } from "eventemitter3";
import { bench, describe } from "vitest";
import { Delegate } from "./events";
import type { ILoggingTransport } from "./ILogging";
import { LibControllerBase } from "./LibControllerBase";
import type { Session } from "./Session";

class OnMovedEvent extends Delegate<[position: { speed: number }, source: string]> {}
// In the level tables, whose "EventHandlers" lets exceptions pass and nothing else.
class TasksController extends LibControllerBase {}

const transport: ILoggingTransport = { logTxt: fail, logObj: fail, logException: fail };
const session = { LoggingTransportHandler: transport, InDebugMode: false } as Session;
const controller = new TasksController(session);
const event = new OnMovedEvent(controller, controller);
const emitter = new EventEmitter<{ moved: [position: { speed: number }, source: string] }>();
let sum = 0;
for (let i = 0; i < 10; i++) {
  // Created anew in each round: Delegate drops an earlier subscription of the same callback, so
  // one shared function would leave it a single subscriber against the emitter's ten.
  const subscriber = (position: { speed: number }) => {
    sum += position.speed;
  };
  event.subscribeToEvent(controller, subscriber);
  emitter.on("moved", subscriber);
}

function fail() {
  throw new Error(`Nothing may be logged here (sum ${sum})`);
}

describe("1000 triggers of an event with ten subscribers", () => {
  const position = { speed: 12 };
  bench("Delegate", () => {
    // With arguments the trigger skips logTrigger; one debugLogText call per subscriber remains in
    // the measured work.
    for (let i = 0; i < 1000; i++) event.triggerEvent(position, "gps");
  });
  bench("eventemitter3", () => {
    for (let i = 0; i < 1000; i++) emitter.emit("moved", position, "gps");
  });
});
