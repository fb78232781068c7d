import type { NotificationChannel, PushMessage, PushMessaging } from "../platform/pushMessaging";

/**
 * The push messages of a phone for tests. The test sends them, to an open app or to one in the background:
 *
 *     const push = new SimulatedPushMessaging();
 *     const phone = new SimulatedPhone({ device: androidPhone(), pushMessaging: push });
 *     push.send({ message: "Bridge closed", additional: "{}" });
 */
export class SimulatedPushMessaging implements PushMessaging {
  readonly channels: NotificationChannel[] = [];
  /** The driver opens the app by it. */
  launchMessage?: PushMessage;
  /** What reaches the phone; each deletion ends it, and the next question brings another one. */
  token?: string;
  /** How long the phone maker's service takes to forget a token. */
  deletionMs = 0;
  /** Otherwise nobody gets a new token. */
  isInReach = true;
  #tokenCount = 0;
  #onForeground?: (message: PushMessage) => void;
  #onBackground?: (message: PushMessage) => void;

  /** Nobody gets it where the app doesn't listen. */
  send(message: PushMessage, inForeground = true) {
    if (inForeground) this.#onForeground?.(message);
    else this.#onBackground?.(message);
  }

  /** The app's page is gone, and with it whoever listened. */
  loseApp() {
    this.#onForeground = undefined;
    this.#onBackground = undefined;
  }

  async requestPermission() {}

  async createChannel(channel: NotificationChannel) {
    this.channels.push(channel);
  }

  onForegroundMessage(callback: (message: PushMessage) => void) {
    this.#onForeground = callback;
  }

  onBackgroundMessage(callback: (message: PushMessage) => void) {
    this.#onBackground = callback;
    if (this.launchMessage) callback(this.launchMessage);
    this.launchMessage = undefined;
  }

  async getToken() {
    if (!this.token) {
      if (!this.isInReach) throw new Error("SERVICE_NOT_AVAILABLE");
      this.#tokenCount += 1;
      this.token = `token ${this.#tokenCount}`;
    }
    return this.token;
  }

  async deleteToken() {
    if (this.deletionMs) await new Promise((resolve) => setTimeout(resolve, this.deletionMs));
    this.token = undefined;
  }
}
