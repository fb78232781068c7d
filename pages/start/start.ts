import { exchangeModules } from "../../ui/moduleExchange";

/** Loads and starts the app, which the console and the in-app tests then find as `m`. */
export async function start(showFailure: (error: unknown) => void) {
  try {
    await exchangeModules();
    const { kvoUILib } = await import("../../ui/main");
    Object.assign(globalThis, { m: kvoUILib });
  } catch (error) {
    showFailure(error);
  }
}
