import { EndedError, messageOf } from "../../../../lib/base/KVOError";
import { change } from "../../../../lib/helpers/make";
import type { EoConsolidatedTask } from "../../../../lib/library/tasks/stops/EoConsolidatedTask";
import { $ } from "../../../helpers/elements";
import { ignoreTouches } from "../../../helpers/gestures";
import { kvoUILib } from "../../../kvoUILib";
import type { TaskController } from "../TaskController";
import { freightNotesOf, unsignedNotesOf } from "./freightNotes";

type Workflow = Pick<TaskController, "Session" | "Txt" | "debugLogException" | "gotoNext" | "inBackground">;

/** So long the other app may take to cover the button. */
const appOpensMs = 2000;

/** Leads to the app in which the electronic consignment notes of a stop are signed. */
export class FreightNote {
  #isAppThere = false;

  constructor(private readonly task: Workflow) {}

  get canBeSigned(): boolean {
    const { Current } = this.task.Session.ConsolidatedTasks;
    return this.#isAppThere && Current !== null && freightNotesOf(Current).length > 0;
  }

  /** Answers whether the app has come or gone since the last time. */
  async lookForApp(): Promise<boolean> {
    const isThere = await kvoUILib.Device.ZIZUIsAvailable();
    const hasChanged = isThere !== this.#isAppThere;
    this.#isAppThere = isThere;
    return hasChanged;
  }

  /** Lets the driver have the next one signed; once all are, he can look at it. */
  async open(): Promise<void> {
    const stop = this.task.Session.ConsolidatedTasks.Current;
    if (!stop) return;
    for (const button of $("#zizuButton")) ignoreTouches(button, appOpensMs);
    const [unsigned] = unsignedNotesOf(stop);
    const [first] = freightNotesOf(stop);
    if (unsigned) await this.#sign(stop, unsigned);
    else if (first) await this.#show(first);
  }

  async #show(note: string) {
    try {
      await kvoUILib.Device.showZIZU(note);
    } catch (error) {
      const { ViewTransfollowFreightNoteErrorCaption, ViewTransfollowFreightNoteErrorTitle } = this.task.Txt;
      this.#tellFailure(ViewTransfollowFreightNoteErrorCaption, ViewTransfollowFreightNoteErrorTitle, error);
    }
  }

  async #sign(stop: EoConsolidatedTask, note: string) {
    const { Txt } = this.task;
    let content: string;
    try {
      content = await kvoUILib.Device.signFreightDocument(note);
    } catch (error) {
      const { SignTransfollowFreightNoteErrorCaption, SignTransfollowFreightNoteErrorTitle } = Txt;
      this.#tellFailure(SignTransfollowFreightNoteErrorCaption, SignTransfollowFreightNoteErrorTitle, error);
      this.task.debugLogException("UserActions", error, "signing a freight note");
      return;
    }
    this.#markSigned(stop, note);
    const headerTitle = Txt.SignTransfollowFreightNoteSuccessCaption;
    const title = Txt.SignTransfollowFreightNoteSuccessTitle;
    await kvoUILib.Notifications.showNotification({ headerTitle, title, content }).answer();
    const { Current } = this.task.Session.ConsolidatedTasks;
    if (Current && Current === this.#successorOf(stop)) this.task.gotoNext();
  }

  /** The driver may look at another stop when the app answers, and the office may have withdrawn an order of this one. */
  #successorOf(stop: EoConsolidatedTask) {
    return this.task.Session.ConsolidatedTasks.successorOf(stop);
  }

  #markSigned(former: EoConsolidatedTask, note: string) {
    const stop = this.#successorOf(former);
    if (!stop) return;
    const SignedFreightDocuments = [...stop.Storage.SignedFreightDocuments, note];
    change(stop.Storage, { SignedFreightDocuments, ZIZUSigned: true });
    // A full device stores it later: the document is signed all the same.
    this.task.inBackground(stop.persist(false));
  }

  #tellFailure(headerTitle: string, title: string, error: unknown) {
    // The driver has logged off with the other app open.
    if (error instanceof EndedError) return;
    kvoUILib.Notifications.showNotification({ headerTitle, title, content: messageOf(error) });
  }
}
