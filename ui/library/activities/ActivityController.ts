/*
 * Puts the engine's questions about a driver's hours on the screen and hands back his answers as
 * promises. Each question builds a dialog and passes it to #show, which keeps it in a _Current
 * field until it is answered or withdrawn. Those fields are the shared state: through them a new
 * question closes an older one, the engine can take questions back, and new activities or
 * operators reach a dialog that is already open. A withdrawn activity question answers undefined,
 * which the engine must expect. The button in the header uses the same lists through askWhatNext.
 */
import type { PromiseDelegate } from "../../../lib/base/events";
import type * as questions from "../../../lib/library/activityEngine/EventTypes";
import { EoActivity } from "../../../lib/library/lookupTables/EoActivity";
import type { EoOperator } from "../../../lib/library/lookupTables/EoOperator";
import { ActivitiesLogonNewShiftModeOption as ShiftMode } from "../../../lib/library/session/companySettings/options";
import { phone } from "../../../lib/platform/phone";
import { UIControllerBase } from "../../base/UIControllerBase";
import { durationText } from "../../helpers/durationText";
import { fillText } from "../../helpers/fillText";
import { kvoUILib } from "../../kvoUILib";
import type { NotificationDef } from "../notification/NotificationDef";
import type { NotificationInputQueryDef } from "../notification/NotificationInputQueryDef";
import type { NotificationMessageDef } from "../notification/NotificationMessageDef";
import type {
  INotificationSelectListOptions,
  NotificationSelectListDefinition,
} from "../notification/NotificationSelectListDefinition";
import { ActivityButton } from "./ActivityButton";
import { activityText, translateActivityName } from "./activityNames";

type ActivityList = NotificationSelectListDefinition<EoActivity>;
/**
 * Takes in the public fields whose names begin with _Current, so a new dialog field needs that
 * prefix, and must not be private, before #show accepts it.
 */
type DialogName = Extract<keyof ActivityController, `_Current${string}`>;

type Engine = ActivityController["Session"]["ActivityEngine"];
/** One for each question of the registration: without an answer nobody's hours would begin. */
type Dialogs = {
  /**
   * Picks every OnQuery event of the engine and turns it into a function with the same arguments
   * and answer. If the engine gets another such event, the object in initialize no longer compiles
   * until it has a handler for it.
   */
  readonly [Name in keyof Engine as Name extends `OnQuery${string}`
    ? Name
    : never]: Engine[Name] extends PromiseDelegate<infer Question, infer Answer>
    ? (...question: Question) => Promise<Answer>
    : never;
};

/** What a driver may answer when he is asked how his shift begins. */
interface ShiftChoice {
  /**
   * The select list finds its text by this property name, as given in columnPropertyNames.
   */
  readonly Name: string;
  readonly answer: questions.ContinueShiftAnswer;
}

/**
 * Within this time after an answer, the same question about the shift counts as a repetition.
 */
const repeatMs = 10_000;
/** So often at most the registration hears that the driver uses his phone. */
const signMs = 60_000;

/** Asks the driver what the registration of his hours has to know. */
export class ActivityController extends UIControllerBase<"ActivityController"> {
  // The dialogs that are open now, each of which there is once.
  _CurrentOperatorSelectList: NotificationSelectListDefinition<EoOperator> | null = null;
  _CurrentPasswordQuestion: NotificationInputQueryDef | null = null;
  _CurrentSecondOperatorPasswordFailureNotification: NotificationMessageDef | null = null;
  _CurrentContinueShiftQuestion: NotificationSelectListDefinition<ShiftChoice> | null = null;
  _CurrentQueryContinueShiftLastActivitySelectList: ActivityList | null = null;
  _CurrentQueryCurrentActivitySelectList: ActivityList | null = null;
  _CurrentQueryPreviousActivitySelectList: ActivityList | null = null;
  /**
   * ActivityButton reads this as well, to learn whether a second tap has opened the list anew.
   */
  _CurrentMenuSelectActivityList: ActivityList | null = null;
  _CurrentGpsDisabledNotification: NotificationMessageDef | null = null;

  readonly #button = new ActivityButton(this);
  /**
   * Stays set after his password has gone to the engine, so that a refusal can be told and a
   * departure from the company noticed. Each new round of the question clears it.
   */
  #chosenOperator: EoOperator | null = null;
  /**
   * The moment is that of the answer, not of the question, however long he took to choose.
   */
  #lastShiftAnswer?: { readonly answer: questions.ContinueShiftAnswer; readonly moment: number };

  override async initialize(): Promise<void> {
    const { ActivityEngine, Activities, BackgroundService, Operators, OnStopped } = this.Session;
    Operators.OnChanged.subscribeToEvent(this, () => this.#showNewOperators());
    Activities.OnChanged.subscribeToEvent(this, () => this.#showNewActivities());
    const dialogs: Dialogs = {
      OnQuerySecondOperator: (hasFailed) => this.#askSecondOperator(hasFailed),
      OnQueryContinueShift: (mode) => this.#askHowShiftBegins(mode),
      OnQueryContinueShiftLastActivity: () => this.#askLastActivity(),
      OnQueryCurrentActivity: (...question) => this.#askCurrentActivity(...question),
      OnQueryPreviousActivity: (...period) => this.#askPreviousActivity(...period),
    };
    for (const name of Object.keys(dialogs) as (keyof Dialogs)[]) {
      // Inside the loop the compiler no longer knows which handler belongs to which event, hence
      // the cast. The type of the object above has already checked each pair.
      ActivityEngine[name].subscribeToEvent(this, dialogs[name] as () => Promise<undefined>);
    }
    ActivityEngine.OnCancelCurrentNotificationQuery.subscribeToEvent(this, () => this.#withdrawQuestions());
    // What he was about to choose may not be so any more.
    ActivityEngine.OnCurrentActivityChanged.subscribeToEvent(this, () =>
      this._CurrentMenuSelectActivityList?.cancel(),
    );
    // The next session must not be told of a wrong password for someone chosen in this one.
    OnStopped.subscribeToEvent(this, () => {
      this.#chosenOperator = null;
    });
    BackgroundService.OnDeviceGPSEnabledChanged.subscribeToEvent(this, (isEnabled) =>
      this.#warnOfMissingLocation(isEnabled),
    );
    // Taps and scans share this function and its name, and so a single limit: a scan shortly after
    // a tap is not reported again.
    const noteSign = () => this.execOnceEveryInSession("DriverTaps", signMs, () => ActivityEngine.see());
    document.addEventListener("pointerdown", noteSign);
    // He may work with his scanner alone.
    kvoUILib.Device.OnNativeBarcodeScanned.subscribeToEvent(this, noteSign);
    this.#button.subscribe();
    await super.initialize();
  }

  // Names and lists

  getActivityName(activityId: number): string {
    const Name = this.translateActivityName(this.Session.Activities.getActivityName(activityId));
    return activityText(this.Txt, { Id: activityId, Name });
  }

  translateActivityName(name: string): string {
    return translateActivityName(this.Txt, name);
  }

  getActvitityText(activity: EoActivity): string {
    return activityText(this.Txt, activity);
  }

  /** With whom the driver may share his shift. */
  createOperatorSelectList(): EoOperator[] {
    // Login names are compared without regard to case, so 'JAN' in the list is the driver who
    // logged in as 'jan'.
    const ownName = this.Session.UserName.toLowerCase();
    return this.Session.Operators.Items.filter(({ LoginName }) => LoginName.toLowerCase() !== ownName);
  }

  /** What the driver may say that he does; whether he drives the app finds out by itself, unless it didn't see him. */
  createActivityList(isPast = false): EoActivity[] {
    const { Activities, CompanySettings } = this.Session;
    // Driving is recognised by the id in the company's settings, not by the Driving mark. The
    // entries are made anew because their names are translated for display, and the session's own
    // items must keep theirs.
    return Activities.Items.filter(({ Id }) => isPast || Id !== CompanySettings.Item.ActivitiesDriveId).map(
      (activity) =>
        EoActivity.new({
          Id: activity.Id,
          Name: this.getActvitityText(activity),
          Driving: activity.Driving,
          Profit: activity.Profit,
        }),
    );
  }

  // Dialogs

  /** A new dialog takes the place of an open one of its kind. */
  async #show<Answer>(name: DialogName, dialog: NotificationDef, answer: Promise<Answer>): Promise<Answer> {
    // The old dialog goes first, while the field still points to it. Up to the await all this runs
    // in one go, so the new dialog is in its field before the old one's promise can continue.
    this[name]?.cancel();
    // The fields have different types and the name may be any of them, which a plain assignment
    // would not compile with.
    Object.assign(this, { [name]: dialog });
    try {
      return await answer;
    } finally {
      // When a second dialog replaces a first, the first one's call gets here after the field has
      // been filled again. Without this comparison it would clear the field of the dialog that is
      // now open, and nothing could withdraw that one.
      if (this[name] === dialog) Object.assign(this, { [name]: null });
    }
  }

  /** Without a way out: his hours need an answer. */
  async #askForActivity(
    name: DialogName,
    options: Partial<INotificationSelectListOptions<EoActivity>>,
  ): Promise<number | undefined> {
    // Only the question about the present leaves driving out. For a time gone by he may say that
    // he drove.
    const isPast = name !== "_CurrentQueryCurrentActivitySelectList";
    // Later entries win: the caller's options override the choice, and the choice overrides
    // canCancel and the default collection in #listActivities.
    const list = this.#listActivities({ canCancel: false, ...this.#activityChoice(isPast), ...options });
    return (await this.#show(name, list, list.answer()))?.Id;
  }

  #listActivities(options: Partial<INotificationSelectListOptions<EoActivity>>): ActivityList {
    return kvoUILib.Notifications.showSelectList({
      containerCssId: "activityList",
      collection: this.createActivityList(),
      columnPropertyNames: ["Name"],
      ...options,
    });
  }

  /** Where the company has no activities, a question without a way out would keep him from all his work. */
  #activityChoice(isPast: boolean) {
    // Both values belong together and are worked out anew when activities change: with none he may
    // close the question, with the first one that arrives he no longer can.
    const collection = this.createActivityList(isPast);
    return { collection, canClose: collection.length === 0 };
  }

  /**
   * Leaves the question about the shift, the list of operators and the two notices alone. Whoever
   * needs those gone cancels them by name.
   */
  #withdrawQuestions() {
    this._CurrentMenuSelectActivityList?.cancel();
    this._CurrentQueryPreviousActivitySelectList?.cancel();
    this._CurrentQueryCurrentActivitySelectList?.cancel();
    this._CurrentQueryContinueShiftLastActivitySelectList?.cancel();
    this._CurrentPasswordQuestion?.cancel();
  }

  // The start of a shift

  async #askSecondOperator(hasFailed: boolean): Promise<questions.SecondOperatorAnswer> {
    // A shift that begins anew is asked about from the start.
    this._CurrentContinueShiftQuestion?.cancel();
    // The notice is skipped when no operator is remembered, for instance after the session has
    // stopped in between, and the question simply starts with the list.
    if (hasFailed && this.#chosenOperator) await this.#tellOfWrongPassword();
    // Goes round until he leaves the list without an operator or gives a password. Going back from
    // the password therefore leads to the list, not out of the question.
    for (;;) {
      this.#withdrawQuestions();
      this.#chosenOperator = null;
      kvoUILib.Sound.playNotification();
      const list = kvoUILib.Notifications.showSelectList({
        containerCssId: "operatorList",
        headerTitle: this.Txt.RegisterSecondOperatorCaption,
        title: this.Txt.RegisterSecondOperatorTitle,
        collection: this.createOperatorSelectList(),
        columnPropertyNames: ["Name"],
        cancelCaption: this.Txt.RegisterSecondOperatorCancel,
      });
      const operator = await this.#show("_CurrentOperatorSelectList", list, list.answer());
      // Operator 0 tells the engine that nobody shares the shift.
      if (!operator) return { operatorId: 0, password: "" };
      // Set before the password is asked, so that #showNewOperators can tell whether the chosen
      // one still exists while that dialog is open.
      this.#chosenOperator = operator;
      const password = await this.#askPassword();
      if (password) return { operatorId: operator.OperatorId, password };
    }
  }

  /**
   * Gives undefined when he goes back and also when he confirms an empty field, and the caller
   * treats both alike.
   */
  async #askPassword(): Promise<string | undefined> {
    const question = kvoUILib.Notifications.showInputQuery({
      headerTitle: this.Txt.SecondOperatorPasswordCaption,
      title: this.Txt.SecondOperatorPasswordTitle,
      inputType: "password",
      maxLength: 50,
      canCancel: true,
      cancelOnEmpty: true,
    });
    return this.#show("_CurrentPasswordQuestion", question, question.answer());
  }

  async #tellOfWrongPassword() {
    this.#withdrawQuestions();
    kvoUILib.Sound.playFailure();
    const notice = kvoUILib.Notifications.showNotification({
      headerTitle: this.Txt.SecondOperatorPasswordMismatchDialogCaption,
      title: this.Txt.SecondOperatorPasswordMismatchDialogTitle,
      content: this.Txt.SecondOperatorPasswordMismatchDialogContent,
    });
    // Waits until he has read it; otherwise the list of operators would open over the notice.
    await this.#show("_CurrentSecondOperatorPasswordFailureNotification", notice, notice.answer());
  }

  async #askHowShiftBegins(mode: ShiftMode): Promise<questions.ContinueShiftAnswer | undefined> {
    const last = this.#lastShiftAnswer;
    // With the feature flag on and an answer given at 0 s, a question at 4 s gets the same answer
    // without a dialog. One at 6 s is shown again, because the answer was used up, and so is a
    // first repetition at 12 s, because it comes too late.
    const isRepeated = last !== undefined && Date.now() - last.moment < repeatMs;
    if (isRepeated && this.Session.FeatureFlags.preventDoubleQueryContinueShift) {
      // Only once: he must be able to answer otherwise.
      this.#lastShiftAnswer = undefined;
      return last.answer;
    }
    // The counterpart of the first step in #askSecondOperator: of the two questions at the start
    // of a shift, the newer closes the older.
    this._CurrentOperatorSelectList?.cancel();
    kvoUILib.Sound.playNotification();
    const list = kvoUILib.Notifications.showSelectList({
      containerCssId: "Dagstaat",
      headerTitle: this.Txt.QueryContinueShiftCaption,
      title: this.Txt.QueryContinueShiftTitle,
      collection: this.#shiftChoices(mode),
      columnPropertyNames: ["Name"],
      canCancel: false,
    });
    const answer = (await this.#show("_CurrentContinueShiftQuestion", list, list.answer()))?.answer;
    // A question that was replaced or withdrawn has no answer and must not overwrite the one
    // remembered.
    if (answer) this.#lastShiftAnswer = { answer, moment: Date.now() };
    return answer;
  }

  #shiftChoices(mode: ShiftMode): ShiftChoice[] {
    const { Txt } = this;
    const review: ShiftChoice = { Name: Txt.QueryContinueShiftReviewMode, answer: "PlanningMode" };
    // When the company has settled the matter, the choice is between working and reviewing, and
    // the mode decides which kind of shift working means.
    if (mode !== ShiftMode.AskDriver) {
      const answer = mode === ShiftMode.AlwaysStartNewShift ? "NewShift" : "ContinueShift";
      return [{ Name: Txt.QueryContinueShiftStartWorking, answer }, review];
    }
    return [
      { Name: Txt.QueryContinueShiftNewShift, answer: "NewShift" },
      { Name: Txt.QueryContinueShiftContinueShift, answer: "ContinueShift" },
      review,
    ];
  }

  // What the driver does

  #askLastActivity(): Promise<number | undefined> {
    this.#withdrawQuestions();
    return this.#askForActivity("_CurrentQueryContinueShiftLastActivitySelectList", {
      // The question is the large line, as in the one that follows: in a hurry he would take it for that.
      headerTitle: this.Txt.QueryContinueShiftLastActivityTitle,
      title: this.Txt.QueryContinueShiftLastActivityCaption,
    });
  }

  async #askCurrentActivity(
    from: number,
    isFirst: boolean,
    isExpected: boolean,
  ): Promise<[activityId: number, from: number] | undefined> {
    const { QueryCurrentActivityTitle1stTime, QueryCurrentActivityTitleNormal } = this.Txt;
    this.#withdrawQuestions();
    // A question he brought about himself needs no sound to call him.
    if (!isExpected) kvoUILib.Sound.playNotification();
    const activityId = await this.#askForActivity("_CurrentQueryCurrentActivitySelectList", {
      headerTitle: this.Txt.QueryCurrentActivityCaption,
      title: isFirst ? QueryCurrentActivityTitle1stTime : QueryCurrentActivityTitleNormal,
    });
    // The start is handed back with the activity, so the engine can book it from the time it asked
    // about. The test is for undefined, not for a falsy id.
    return activityId === undefined ? undefined : [activityId, from];
  }

  #askPreviousActivity(
    from: number,
    until: number,
    drivenMs: number | null = 0,
  ): Promise<number | undefined> {
    const { shortTimeFormat } = this.TxtConstants.dates;
    const { QueryPreviousActivityTitleDriven, QueryPreviousActivityTitleUnseen } = this.Txt;
    // Zero or a missing value says he didn't drive, null that it isn't known, and any other number
    // is named in the title. The default above replaces undefined but lets null through, which
    // keeps the first two apart.
    const unseen = drivenMs === null ? QueryPreviousActivityTitleUnseen : QueryPreviousActivityTitleDriven;
    this.#withdrawQuestions();
    kvoUILib.Sound.playNotification();
    this.Session.ActivityEngine.logIfTimeReversed(from, until);
    return this.#askForActivity("_CurrentQueryPreviousActivitySelectList", {
      headerTitle: this.Txt.QueryPreviousActivityCaption,
      title: fillText(drivenMs === 0 ? this.Txt.QueryPreviousActivityTitle : unseen, {
        driven: durationText(drivenMs ?? 0),
        from: this.Translations.formatDate(from, shortTimeFormat),
        until: this.Translations.formatDate(until, shortTimeFormat),
      }),
    });
  }

  /** Nothing where he goes on with the same. */
  async askWhatNext(): Promise<EoActivity | "endOfShift" | undefined> {
    const { ActivityInfo } = this.Session.ActivityEngine;
    const currentActivity = this.getActivityName(ActivityInfo.CurrentActivityId);
    const list = this.#listActivities({
      headerTitle: this.Txt.ManuallySelectActivityCaption,
      title: fillText(this.Txt.ManuallySelectActivityTitle, { currentActivity }),
      canClose: true,
      cancelCaption: this.Txt.ManuallySelectActivityCancel,
    });
    const chosen = list.answer();
    // Tells the cancel button, which ends the shift, from closing the list, which leaves
    // everything as it was. Whichever promise settles first is the answer.
    const ended = new Promise<"endOfShift">((resolve) => list.cancelled(() => resolve("endOfShift")));
    return this.#show("_CurrentMenuSelectActivityList", list, Promise.race([chosen, ended]));
  }

  tellThatHeCantChoose() {
    kvoUILib.Notifications.showNotification({
      headerTitle: this.Txt.ManuallySelectActivityDisabledTitle,
      content: this.Txt.ManuallySelectActivityDisabledCaption,
    });
  }

  // What changes around an open dialog

  #warnOfMissingLocation(isEnabled: boolean) {
    // Comes before the check, so that a notice goes away when the location returns and is not
    // doubled when its loss is reported twice.
    this._CurrentGpsDisabledNotification?.cancel();
    const { BackgroundService, Location } = this.Session;
    if (isEnabled || !Location.locationServicesShouldBeEnabled) return;
    kvoUILib.Sound.playNotification();
    const notice = kvoUILib.Notifications.showNotification({
      headerTitle: this.Txt.GpsDisabledDialogCaption,
      title: this.Txt.GpsDisabledDialogTitle,
      content: this.Txt.GpsDisabledDialogContent,
    });
    const read = this.#show("_CurrentGpsDisabledNotification", notice, notice.answer());
    // The event's handler doesn't wait for him to read the notice; the settings open once he has.
    // Without the plugin the phone's own access is used, and where that is missing nothing opens.
    this.inBackground(
      read.then(() =>
        BackgroundService.PluginAvailable
          ? BackgroundService.openLocationSettings()
          : phone("locationAccess")?.openAppSettings(),
      ),
      "opening the location settings",
    );
  }

  #showNewOperators() {
    // An open list just gets the new operators, since nobody has been chosen from it yet.
    if (this._CurrentOperatorSelectList) {
      this._CurrentOperatorSelectList.options.collection = this.createOperatorSelectList();
      return;
    }
    const chosen = this.#chosenOperator;
    // Nothing has to happen while the chosen one still exists, even if other operators came or
    // went.
    if (!chosen || this.Session.Operators.OperatorExist(chosen.OperatorId)) return;
    // He is asked anew with whom he drives, as if he had gone back or read on.
    const question = this._CurrentPasswordQuestion;
    const notice = this._CurrentSecondOperatorPasswordFailureNotification;
    // Whichever of the two dialogs is open, its end leads #askSecondOperator back to the start of
    // its loop, which forgets the one who left and builds the list from the present operators. If
    // his password has already been handed over, both are null and nothing is asked.
    question?.options.onCancel?.();
    notice?.options.onMessageRead?.();
    (question ?? notice)?.cancel();
  }

  #showNewActivities() {
    const aboutThen = [
      this._CurrentQueryPreviousActivitySelectList,
      this._CurrentQueryContinueShiftLastActivitySelectList,
    ];
    // The open dialog takes over what is put into its options, so it needn't be closed and asked
    // again.
    for (const list of aboutThen) if (list) Object.assign(list.options, this.#activityChoice(true));
    const aboutNow = this._CurrentQueryCurrentActivitySelectList;
    if (aboutNow) Object.assign(aboutNow.options, this.#activityChoice(false));
    const menu = this._CurrentMenuSelectActivityList;
    // The menu can be closed whether or not there are activities, so its list is all that changes.
    if (menu) menu.options.collection = this.createActivityList();
  }
}
