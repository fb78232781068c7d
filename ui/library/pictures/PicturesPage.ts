import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIPageBase } from "../../base/UIPageBase";

/** NOT BUILT YET: its section is empty. */
export class PicturesPage extends UIPageBase<"PicturesPage"> {
  constructor(session: SessionController) {
    super("photos", false, true, false, true, ".btnTakePicture, .btnTasks", session);
  }

  get ShowingAllPictures(): boolean {
    return !this.Session.ConsolidatedTasks.HaveCurrentTask;
  }

  /** For the buttons of the stop, when there is no camera. */
  openFileChooser() {}
}
