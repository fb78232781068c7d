/**
 * Functions of the interface that are NOT BUILT YET, each with just what the rest asks of it. They show nothing and
 * answer nothing. Whoever builds one takes it out of here.
 */
import type { Barcode } from "../../lib/library/traces/Barcode";

/** Lists the interface's in-app tests for their runner. */
export function registerTests() {}

/** A scan with the phone's camera. */
export async function scanBarcode(): Promise<Barcode | null> {
  return null;
}

/** Lets the driver take or choose the picture that a dialog asks for; answers with how to read its name. */
export function offerPicture() {
  return () => undefined;
}

/** What the simulated company shows at a demonstration, in place of its plain sample data. */
export const demoData: readonly unknown[] = [];
