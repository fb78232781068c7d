import { isAndroid, isNativeShell } from "../../../lib/helpers/platform";
import type { EoCompanySettings } from "../../../lib/library/session/companySettings/EoCompanySettings";
import { TaskCurrentChangedSoundOption } from "../../../lib/library/session/companySettings/options";
import { phone } from "../../../lib/platform/phone";
import { UIControllerBase } from "../../base/UIControllerBase";
import { onAnyInput } from "../../helpers/gestures";
import { msSince } from "../../helpers/msSince";

const files = {
  task: "content/sounds/task.mp3",
  success: "content/sounds/success.mp3",
  nope: "content/sounds/nope.mp3",
};

/** How long a signal stays silent after it has played, so that a burst of events gives one sound. */
const muteMs = 3000;
const repeatTimer = "NotificationSoundRepeat";
const repeatMs = 6000;

/** Short signals for the driver. */
export class SoundController extends UIControllerBase<"SoundController"> {
  /** When each signal was last played, in milliseconds since 1970. */
  private readonly _LastMomentPlayed = new Map<string, number>();

  override async initialize(): Promise<void> {
    const { OnStopRequested, OnStopped } = this.Session;
    this.onAny([OnStopRequested, OnStopped], () => this.stopRepeat());
    onAnyInput(() => this.stopRepeat());
    this.#unlockAtFirstTap();
    if (isNativeShell() && !phone("soundPlayer")) {
      this.debugLogException("CodeFramework", "The phone offers no way to play sounds", "initialize");
    }
    await super.initialize();
  }

  #unlockAtFirstTap() {
    const unlock = () => {
      // The app itself clicks as well, as for the phone's own pictures.
      if (navigator.userActivation?.isActive === false) return;
      window.removeEventListener("click", unlock, { capture: true });
      phone("soundPlayer")?.unlock?.(Object.values(files));
    };
    window.addEventListener("click", unlock, { capture: true });
  }

  /** Something is new. On Android it is the driver's own notification sound. */
  playNotification(forcePlay = false) {
    if (!forcePlay && this.muteToPreventSoundWaterfall("notification")) return;
    const beeper = isAndroid() && phone("beeper");
    if (beeper) beeper.beep();
    else this.playNotificationSound("task");
    if (isAndroid()) phone("vibration")?.vibrate([100, 100, 100, 100, 200]);
  }

  /** The driver's current stop has changed. The company may want to be sure that he notices. */
  playTaskNotification(forcePlay = false) {
    if (!forcePlay && this.muteToPreventSoundWaterfall("task-notification")) return;
    this.playNotificationSound("task");
    const { TaskCurrentChangedSound } = this.Session.CompanySettings.Item;
    if (!forcePlay && TaskCurrentChangedSound === TaskCurrentChangedSoundOption.Repeat)
      this.#repeatTaskSound();
  }

  playSuccess(forcePlay = false) {
    if (forcePlay || !this.muteToPreventSoundWaterfall("success")) this.playNotificationSound("success");
  }

  playFailure(forcePlay = false) {
    if (forcePlay || !this.muteToPreventSoundWaterfall("failure")) this.playNotificationSound("nope");
  }

  /** Answers whether the signal has just been played; if not, it counts as played now. */
  muteToPreventSoundWaterfall(key: string): boolean {
    if (msSince(this._LastMomentPlayed.get(key) ?? 0) < muteMs) return true;
    this._LastMomentPlayed.set(key, Date.now());
    return false;
  }

  private playNotificationSound(name: keyof typeof files) {
    const player = phone("soundPlayer");
    if (!player) return this.logInsane("The phone offers no way to play sounds");
    player
      .play(files[name])
      .catch((error) => this.debugLogException("CodeFramework", error, "playNotificationSound"));
  }

  get SoundRepeatActive(): boolean {
    return this.timerActive(repeatTimer);
  }

  /** Until the driver touches the phone. */
  #repeatTaskSound() {
    this.rescheduleTimerInSession(repeatTimer, repeatMs, () => {
      this.playNotificationSound("task");
      this.#repeatTaskSound();
    });
  }

  stopRepeat() {
    this.cancelTimer(repeatTimer);
  }

  override OnCompanySettingChanged(
    _settings: EoCompanySettings,
    settingChanged: string,
    _oldValue: unknown,
    newValue: unknown,
  ) {
    const isRepeatOff = newValue !== TaskCurrentChangedSoundOption.Repeat;
    if (settingChanged === "TaskCurrentChangedSound" && isRepeatOff) this.stopRepeat();
  }
}
