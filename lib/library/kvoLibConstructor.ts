import "../base/globalNamespace";
import { SessionController } from "./session/SessionController";

/** The library's entry: one session for the life of the page, on the store of this name. Nothing runs yet. */
export function kvoLibConstructor(dataStoreName: string): SessionController {
  return new SessionController(dataStoreName);
}
