import { EntityBase } from "../../../base/EntityBase";
import { field } from "../../../helpers/fieldRegistry";

export enum EventFormat {
  Text = 1,
  /** The logging JSON of an object. */
  Object = 2,
}

/** An entry as it is handed in. */
export interface IEoLoggingEntityLike {
  /** Its title: as a rule the class name of the controller that writes it. */
  readonly EventType: string;
  readonly EventFormat: EventFormat;
  readonly EventData: string | undefined;
}

/** An entry on its way to the remote log hub; it is never stored. */
export class EoLoggingEntity extends EntityBase implements IEoLoggingEntityLike {
  /** When it was queued, in ms since 1970. */
  @field() Moment = 0;
  @field() EventType = "";
  @field() EventFormat = EventFormat.Text;
  /** Goes on counting across page reloads. */
  @field() ClientSequence = 0;
  @field() EventData: string | undefined = "";
  @field() CompanyId = "";
  @field() UserId = "";
}
