/** The client of the crash-report service. */
export interface CrashReports {
  initialise(options: CrashReportOptions): void;
  setUser(user: { readonly username: string; readonly email: string }): void;
  captureMessage(message: string): void;
  captureException(error: Error): void;
  captureEvent?(event: CrashReportEvent): void;
  /** Asks the driver what happened, for the event with this id. A client without a dialog takes what the app asks. */
  showFeedbackDialog?(options: FeedbackDialogOptions): void;
  sendFeedback?(feedback: Feedback): void;
}

export interface CrashReportOptions {
  readonly projectKey: string;
  readonly release: string;
  /** Sees every event before it leaves the device and returns what is to be sent. */
  readonly beforeSend: (event: CrashReportEvent) => CrashReportEvent;
}

export interface CrashReportEvent {
  /** Given by the client. */
  readonly id?: string;
  readonly message?: string;
  readonly exception?: unknown;
  extra?: Record<string, unknown>;
}

export interface Feedback {
  readonly eventId: string;
  readonly userName: string;
  readonly comments: string;
}

interface FeedbackDialogOptions {
  readonly eventId: string;
  readonly userName: string;
  readonly language: string;
  /** Replace the client's own texts of the same name. */
  readonly texts: Readonly<Record<string, string>>;
}
