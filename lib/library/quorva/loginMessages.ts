import { type AllFields, QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field, sealed, sensitiveField } from "../../helpers/fieldRegistry";
import { make } from "../../helpers/make";

/** Begins a login; the server answers with a challenge. */
@sealed
export class EoQVLogin extends QuorvaMsgEntityBase {
  @field() Username = "";
  @field() HardwareCode = "";
  @field() HardwareType = "";
  @field() OS = "";
  @field() KVOVersion = "";

  static new(fields: AllFields<EoQVLogin>): EoQVLogin {
    return make(EoQVLogin, fields);
  }
}

@sealed
export class EoQVChallenge extends QuorvaMsgEntityBase {
  /** The server would refuse the answer to an empty one, and the driver lose his session. */
  static accepts({ Challenge }: { readonly Challenge?: unknown }): boolean {
    return Boolean(Challenge);
  }

  @sensitiveField() Challenge = "";
}

/** Proves that the driver knows the password, without sending it. */
@sealed
export class EoQVResponse extends QuorvaMsgEntityBase {
  @sensitiveField() Response = "";
}

/** The one message that needs no login, since the server may refuse a password as too weak. */
@sealed
export class EoQVChangePassword extends QuorvaMsgEntityBase {
  @field() Username = "";
  @sensitiveField() Password = "";
  @sensitiveField() PasswordOld = "";

  static new(fields: AllFields<EoQVChangePassword>): EoQVChangePassword {
    return make(EoQVChangePassword, fields);
  }
}

/** Tells after each login which device this is and how push messages reach it. */
@sealed
export class EoQVHardwareCode extends QuorvaMsgEntityBase {
  @field() HardwareCode = "";
  @sensitiveField() PushRegistrationToken = "";
  @field() PushRegistrationPlatform = 0;
  @field() CompanyName = "";

  static new(fields: AllFields<EoQVHardwareCode>): EoQVHardwareCode {
    return make(EoQVHardwareCode, fields);
  }
}
