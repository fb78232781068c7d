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
  /** His session waits for the end of the last one. */
  isWaiting = false;

  constructor(
    private readonly page: StartingScreen,
    private readonly session: Pick<SessionController, "start" | "Started">,
    private readonly form: Pick<LoginForm, "refuse">,
  ) {}

  startSession(companyId: string, userName: string, password: string, isTutorial = false) {
    void this.logIn(() => this.session.start(companyId, userName, password, isTutorial));
  }

  /** Answers what `start` does, or nothing when it fails. */
  async logIn<Answer>(start: () => Promise<Answer>): Promise<Answer | undefined> {
    kvoUILib.Keyboard.removeFocusFromInputControl();
    this.page.forgetLastLogin();
    this.#setWaiting(true);
    try {
      await kvoUILib.openPages();
      return await start();
    } catch (error) {
      this.page.debugLogException("FlowLogic", error, "login");
      // What a rarely used login needs is fetched only now, which takes a connection.
      if (!this.session.Started) this.form.refuse(this.page.Txt.TxtLoginNotStarted);
      return undefined;
    } finally {
      this.#setWaiting(false);
    }
  }

  __OnSessionStarted() {
    this.#setWaiting(false);
  }

  #setWaiting(isWaiting: boolean) {
    this.isWaiting = isWaiting;
    this.page.__setupPanels();
  }
}
