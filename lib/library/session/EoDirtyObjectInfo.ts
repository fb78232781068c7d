import { EntityBase } from "../../base/EntityBase";
import type { DirtyObject, DirtyObjectsInfoKey } from "../../base/Session";
import { field } from "../../helpers/fieldRegistry";

/** How much of one kind still has to reach the server. */
export class EoDirtyObject extends EntityBase implements DirtyObject {
  /** Messages in transit are counted here too. */
  @field("int") CountSendReady = 0;
  @field("int") CountHeldBack = 0;
  @field("int") CountUnacknowledged = 0;
}

/** What still has to reach the server. A logoff waits until nothing is left. */
export class EoDirtyObjectInfo extends EntityBase implements Record<DirtyObjectsInfoKey, DirtyObject> {
  readonly ChatMessageSend = new EoDirtyObject();
  readonly ChatMessageRead = new EoDirtyObject();
  readonly Tasks = new EoDirtyObject();
  readonly Traces = new EoDirtyObject();
  readonly StorePositions = new EoDirtyObject();
  readonly RefuellingStops = new EoDirtyObject();
  readonly Rides = new EoDirtyObject();
  readonly ActivityEvents = new EoDirtyObject();
  readonly Pictures = new EoDirtyObject();
  readonly Questionnaire = new EoDirtyObject();
  readonly QuestionnaireAnswer = new EoDirtyObject();

  get #groups(): EoDirtyObject[] {
    return Object.values(this).filter((member) => member instanceof EoDirtyObject);
  }

  /** How many things the company lacks. Of those in transit only pictures don't count among the ready ones as well. */
  get CountLacking(): number {
    const { CountUnacknowledged } = this.Pictures;
    return this.#groups.reduce(
      (sum, group) => sum + group.CountSendReady + group.CountHeldBack,
      CountUnacknowledged,
    );
  }

  /** Counts what a send queue has in transit twice: good for telling whether anything is left. */
  CountUnsentItems(includeHeldBack: boolean): number {
    return this.#groups.reduce(
      (sum, group) =>
        sum + group.CountSendReady + group.CountUnacknowledged + (includeHeldBack ? group.CountHeldBack : 0),
      0,
    );
  }

  HaveUnsentItems(includeHeldBack: boolean): boolean {
    return this.CountUnsentItems(includeHeldBack) !== 0;
  }
}
