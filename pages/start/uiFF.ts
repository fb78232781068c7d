/** A plain browser. */
import { start } from "./start";

// Stands before start, which only then imports the app's main module.
Object.assign(globalThis, { isPWA: false });
void start((error) => {
  console.error(error);
  alert(error);
});
