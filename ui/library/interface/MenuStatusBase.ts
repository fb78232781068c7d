import { html, nothing } from "lit-html";
import type { SessionController } from "../../../lib/library/session/SessionController";
import { UIControllerBase } from "../../base/UIControllerBase";
import { $ } from "../../helpers/elements";

const randomUpTo = (limit: number) => Math.round(Math.random() * limit);

/** How the session reaches its server, and whether work waits for it. */
function statusClassesOf({ Started, InTutorialMode, Quorva, DirtyObjectInfo }: SessionController) {
  if (!Started) return "status-not-logged-in";
  const icon = "btnStateInfoIcon fas fa-circle";
  if (!InTutorialMode && !Quorva.IsAuthenticated) return `${icon} blink status-not-authenticated`;
  const blink = DirtyObjectInfo.HaveUnsentItems(true) ? " blink" : "";
  return `${icon}${blink} ${InTutorialMode ? "status-demo" : "status-authenticated"}`;
}

/** The menu's icons of the connection, with the number of items that are still to be sent. */
export abstract class MenuStatusBase extends UIControllerBase<"MenuController"> {
  // Kept from the start, since the classes by which they are found change.
  readonly #statusIcons = $(".btnStateInfo > .btnStateInfoIcon");

  override async initialize(): Promise<void> {
    const { OnStarted, OnStopped, OnDirtyObjectInfo, Quorva, Pictures } = this.Session;
    const changes = [OnStarted, OnStopped, OnDirtyObjectInfo, Pictures.OnAllPicturesSent];
    this.onAny([...changes, Quorva.OnConnectionFailure, Quorva.OnAuthenticated], () =>
      this.__updateStatusIcon(),
    );
    this.onAny(
      [Quorva.OnRawReceive, Quorva.OnRawSend, Pictures.OnPictureSendStart, Pictures.OnPictureSendProgress],
      () => this.__updateStatusIconNowAndInASecond(),
    );
    await super.initialize();
  }

  getCurrentStatusClasses(): string {
    return this.Initialized ? statusClassesOf(this.Session) : "status-not-initialized";
  }

  __updateStatusIcon() {
    const { Quorva, DirtyObjectInfo } = this.Session;
    if (Quorva.PicturesSendingInProgress) this.#updateStatusIconSoon();
    const count = DirtyObjectInfo.CountUnsentItems(true);
    this.#statusIcons
      .setClasses(this.getCurrentStatusClasses())
      .render(count ? html`<span class="batch">${count}</span><i></i>` : nothing);
  }

  /** Frames come in bursts, and what they change may show only a moment later. */
  __updateStatusIconNowAndInASecond() {
    this.rescheduleTimerInSession("normalicon", 10, () => {
      this.__updateStatusIcon();
      this.#updateStatusIconSoon();
    });
  }

  #updateStatusIconSoon() {
    this.rescheduleTimerInSession("normalicon", 500, () => this.__updateStatusIcon());
  }

  /** As if the tutorial's office had sent something. */
  flashDemoModeLightGreenStatusIcon(amountOfTimes: number) {
    this.__updateStatusIconNowAndInASecond();
    if (amountOfTimes <= 1) return;
    this.rescheduleTimerInSession("flashDemoModeLightGreenStatusIcon", 600 + randomUpTo(200), () =>
      this.flashDemoModeLightGreenStatusIcon(amountOfTimes - 1),
    );
  }

  /** A sign of life about once a minute until the tutorial ends. */
  performDemoModePingFlash(initial: boolean) {
    if (!initial) this.flashDemoModeLightGreenStatusIcon(1);
    this.rescheduleTimerInSession("demoModePingFlash", 45_000 + randomUpTo(10_000), () =>
      this.performDemoModePingFlash(false),
    );
  }
}
