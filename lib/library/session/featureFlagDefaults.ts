/** Ids of the trace types of one extended task type, as the office set them apart from the company's settings. */
export interface ExtendedTraceTypes {
  standard: number;
  alternative: number[];
  /** All types with which a good counts as done. */
  completion: number[];
}

/**
 * Switches with which the office changes how the app behaves, without a new build. These values hold until the
 * service has sent others. A missing flag is off, and whoever reads one bears any value: nobody checks them.
 */
export const defaultFeatureFlags = {
  // Timers and the local store
  useOldExecOnceEvery: false,
  createNewRecordsInReplaceWithCollection: false,
  /** A picture or logo that the device lacks is reported in other words. */
  useLegacyFileStorageCode: false,

  // The connection to the server
  /** Requests go past the web view. */
  useAlternativeHttpClient: false,
  /** TLS is given up after a failure where the company doesn't ask for it. */
  enableOldUseTlsSettings: false,
  /** A lost gateway session is answered with a new login on the same connection. */
  dontDoConnectionFailureOnReauthenticateRequest: false,
  /** A failed message is not taken for a delivered one. */
  disableHandleIrFailureAsDone: false,

  // Pictures and documents
  sendPictureTimeoutMs: 600_000,
  sendPictureIntervalMs: 150_000,
  /** Failed uploads are neither counted nor tried again by themselves. */
  useLegacyPictureErrorHandling: false,
  /** Pictures that failed more often than the count are deleted; with a count of 0 none are. */
  dangerouslyRemoveBrokenPictures: false,
  dangerouslyRemoveBrokenPicturesCount: 1000,
  rotationCorrectionDegrees0: 0,
  rotationCorrectionDegrees90: 0,
  rotationCorrectionDegrees180: 0,
  rotationCorrectionDegrees270: 0,
  useOldDocumentScanner: false,
  showOldDocumentScannerOption: false,

  // Tasks, rides and goods
  /** Trace types by extended task type, in place of the company's. */
  extendedTraceTypesPerTaskType: false as false | Record<string, ExtendedTraceTypes>,
  dontShowAddNewGoodForUnknownBarcode: false,
  disableTaskChangedNotification: false,
  disableNotificationFromInformationFromTemplate: false,
  disableGoodsSenderRecipientName: false,
  enableLoadScanningZipCode: false,
  enableLoadScanningCity: false,
  enableRememberLoadScanningTaskFinished: false,
  useLegacyRideStartBeforeDepotLoadScanning: false,
  enableStartLocationFromKvoForNavigation: false,

  // Positions and activities
  disableSendLiveLocationUpdatesFromBackgroundService: false,
  disableSendOnPauseToBackgroundService: false,
  disableGetRecentPositionFromBackground: false,
  enableExperimentalIgnoreOldActivityPeriod: false,
  disableExperimentalIgnoreOldActivityPeriodLogging: false,
  disableReversedTimeLogging: false,
  preventDoubleQueryContinueShift: false,
  disableLongRunningTasksAlwaysAllowed: false,

  // What the makers want to know
  /** Tags of the log lines that are written. */
  logTags: [] as string[],
  enableExtraLoggingUnexpectedLogouts: false,
  verboseActivityLogging: false,
  disableLoggingWaitForRequiredData: false,
  sendFunctionCallLogOnStop: false,
  sendFunctionCallLogOnPause: false,
  sendPositionHistoryAmountOnStop: 0,
  /** The tables are sent once for each new key. */
  dumpDataKey: "",
  dumpDataTables: [] as string[],

  // The service may still send these, and they change nothing
  /** A line that was silent while the phone slept is always replaced. */
  reconnectOnActivityTimeoutCheckTimestamp: false,
  dontLogOnActivityTimeoutCheckTimestamp: false,
  /** An upload always ends with its line. */
  alwaysRejectOrResolveAjaxSendPicture: false,
  /** What the phone has recorded is taken over once its service has started, and not before. */
  disableProcessStoredEventsDuringRestore: false,
  /** A shift is made of all that is known of it, in whatever order that is told. */
  disableSlightlyOlderDrivingEventHandling: false,
  disableAdvancedWorkhourSettings: false,
  useAlternativeDocumentScanner: false,
};

export type FeatureFlags = Partial<typeof defaultFeatureFlags> & {
  /** The login page reads these two; without the service's word they are off. */
  autoFillOldPassword?: boolean;
  autoLoginAfterPasswordChange?: boolean;
};
