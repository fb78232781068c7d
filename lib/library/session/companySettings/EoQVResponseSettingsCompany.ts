import { QuorvaMsgEntityBase } from "../../../base/QuorvaMsgEntityBase";
import { field, fieldsOf, type TypeText } from "../../../helpers/fieldRegistry";
import { EoCompanySettings } from "./EoCompanySettings";

/** What the record holds besides the server's settings: its identity, and what the device decides itself. */
const ownFields: readonly string[] = [
  "Id",
  "InternalUniqueId",
  "CompanyLoginId",
  "RegistrationEmballage",
  "ScanWithoutNewLineCharacter",
] satisfies (keyof EoCompanySettings)[];

const { fields, fieldTypes, sensitiveFields } = fieldsOf(EoCompanySettings);

/** The settings that the server decides, in the order of their names. */
export const sentSettings = fields.filter((name) => !ownFields.includes(name)) as (keyof EoCompanySettings)[];

/**
 * The server's answer to "RequestSettingsCompany". It has the fields of the company's record with their defaults,
 * so that the two can't drift apart.
 */
export class EoQVResponseSettingsCompany extends QuorvaMsgEntityBase {
  /** Without any, all of them would count as their defaults. */
  static accepts(message: object): boolean {
    return sentSettings.some((name) => name in message);
  }

  constructor() {
    super();
    const defaults = new EoCompanySettings();
    for (const name of sentSettings) Reflect.set(this, name, defaults[name]);
  }
}

for (const name of sentSettings) {
  const i = fields.indexOf(name);
  field(fieldTypes[i] as TypeText, 0, sensitiveFields[i])(EoQVResponseSettingsCompany.prototype, name);
}
