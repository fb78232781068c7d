import { EndedError, messageOf } from "../../../../lib/base/KVOError";
import { isNullEmptyOrWhiteSpace } from "../../../../lib/helpers/strings";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/EoConsolidatedTask";
import { $ } from "../../../helpers/elements";
import { ignoreTouches } from "../../../helpers/gestures";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";

type Workflow = Pick<TaskController, "Session" | "Txt" | "debugLogException" | "gotoNext" | "inBackground">;

/** So long the other app may take to cover the button. */
const appOpensMs = 2000;

const documentOf = (stop: EoConsolidatedTask) => stop.FirstTask.Details.TransFollowFreightDocumentId;

/** The electronic consignment note of a stop, which is signed in an app of its own. */
export class FreightNote {
  #isAppThere = false;

  constructor(private readonly task: Workflow) {}

  get canBeSigned(): boolean {
    const { Current } = this.task.Session.ConsolidatedTasks;
    return this.#isAppThere && Current !== null && !isNullEmptyOrWhiteSpace(documentOf(Current));
  }

  /** Answers whether the app has come or gone since the last time. */
  async lookForApp(): Promise<boolean> {
    const isThere = await kvoUILib.Device.ZIZUIsAvailable();
    const hasChanged = isThere !== this.#isAppThere;
    this.#isAppThere = isThere;
    return hasChanged;
  }

  /** Lets the driver have it signed; once it is, he can look at it. */
  async open(): Promise<void> {
    const stop = this.task.Session.ConsolidatedTasks.Current;
    if (!stop) return;
    for (const button of $("#zizuButton")) ignoreTouches(button, appOpensMs);
    if (stop.Storage.ZIZUSigned) await this.#show(stop);
    else await this.#sign(stop);
  }

  async #show(stop: EoConsolidatedTask) {
    try {
      await kvoUILib.Device.showZIZU(documentOf(stop));
    } catch (error) {
      const { ViewTransfollowFreightNoteErrorCaption, ViewTransfollowFreightNoteErrorTitle } = this.task.Txt;
      this.#tellFailure(ViewTransfollowFreightNoteErrorCaption, ViewTransfollowFreightNoteErrorTitle, error);
    }
  }

  async #sign(stop: EoConsolidatedTask) {
    const { Txt } = this.task;
    let content: string;
    try {
      content = await kvoUILib.Device.signFreightDocument(documentOf(stop));
    } catch (error) {
      const { SignTransfollowFreightNoteErrorCaption, SignTransfollowFreightNoteErrorTitle } = Txt;
      this.#tellFailure(SignTransfollowFreightNoteErrorCaption, SignTransfollowFreightNoteErrorTitle, error);
      this.task.debugLogException("UserActions", error, "signing a freight note");
      return;
    }
    this.#markSigned(stop);
    const headerTitle = Txt.SignTransfollowFreightNoteSuccessCaption;
    const title = Txt.SignTransfollowFreightNoteSuccessTitle;
    await kvoUILib.Notifications.showNotification({ headerTitle, title, content }).answer();
    const { Current } = this.task.Session.ConsolidatedTasks;
    if (Current?.containsTaskById(stop.TaskId)) this.task.gotoNext();
  }

  /** The driver may look at another stop when the app answers. */
  #markSigned({ TaskId }: EoConsolidatedTask) {
    const stop = this.task.Session.ConsolidatedTasks.byTaskId(TaskId);
    if (!stop) return;
    stop.Storage.ZIZUSigned = true;
    // A full device stores it later: the document is signed all the same.
    this.task.inBackground(stop.persist(false));
  }

  #tellFailure(headerTitle: string, title: string, error: unknown) {
    // The driver has logged off with the other app open.
    if (error instanceof EndedError) return;
    kvoUILib.Notifications.showNotification({ headerTitle, title, content: messageOf(error) });
  }
}
