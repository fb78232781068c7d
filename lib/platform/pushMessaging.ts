/** Messages that reach the phone while the app is closed. They come from the office by the phone maker's own service. */
export interface PushMessaging {
  /** Settles when the driver lets the app show notices; rejects when he refuses. */
  requestPermission(): Promise<void>;
  /** On Android, from version 8 on, a notice needs one. Under its name the driver finds it in the phone's settings. */
  createChannel(channel: NotificationChannel): Promise<void>;
  /** Calls back with each message that arrives while the driver looks at the app. */
  onForegroundMessage(callback: (message: PushMessage) => void): void;
  /** Calls back with each other message, once the app runs. */
  onBackgroundMessage(callback: (message: PushMessage) => void): void;
  /** By what the office reaches this phone; nothing while the phone has none. */
  getToken(): Promise<string | null | undefined>;
  /** From now on no message arrives, until a new token is asked for. */
  deleteToken(): Promise<void>;
}

/** What the office has put into it; anybody might send one. */
export type PushMessage = Readonly<Record<string, unknown>>;

export interface NotificationChannel {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  /** From 0 to 5, as Android counts; 4 also makes itself heard. */
  readonly importance: number;
  /** The name of a sound that the native app has. */
  readonly sound: string;
  readonly vibration: boolean;
  readonly light: boolean;
  /** As red, green and blue. */
  readonly lightColor: number;
}
