/** The names of the classes with fields, as each class had it when its fields were declared. */
export const names: string[] = [];

export function register(prototype: object, _field: string) {
  names.push(prototype.constructor.name);
}
