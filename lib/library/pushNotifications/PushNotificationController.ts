/*
 * Brings chat texts that arrive as push messages into the store, and gives each session a push
 * token under which the server can reach it. A message is read, waits for a ready session, is
 * stored, and is then checked against the current driver; a text for somebody else is kept and
 * offered through an event. The next loaded session takes the kept text through the same steps.
 * The token follows the session: fetched when its data are loaded, asked for again at an
 * authentication if it is missing, deleted when the session stops.
 */
import { KVOError } from "../../base/KVOError";
import { LibControllerBase } from "../../base/LibControllerBase";
import type { HasCompanySettings, Session } from "../../base/Session";
import { orLater } from "../../base/UnstoredRecords";
import { dayMs } from "../../helpers/dates";
import { errorToString } from "../../helpers/debugLog";
import { androidMajorVersion, isMobile } from "../../helpers/platform";
import { phone } from "../../platform/phone";
import type { NotificationChannel, PushMessage, PushMessaging } from "../../platform/pushMessaging";
import { EoChatMessage } from "../chat/EoChatMessage";
import type { HasChat } from "../chat/HasChat";
import type { HasTables } from "../lookupTables/HasTables";
import type { HasQuorva } from "../quorva/HasQuorva";
import type { CompanySettingsController } from "../session/companySettings/CompanySettingsController";
import type { HasGlobalSettings } from "../session/globalSettings/HasGlobalSettings";
import type { Credentials } from "../session/SessionState";
import type { UsersController } from "../session/user/UsersController";
import { OnPushNotificationForOtherIdentityEvent } from "./EventTypes";
import { type PushedText, readPushedText } from "./pushedText";

/**
 * The limit itself is already too long: see isRecent.
 */
const longestAbsenceMs = 7 * dayMs;

/**
 * Android keeps the sound, vibration and importance of a channel once it exists. Changing them
 * under the same id doesn't reach phones that have already created it.
 */
const chatChannel: NotificationChannel = {
  id: "zq_chat",
  name: "Chat",
  description: "Karvo chat message",
  importance: 4,
  sound: "task",
  vibration: true,
  light: true,
  lightColor: 0x12d53a,
};

type PushSession = Session &
  HasCompanySettings &
  HasGlobalSettings &
  HasQuorva &
  Pick<Credentials, "CompanyId" | "UserName"> &
  Pick<HasTables, "Operators"> & {
    readonly Chat: Pick<HasChat["Chat"], "addInBoundMessage">;
    readonly Users: Pick<UsersController, "LookupUserByIdentity">;
    readonly CompanySettings: Pick<CompanySettingsController, "getCompanySettingsForCompanyLoginId">;
  };

/** Lets the office reach the phone while the app is closed, and puts what it writes into the chat of whom it is for. */
export class PushNotificationController extends LibControllerBase {
  /**
   * With declare this only narrows the type. A real field here could reset a value set by the
   * constructor of the base class.
   */
  declare readonly Session: PushSession;

  readonly OnNotificationForOtherIdentity = new OnPushNotificationForOtherIdentityEvent(this, this);
  /** For the next login: it came before anybody could take it, or is for somebody else. */
  #kept?: PushedText;
  /** Each session has one of its own. The service that gives them may be out of reach. */
  #hasToken = false;

  async initialize(): Promise<void> {
    const messaging = phone("pushMessaging");
    // Nothing is subscribed in this case, so such a device never asks for a token either.
    if (!messaging || !isMobile()) return this.log("This device gets no push messages");
    const { OnSessionDataLoaded, OnStopped, Quorva } = this.Session;
    OnSessionDataLoaded.subscribeToEvent(this, this.#onSessionDataLoaded);
    OnStopped.subscribeToEvent(this, this.#onStopped);
    Quorva.OnAuthenticated.subscribeToEvent(this, this.#onAuthenticated);
    // The app's start doesn't wait until the driver has answered.
    this.inBackground(this.#setUp(messaging), "setting up push messages");
  }

  async #setUp(messaging: PushMessaging) {
    // Both handlers are in place before the first await. Messages are thus taken while the driver
    // still ponders the permission, and also when he refuses it.
    messaging.onForegroundMessage((message) => this.#onMessage(message, true));
    messaging.onBackgroundMessage((message) => this.#onMessage(message, false));
    // Android has notification channels since version 8.
    if (androidMajorVersion() >= 8) await this.#ofService(messaging.createChannel(chatChannel));
    await this.#ofService(messaging.requestPermission());
  }

  // Messages

  #onMessage(message: PushMessage, inForeground: boolean) {
    const pushed = readPushedText(message);
    if (!pushed) return this.log("A push message has no text for a driver");
    // Only one text is kept, so a later one replaces it. It waits there for #onSessionDataLoaded.
    if (!this.Session.Initialized) this.#kept = pushed;
    // Without a session it is dropped: the server sends it again at the next login.
    else if (this.Session.Started) this.inBackground(this.#process(pushed, inForeground), "a push message");
  }

  async #process(pushed: PushedText, inForeground: boolean): Promise<void> {
    // The tables in which #chatMessageOf looks up the driver belong to the session, so they are
    // read only after this.
    await this.Session.whenReady(this);
    const message = await this.#chatMessageOf(pushed);
    if (!message) return;
    // The text is added before the identity is checked: a message for a colleague is handed to the
    // chat even if nobody takes up the offer.
    await orLater(this.Session.Chat.addInBoundMessage(message));
    this.#checkIdentity(pushed, inForeground);
  }

  /** Nothing where the device doesn't know the driver or his company. */
  async #chatMessageOf({ text, companyId, userName, messageId, moment }: PushedText) {
    const { Users, Operators, CompanySettings } = this.Session;
    const user = Users.LookupUserByIdentity(companyId, userName);
    const operator = Operators.OperatorByLoginName(userName);
    const company = await CompanySettings.getCompanySettingsForCompanyLoginId(companyId);
    // The record needs an id from each of the three. Without one of them the text is neither
    // stored nor offered.
    if (!user || !operator || !company) return undefined;
    const { OperatorId } = operator;
    // Number and moment are those of the server, not of the arrival, so the record agrees with the
    // one that the server sends for the same text. It starts unread.
    return EoChatMessage.new({
      OperatorId,
      Inbound: true,
      ChatMessage: text,
      IsSent: true,
      IsRead: false,
      MomentSent: moment,
      MessageId: messageId,
      CompanyId: company.Id,
      UserId: user.Id,
    });
  }

  #checkIdentity(pushed: PushedText, inForeground: boolean) {
    const { Started, CompanyId, UserName, Users } = this.Session;
    // " Anna " and "anna" are one driver. The comparison relies on the session having its own
    // names in lower case and without spaces around them.
    const company = pushed.companyId.trim().toLowerCase();
    const user = pushed.userName.trim().toLowerCase();
    // This also ends the way of a kept text: after the right driver's login it stops here and
    // isn't kept again.
    if (Started && company === CompanyId && user === UserName) return;
    this.#kept = pushed;
    const lastActivity = Users.LookupUserByIdentity(company, user)?.LastServerActivityTimestamp;
    // A user without a known last activity has to type his password.
    const canAutologin = lastActivity !== undefined && isRecent(lastActivity);
    this.OnNotificationForOtherIdentity.triggerEvent(
      pushed.text,
      company,
      user,
      canAutologin,
      inForeground,
      false,
    );
  }

  // The token

  readonly #onSessionDataLoaded = () => {
    const kept = this.#kept;
    // It is emptied before #process starts, since that fills it again when the one who logged in
    // isn't the one for whom the text is.
    this.#kept = undefined;
    if (kept) this.inBackground(this.#process(kept, false), "a push message");
    this.inBackground(this.#registerToken(), "registering for push messages");
  };

  readonly #onAuthenticated = () => {
    // Before the data are loaded there is nothing to do, as #onSessionDataLoaded asks for the
    // token anyway.
    const isMissing = this.Session.SessionDataLoaded && !this.#hasToken;
    if (isMissing) this.inBackground(this.#registerToken(), "registering for push messages");
  };

  async #registerToken(): Promise<void> {
    // No answer counts as an empty token, which is registered like any other, while #hasToken
    // stays false and the next authentication asks again. If the service fails, this throws and
    // nothing is registered.
    const token = (await this.#ofService(phone("pushMessaging")?.getToken())) ?? "";
    this.#hasToken = token !== "";
    this.log("Received a push registration token");
    await this.Session.whenReady(this);
    // These are read after the wait, so that the token goes to the session that is ready now.
    const { GlobalSettings, Quorva, CompanyId } = this.Session;
    GlobalSettings.setPushRegistrationToken(token);
    await orLater(GlobalSettings.persistSessionData());
    await Quorva.registerHardwareCode(GlobalSettings.HardwareCode, token, CompanyId);
  }

  /** Whoever logs in next gets his own. */
  readonly #onStopped = () => {
    // This is reset at once and not after the deletion, which may last into the next session.
    this.#hasToken = false;
    this.inBackground(this.#deleteToken(), "deleting the push token");
  };

  async #deleteToken(): Promise<void> {
    await this.#ofService(phone("pushMessaging")?.deleteToken());
    // He was faster, and his went too.
    if (this.Session.SessionDataLoaded) await this.#registerToken();
  }

  /** A driver may refuse notices, and the service be out of reach: nothing is broken. */
  async #ofService<T>(answer: Promise<T> | undefined): Promise<T | undefined> {
    try {
      // The await is needed here: a promise returned without it would fail outside of this try.
      return await answer;
    } catch (reason) {
      this.log(`The push service failed: ${errorToString(reason)}`);
      // The reason stays in the log. Throwing keeps the callers from going on as if they had an
      // answer.
      throw new KVOError("The push service failed", true);
    }
  }
}

function isRecent(moment: number): boolean {
  // The age is negative when the clock was set back, and then says nothing about his absence. Six
  // days pass, exactly seven don't.
  const age = Date.now() - moment;
  return age >= 0 && age < longestAbsenceMs;
}
