/**
 * Parts of the interface that are NOT BUILT YET, each with just what the rest asks of it, so that the shell can
 * already drive all its controllers and pages. They show nothing and answer nothing. Whoever builds one takes it
 * out of here.
 */
import type { SessionController } from "../../lib/library/session/SessionController";
import type { EoConsolidatedTask } from "../../lib/library/tasks/EoConsolidatedTask";
import type { Barcode } from "../../lib/library/traces/Barcode";
import { type TextGroup, UIControllerBase } from "../base/UIControllerBase";
import { UIPageBase } from "../base/UIPageBase";
import { UITaskPageBase } from "../base/UITaskPageBase";
import type { PageName } from "../pageNames";

export class ActivityController extends UIControllerBase<"ActivityController"> {}

export class TaskController extends UIControllerBase<"TaskController"> {
  dontNotifyTaskChanged = false;
  checkForUncompletedTasksAndEndShift() {}
  getConsolidatedTaskImageClass(_stop: EoConsolidatedTask, _size: string): string {
    return "";
  }
}

export class RideController extends UIControllerBase<"RideController"> {}

export class NavigationController extends UIControllerBase<"NavigationController"> {}

/** A page whose section in the host pages is still empty. */
abstract class EmptyPage<Group extends TextGroup> extends UIPageBase<Group> {
  constructor(session: SessionController, pageName: PageName, buttons: string) {
    super(pageName, true, true, true, false, buttons, session);
  }
}

export class IndexPage extends EmptyPage<"IndexPage"> {
  constructor(session: SessionController) {
    super(session, "index", ".btnSettings");
  }
}

export class ChatPage extends EmptyPage<"ChatPage"> {
  constructor(session: SessionController) {
    super(session, "chat", ".btnChat");
  }
}

export class ContactsPage extends EmptyPage<"ContactsPage"> {
  constructor(session: SessionController) {
    super(session, "contacts", ".btnContacts");
  }
}

export class RefuellingStopPage extends EmptyPage<"RefuellingStopPage"> {
  constructor(session: SessionController) {
    super(session, "refuellingStop", ".btnGasStation");
  }
}

export class TasksPage extends EmptyPage<"TasksPage"> {
  constructor(session: SessionController) {
    super(session, "tasks", ".btnTasks");
  }
}

export class StateInfoPage extends EmptyPage<"StateInfoPage"> {
  constructor(session: SessionController) {
    super(session, "stateinfo", ".btnStateInfo, .btnStateInfo2");
  }
}

export class PicturesPage extends UIPageBase<"PicturesPage"> {
  constructor(session: SessionController) {
    super("photos", false, true, false, true, ".btnTakePicture, .btnTasks", session);
  }
}

export class ColliPage extends UITaskPageBase<"ColliPage"> {
  constructor(session: SessionController) {
    super("colli", true, ".btnColli, .btnTasks", session, false);
  }
}

export class PackagingPage extends UITaskPageBase<"PackagingPage"> {
  constructor(session: SessionController) {
    super("packaging", true, ".btnPackaging", session, false);
  }
}

export class ReimbursementPage extends UITaskPageBase<"ReimbursementPage"> {
  constructor(session: SessionController) {
    super("reimbursement", true, ".btnColli, .btnTasks", session, false);
  }
}

export class SignaturePage extends UITaskPageBase<"SignaturePage"> {
  constructor(session: SessionController) {
    super("signature", true, ".btnSetSignature, .btnTasks", session, true);
  }
}

export class TaskFormPage extends UITaskPageBase<"TaskFormPage"> {
  constructor(session: SessionController) {
    super("taskForm", true, ".btnTaskForm, .btnTasks", session, true);
  }
}

export class TaskDetailsPage extends UITaskPageBase<"TaskDetailsPage"> {
  constructor(session: SessionController) {
    super("taskDetails", true, ".btnTaskDetails, .btnTasks", session, false);
  }
}

export class ColliEditingPage extends UITaskPageBase<"ColliEditingPage"> {
  constructor(session: SessionController) {
    super("colloEditing", true, ".btnTasks", session, true);
  }
}

/** Lists the interface's in-app tests for their runner. */
export function registerTests() {}

/** A scan with the phone's camera. */
export async function scanBarcode(): Promise<Barcode | null> {
  return null;
}

/** Lets the driver take or choose the picture that a dialog asks for; answers with how to read its name. */
export function offerPicture() {
  return () => undefined;
}

/** What the simulated company shows at a demonstration, in place of its plain sample data. */
export const demoData: readonly unknown[] = [];
