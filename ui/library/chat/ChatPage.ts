import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class ChatPage extends UIPageBase<"ChatPage"> {
  constructor(session: SessionController) {
    super("chat", true, true, true, false, ".btnChat", session);
  }
}
