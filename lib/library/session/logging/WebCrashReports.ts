import type {
  CrashReportEvent,
  CrashReportOptions,
  CrashReports,
  Feedback,
} from "../../../platform/crashReports";

type Client = typeof import("./crashReportClient");
type ClientOptions = NonNullable<Parameters<Client["init"]>[0]>;

/** Crash reports for a shell that has no client of its own. What is reported before the set-up waits for it. */
export class WebCrashReports implements CrashReports {
  #setUp!: (client: Promise<Client>) => void;
  readonly #client = new Promise<Client>((resolve) => {
    this.#setUp = resolve;
  });

  initialise(options: CrashReportOptions) {
    const client = import("./crashReportClient").then((module) => {
      module.init(clientOptions(options));
      return module;
    });
    client.catch((error) =>
      console.warn("The crash-report client is not available, nothing is reported", error),
    );
    this.#setUp(client);
  }

  setUser(user: { readonly username: string; readonly email: string }) {
    this.#use((client) => client.setUser({ ...user }));
  }

  captureMessage(message: string) {
    this.#use((client) => client.captureMessage(message));
  }

  captureException(error: Error) {
    this.#use((client) => client.captureException(error));
  }

  captureEvent({ message, extra }: CrashReportEvent) {
    this.#use((client) => client.captureEvent({ message, extra }));
  }

  /** The client's own dialog would come from its server, and the page runs no script but its own. */
  sendFeedback({ eventId, userName, comments }: Feedback) {
    const feedback = { message: comments, name: userName, email: userName, associatedEventId: eventId };
    this.#use((client) => client.captureFeedback(feedback));
  }

  #use(action: (client: Client) => void) {
    this.#client.then(action, () => {});
  }
}

function clientOptions({ projectKey, release, beforeSend }: CrashReportOptions): ClientOptions {
  return {
    dsn: projectKey,
    release,
    // By itself the client would add console lines and addresses to a report, send the shell's reports of
    // uncaught errors once more, and drop a report that equals the last.
    defaultIntegrations: false,
    dataCollection: { userInfo: false },
    normalizeDepth: 10,
    // The parts of a data dump go out all at once.
    transportOptions: { bufferSize: 1000 },
    beforeSend(event) {
      const { event_id: id, message, exception, extra } = event;
      return { ...event, extra: beforeSend({ id, message, exception, extra }).extra };
    },
  };
}
