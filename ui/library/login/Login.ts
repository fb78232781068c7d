import type { SessionController } from "../../../lib/library/session/SessionController";
import { kvoUILib } from "../../kvoUILib";
import type { LoginForm } from "./LoginForm";
import type { LoginScreen } from "./LoginScreen";

interface StartingScreen extends LoginScreen {
  /** Whatever the page still says belongs to the past. */
  forgetLastLogin(): void;
}

/** Starts the session of a driver who has said who he is; from then on the page follows the session's events. */
export class Login {
  /** Not a session yet: it waits for the app's pages, or for the end of the last session. */
  #pending: AbortController | undefined;

  constructor(
    private readonly page: StartingScreen,
    private readonly session: Pick<SessionController, "start" | "Started" | "stop">,
    private readonly form: Pick<LoginForm, "refuse">,
  ) {}

  get isWaiting(): boolean {
    return this.#pending?.signal.aborted === false;
  }

  startSession(companyId: string, userName: string, password: string, isTutorial = false) {
    void this.logIn(() => this.session.start(companyId, userName, password, isTutorial));
  }

  /** Answers what `start` does, or nothing when it fails or the driver has given up. */
  async logIn<Answer>(start: () => Promise<Answer>): Promise<Answer | undefined> {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    this.page.forgetLastLogin();
    const login = new AbortController();
    this.#setPending(login);
    try {
      await kvoUILib.openPages();
      return login.signal.aborted ? undefined : await start();
    } catch (error) {
      this.page.debugLogException("FlowLogic", error, "login");
      // What a rarely used login needs is fetched only now, which takes a connection.
      if (!this.session.Started) this.form.refuse(this.page.Txt.TxtLoginNotStarted);
      return undefined;
    } finally {
      if (this.#pending === login) this.#setPending(undefined);
    }
  }

  giveUp() {
    this.#pending?.abort();
    this.page.__setupPanels();
  }

  __OnSessionStarted() {
    const isGivenUp = this.#pending?.signal.aborted;
    this.#setPending(undefined);
    if (isGivenUp) void this.session.stop();
  }

  #setPending(login: AbortController | undefined) {
    this.#pending = login;
    this.page.__setupPanels();
  }
}
