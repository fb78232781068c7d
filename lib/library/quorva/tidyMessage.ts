import {
  type FieldContainer,
  type FieldType,
  fieldsOf,
  isRecord,
  isRecordClass,
  type RecordClass,
} from "../../helpers/fieldRegistry";
import { numberOrNull } from "../../helpers/numbers";

type Content = Record<string, unknown>;

/** Servers may write these as texts. A field that holds nothing yet would take them as they come. */
const readers: Readonly<Record<string, (text: string) => unknown>> = {
  int: numberOrNull,
  "int?": numberOrNull,
  double: numberOrNull,
  "double?": numberOrNull,
  float: numberOrNull,
  bool: (text) => (text ? !/^(0|false)$/i.test(text) : null),
};

/**
 * Brings a message into the form that the fields of its class have, in place. What a server writes as null it doesn't
 * have: it is left out and the record keeps its default, since whoever reads a text expects one.
 */
export function tidyMessage(content: object, type: RecordClass) {
  tidy(content, type);
}

function tidy(value: unknown, type: FieldType | undefined): unknown {
  if (typeof value === "string") {
    const read = typeof type === "string" ? readers[type] : undefined;
    return read ? read(value) : value;
  }
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) tidyList(value, type);
  else tidyContent(value as Content, isRecordClass(type) ? typesByName(type) : undefined);
  return value;
}

function tidyList(list: unknown[], type: FieldType | undefined) {
  const typeOfEntry = typeof type === "string" ? (type.replace("[]", "") as FieldType) : type;
  list.forEach((entry, i) => {
    list[i] = tidy(entry, typeOfEntry);
  });
}

function tidyContent(content: Content, types: ReadonlyMap<string, FieldType | undefined> | undefined) {
  for (const name in content) {
    const value = content[name];
    const tidied = tidy(value, types?.get(name));
    if (tidied === null) delete content[name];
    else if (tidied !== value) content[name] = tidied;
  }
}

const typesOfFields = new WeakMap<FieldContainer, ReadonlyMap<string, FieldType | undefined>>();

function typesByName(type: RecordClass): ReadonlyMap<string, FieldType | undefined> {
  const container = fieldsOf(type);
  const known = typesOfFields.get(container);
  if (known) return known;
  // Where a field begins with a record, that says of which class it is.
  const blank = new type() as Content;
  const types = new Map(
    container.fields.map((name, i) => {
      const content = blank[name];
      return [name, isRecord(content) ? (content.constructor as RecordClass) : container.fieldTypes[i]];
    }),
  );
  typesOfFields.set(container, types);
  return types;
}
