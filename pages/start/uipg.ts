/** The web view of the native app, whose functions the app can use only once its shell is ready. */
import { shellReady } from "../../lib/platform/nativeShell";
import { start } from "./start";

void shellReady().then(() => start(alert));
