/**
 * What a driver has read from his odometer. Some keyboards let separators through: "123.456" is 123456 km, and of
 * "123456.7" the last digit isn't a whole one.
 */
export function kilometersOf(typed: string): number {
  const isGrouped = /^\d{1,3}([.,]\d{3})+$/.test(typed);
  return Number.parseInt(isGrouped ? typed.replace(/\D/g, "") : typed, 10);
}
