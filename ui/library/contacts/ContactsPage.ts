import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class ContactsPage extends UIPageBase<"ContactsPage"> {
  constructor(session: SessionController) {
    super("contacts", true, true, true, false, ".btnContacts", session);
  }
}
