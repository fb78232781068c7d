/**
 * Parts of the interface that are NOT BUILT YET, each with just what the rest asks of it, so that the shell can
 * already drive all its controllers and pages. They show nothing and answer nothing. Whoever builds one takes it
 * out of here.
 */
import type { SessionController } from "../../lib/library/session/SessionController";
import { type TextGroup, UIControllerBase } from "../base/UIControllerBase";
import { UIPageBase } from "../base/UIPageBase";
import { UITaskPageBase } from "../base/UITaskPageBase";
import { startGestures } from "../helpers/gestures";
import { kvoUILib } from "../kvoUILib";
import type { PageName } from "../pageNames";

export class ActivityController extends UIControllerBase<"ActivityController"> {}

export class TaskController extends UIControllerBase<"TaskController"> {
  dontNotifyTaskChanged = false;
  checkForUncompletedTasksAndEndShift() {}
}

export class RideController extends UIControllerBase<"RideController"> {}

export class MenuController extends UIControllerBase<"MenuController"> {
  override async initialize() {
    kvoUILib.OnInitialized.once(this, () => startGestures(document.body));
    await super.initialize();
  }
  flashDemoModeLightGreenStatusIcon(_amountOfTimes: number) {}
  performDemoModePingFlash(_initial: boolean) {}
}

export class SoundController extends UIControllerBase<"SoundController"> {
  playNotification(_forcePlay = false) {}
  playTaskNotification(_forcePlay = false) {}
  playSuccess(_forcePlay = false) {}
  playFailure(_forcePlay = false) {}
  stopRepeat() {}
}

export class StyleController extends UIControllerBase<"StyleController"> {}

export class KeyboardController extends UIControllerBase<"KeyboardController"> {
  removeFocusFromInputControl() {}
  hideKeyboard() {}
  isVisibleOrWasRecently(): boolean {
    return false;
  }
}

export class ScrollingController extends UIControllerBase<"ScrollingController"> {}

export class StatusBarController extends UIControllerBase<"StatusBarController"> {}

export class WaitScreenController extends UIControllerBase<"WaitScreenController"> {
  show() {}
  hide() {}
}

interface DialogOptions {
  headerTitle?: string;
  title?: string;
  content?: string;
}

/** Says on the console what the driver should have read. */
export class NotificationController extends UIControllerBase<"NotificationController"> {
  readonly Showing: boolean = false;

  showNotification(options: DialogOptions) {
    console.warn("No dialogs yet:", options);
    const definition = { messageRead: (_callback: () => unknown) => definition };
    return definition;
  }

  askForConfirmation(options: DialogOptions) {
    console.warn("No dialogs yet:", options);
    const definition = {
      confirmed: (_callback: () => unknown) => definition,
      cancelled: (_callback: () => unknown) => definition,
    };
    return definition;
  }
}

export class DeviceController extends UIControllerBase<"DeviceController"> {
  readonly ScanningBarcodeInProgress: boolean = false;
  async updateColorThemeDarkOrLight(_force = false) {}
  hideSplash() {}
}

export class NavigationController extends UIControllerBase<"NavigationController"> {}

/** A page whose section in the host pages is still empty. */
abstract class EmptyPage<Group extends TextGroup> extends UIPageBase<Group> {
  constructor(session: SessionController, pageName: PageName, buttons: string, showPrimaryButtons = true) {
    super(pageName, true, true, showPrimaryButtons, false, buttons, session);
  }
}

export class LoginPage extends EmptyPage<"LoginPage"> {
  constructor(session: SessionController) {
    super(session, "login", ".btnLogin", false);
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

/** What the driver has allowed the app, for crash reports. */
export async function getAllPermissionStatuses(): Promise<Record<string, unknown>> {
  return {};
}

/** Lists the interface's in-app tests for their runner. */
export function registerTests() {}
