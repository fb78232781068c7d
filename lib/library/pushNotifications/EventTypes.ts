import { Delegate } from "../../base/events";

/** The office has written to another driver than the one who is logged in. */
export class OnPushNotificationForOtherIdentityEvent extends Delegate<
  [
    message: string,
    company: string,
    user: string,
    /** He was here within the last days. */
    canAutologin: boolean,
    inForeground: boolean,
    isColdStart: boolean,
  ]
> {}
