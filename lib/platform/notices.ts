/** Notices of the app among those that the phone shows. */
export interface LocalNotifications {
  /** One with the id of an earlier notice replaces it. */
  show(notice: LocalNotification): Promise<void>;
}

interface LocalNotification {
  readonly id: number;
  readonly title: string;
  /** Under this name the driver finds them in the phone's settings. */
  readonly channel: string;
  /** Shows it also over the app itself. */
  readonly foreground: boolean;
  /** From -2 to 2, as Android counts. */
  readonly priority: number;
  readonly silent: boolean;
}
