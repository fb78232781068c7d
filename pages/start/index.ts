/** The web app: a browser over https, installable on the home screen. */
import { start } from "./start";

Object.assign(globalThis, { isPWA: true });
void start((error) => console.error(error));
