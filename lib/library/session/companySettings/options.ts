/**
 * What the multiple-choice settings of a company mean. The server may send a number that names no member;
 * it is kept, and each reader decides what it means to him.
 */

export enum ActivitiesLogonNewShiftModeOption {
  AskDriver = 0,
  AlwaysStartNewShift = 1,
  AlwaysContinueShift = 2,
}

export enum AskForProblemStatusOption {
  DontAsk = 0,
  Ask = 1,
}

/** On which started tasks goods may be edited. */
export enum GoodEditingEnabledModeOption {
  Undefined = -1,
  AllowNone = 0,
  AllowLoad = 1,
  AllowUnload = 2,
  AllowLoadAndUnload = 3,
}

/** What a task's completion must carry. */
export enum MandatoryFillOption {
  NoRequirements = 0,
  NameRequired = 1,
  NameAndSignatureRequired = 2,
}

export enum MandatoryForTaskOption {
  NotMandatory = 0,
  ForLoadTasks = 1,
  ForDeliveryTasks = 2,
  ForAllTasks = 3,
}

/** Whether a navigation app gets a start besides the destination. */
export enum NavigationLinkToUseOption {
  UseStartAndEndLocation = 0,
  UseCurrentAndEndLocation = 1,
}

/** On which started tasks package transactions may be edited. */
export enum PackageTransactionsEditModeOption {
  AllowLoadAndUnload = 0,
  AllowLoad = 1,
  AllowUnload = 2,
}

export enum PositionAtCompletionOption {
  DontAddPositionToPOD = 0,
  AddPositionToPod = 1,
}

export enum RememberPasswordOption {
  Dont = 0,
  Remember = 1,
}

/** When the driver is asked for the odometer reading. */
export enum RidesAskForMileageModeOption {
  Never = 0,
  OnlyWhenActivities = 1,
  Always = 2,
}

/** Whether a task finishes by itself after its last scan. Servers also send 1, which means the same as 2. */
export enum ScanAutoCompleteTaskOption {
  DoNothing = 0,
  CompleteTask = 2,
}

/** What happens when the driver goes on before every good is scanned. */
export enum ScanContinueWhileIncompleteOption {
  DoNothing = 0,
  WarnUser = 1,
  Disallow = 2,
}

/** The sound when the current task changes. */
export enum TaskCurrentChangedSoundOption {
  Disabled = 0,
  Once = 1,
  Repeat = 2,
}
